/*
 * Takes one enquiry from the public form to a party, on a terminal that loses its server on the
 * way. The lead arrives by notification, gets notes and a follow-up date offline, and is converted
 * once the server is back. Another lead, kept from being stored on the server, stays on the
 * terminal to show that it does not hold up the conversion. A second terminal, opened at the
 * start, confirms the outcome at the end.
 */
import { serverAwayMessage } from "#shared/errors.ts";
import { today } from "#shared/time/dates.ts";
import { chooseFromMenu, press } from "./pages/controls.ts";
import { NotificationsPage } from "./pages/notifications.ts";
import { PartyListPage } from "./pages/parties.ts";
import { allPushed, apiOf, dataOf, enterBusiness, expect, openScreen, test } from "./support/business.ts";
import { addCustomer } from "./support/records.ts";
import { typeBlindly } from "./support/scanner.ts";
import { breakStorage } from "./support/staff.ts";

test.use({ settings: { is_leads_notify: 1 } });

test("a lead from the public form is followed up offline and becomes one party", async ({
  page,
  api,
  server,
  business,
  openTerminal,
}) => {
  const row = (name: string) => page.getByRole("table", { name: "Leads" }).getByRole("row", { name });
  const details = page.getByRole("dialog", { name: /^Rohit Verma/ });
  const form = page.getByRole("dialog", { name: /^(Create|Edit) Lead$/ });
  const second = (await openTerminal()).page;
  await enterBusiness(second, server);

  await test.step("it opens from its notification", async () => {
    const { enquiry_form_url } = await business.owner.call("POST subscription-enquiry/enquiry-url");
    // Posted as form fields without signing in, as a visitor's browser would.
    const body = new URLSearchParams({ name: "Rohit Verma", mobile: "9000000011", notes: "Any morning batch?" });
    expect((await fetch(String(enquiry_form_url), { method: "POST", body })).ok).toBe(true);
    await new NotificationsPage(page).toast("Rohit Verma").click();
    await expect(row("Rohit Verma")).toHaveAttribute("aria-current", "true");
    await row("Rohit Verma").click();
    await expect(details).toContainText("Any morning batch?");
  });

  await test.step("all but the conversion works with the server stopped", async () => {
    await server.stop();
    await expect(details.getByLabel("Enter your note")).toBeFocused();
    for (const note of ["Called once", "Wants a trial"]) {
      await details.getByLabel("Enter your note").fill(note);
      await press(page, "Send");
      await expect(details.getByRole("article").last()).toContainText(note);
    }
    // Conversion is the one action in this step that needs the server, and so it has to fail with
    // the message.
    await chooseFromMenu(page, "Actions", "Convert to Party");
    await expect(page.getByText(serverAwayMessage)).toBeVisible();
    await row("Rohit Verma").click();
    await details.getByRole("banner").getByRole("button", { name: "Edit" }).click();
    await form.getByLabel("Follow-up Date").fill(today());
    await form.getByLabel("Name").focus();
    await press(page, "Save");
    await expect(form).toBeHidden();

    await openScreen(page, "/enquiry/followupcalendar");
    await expect(page.locator(`[data-day="${today()}"]`)).toContainText("Rohit Verma9000000011");
    // The offline notes and the follow-up date have to be pushed before storage is broken for one
    // lead, so that nothing else is left waiting.
    await server.start();
    await page.reload();
    await allPushed(page);
  });

  // This one lead stays unpushed.
  const cure = breakStorage(server, business, "NEW.data ->> 'name' = 'Sneha'");

  await test.step("an open lead holds its number, and a customer may ask again", async () => {
    await addCustomer(api, "Anil", "9000000022");
    await allPushed(page);
    await openScreen(page, "/enquiry/index");
    await press(page, "Create Lead");
    // The number is that of the lead from the public form, still open, and is refused; 9000000022,
    // which belongs to a customer, is accepted next.
    await typeBlindly(page, "Sneha[Enter]9000000011[Enter]");
    await expect(form).toContainText("This mobile number already exists in leads.");
    await form.getByLabel("Mobile").fill("9000000022");
    // A word begins anew where the field is entered again, and goes on behind its space.
    await form.getByLabel("Lead Status").focus();
    // Were the first i kept, the field would search for "inot interested" and find nothing.
    await typeBlindly(page, "i[Tab][Shift+Tab]not interested");
    await press(page, "Save");
    await page.getByLabel("Filter: Lead Status").fill("not interested");
    await expect(page.getByRole("table", { name: "Leads" }).locator("tbody tr")).toHaveText([/Sneha/]);
    // Cleared so that the other lead's row is in the table again for the next step.
    await page.getByLabel("Filter: Lead Status").clear();
  });

  await test.step("converted, it is one party on both terminals, and the unpushed lead stays", async () => {
    await row("Rohit Verma").click();
    await chooseFromMenu(page, "Actions", "Convert to Party");
    await expect(row("Rohit Verma")).toContainText("Converted");
    await expect(row("Sneha").getByRole("img", { name: "Synced" })).toHaveCount(0);
    await row("Sneha").click();
    await chooseFromMenu(page, "Actions", "Delete");
    await press(page, "Yes, Delete!");
    await expect(page.getByText("Lead deleted successfully")).toBeVisible();
    await expect(row("Sneha")).toHaveCount(0);

    // Storage works again after the deletion, so the blocked lead was removed while still
    // unpushed.
    cure();
    await second.reload();
    for (const terminal of [page, second]) {
      await openScreen(terminal, "/parties/customer");
      await expect(new PartyListPage(terminal).row("Rohit Verma")).toHaveCount(1);
    }
    // A list of one matches one lead exactly, so the deleted one must not turn up here.
    await expect.poll(() => dataOf(apiOf(second).getEnquiry({}))).toMatchObject([{ lead_status: "converted" }]);
  });
});
