/*
 * Takes one gym package from set-up through two sales, a refused deletion and an edit, mostly with
 * the server stopped, then compares what reached the server. The steps share one page, its records
 * and at times one open form, so their order matters: the plan of 1,180 made first is sold in both
 * bills, and one step leaves a half-filled form for the next. While the server is stopped, results
 * are read from the screens and through `api`; the server's own lists are read after a restart and
 * a finished push.
 */
import { serverAwayMessage } from "#shared/errors.ts";
import type { SubscriptionRow, VoucherRow } from "#shared/records/index.ts";
import { pulled } from "#testing/server.ts";
import { viewPath } from "#ui/vouchers/families.ts";
import { choose, chooseFromMenu, fill, pickByKeys, press } from "./pages/controls.ts";
import { MembershipForm } from "./pages/membershipForm.ts";
import { PartyDialog, PartyListPage } from "./pages/parties.ts";
import { ReportPage } from "./pages/reports.ts";
import { VoucherView } from "./pages/vouchers.ts";
import { allPushed, dataOf, enterBusiness, expect, openScreen, test } from "./support/business.ts";
import { addCustomer, addMember } from "./support/records.ts";
import { addStaff, STAFF_PHONE } from "./support/staff.ts";

// The 10 is a percentage that later takes 177 off 1,770. With a maximum of two, the third member
// picked is refused.
test.use({ flavor: "vestramolin", settings: { group_discount_2_members: "10", max_members: "2" } });

test("packages are set up and sold without the server, and arrive once when it is back", async ({
  page,
  api,
  server,
  business,
  openTerminal,
}) => {
  const [form, view, report] = [new MembershipForm(page), new VoucherView(page), new ReportPage(page)];
  const card = (name: string) => page.getByRole("region", { name, exact: true });
  // These two lists come from the server, so ask for them after a start and a finished push;
  // offline sales are missing from them until then.
  const memberships = () => pulled<SubscriptionRow>(business, "subscriptions");
  const bills = () => pulled<VoucherRow>(business, "vouchers");
  // The account has to exist before the server stops, because the last step logs in with it.
  await addStaff(server, business, ["subscription"]);
  await server.stop();

  await test.step("a package gets a plan, a recurring add-on and a setup fee", async () => {
    await press(page, "Subscriptions");
    await page.getByRole("link", { name: "Packages" }).click();
    await press(page, "Create");
    await fill(page, { Name: "Gym", Code: "GYM" });
    await page.keyboard.press("Enter");

    await press(page, "Add Plan");
    // The keys stand in the order in which Enter moves through the dialog, since the loop checks
    // the focused label before it types. A field added or moved there has to be added or moved
    // here. The last Enter saves the plan.
    const entries = { Name: "Monthly", Code: "MON", Price: "1180", "Tax Rate": "GST @ 18%", "Bill Every": "1" };
    // Nothing is missing by then, but the period may be another. A slip opens its list.
    const seen = { "Billing period": "mnoth\nm", "Auto-renews until canceled": "" };
    for (const [label, text] of Object.entries({ ...entries, ...seen })) {
      await expect(page.locator(":focus")).toHaveAccessibleName(label);
      // For the period this types "mnoth", which is no choice, then Enter to open the list and "m"
      // for Month. An empty text leaves the field as it was.
      await page.keyboard.type(text);
      await page.keyboard.press("Enter");
    }
    await expect(card("Monthly")).toContainText("1 Month(s)");

    await press(page, "Add Plan");
    // The first plan already has the code MON, so this one is refused. After Cancel, a single Edit
    // Plan button shows that nothing of it was kept.
    await fill(page, { Name: "Twin", Code: "MON", Price: "5", "Bill Every": "1" });
    await choose(page, "Tax Rate", "None");
    await press(page, "Save");
    await expect(page.getByText("The product code already exists.")).toHaveCount(1);
    await press(page, "Cancel");
    await expect(page.getByRole("button", { name: "Edit Plan" })).toHaveCount(1);

    await report.openTab("Addons");
    await press(page, "Add Addon");
    await fill(page, { Name: "Locker", Code: "LOC", Price: "210" });
    await choose(page, "Tax Rate", "GST @ 5%");
    await page.getByRole("radio", { name: "Recurring" }).check();
    await press(page, "Save");
    await expect(card("Locker")).toContainText("Recurring");
    await press(page, "Edit Addon");
    await page.getByRole("radio", { name: "Goods" }).check();
    await press(page, "Save");
    await expect(page.getByText("Addon updated successfully")).toBeVisible();
    const locker = (await dataOf(api.getSubscriptionProducts())).find(({ code }) => code === "LOC");
    expect(locker, "keeps no service code").toMatchObject({ type: "goods", hsn: null });

    await report.openTab("Setup Fee");
    await press(page, "Add Setup Fee");
    await fill(page, { Name: "Joining", Code: "JOIN", Price: "500" });
    // A tax has to be chosen even if the choice is None, so this save is held back and the second
    // goes through.
    await press(page, "Save");
    await expect(page.getByText("Select Tax")).toBeVisible();
    await choose(page, "Tax Rate", "None");
    await press(page, "Save");
    await expect(card("Joining")).toBeVisible();
    await expect(page.getByRole("button", { name: "Add Setup Fee" })).toBeHidden();
  });

  await test.step("it is sold from the keyboard to a new party, who becomes the member", async () => {
    await form.open();
    await pickByKeys(page, "Asha Nair");
    const dialog = new PartyDialog(page).root;
    await expect(dialog.getByLabel("Mobile Number"), "as the name is there").toBeFocused();
    await page.keyboard.type("9840000001");
    await page.keyboard.press("Enter");
    await form.pickPlan("Gym", "Monthly");
    // Walking backwards from where picking the plan left the focus checks the tab order.
    for (const label of ["Start Date", "Select Package", "Party"]) {
      await page.keyboard.press("Shift+Tab");
      await expect(form.field(label)).toBeFocused();
    }
    await page.getByRole("button", { name: "+ Add Addon" }).press("Enter");
    await pickByKeys(page, "Locker");
    // Whoever does not look corrects the quantity at once.
    for (const keys of ["3", "Enter", "1"]) await page.keyboard.press(keys);
    await page.getByRole("button", { name: "+ Add Setup Fees" }).press("Enter");
    await pickByKeys(page, "Joining");
    // One plan at 1,180, one locker at 210 and 500 for joining make 1,890. Had the quantity stayed
    // at 3, it would be 2,310.
    await expect(form.balance).toContainText("1,890.00");
    await page.keyboard.press("Alt+Enter");
    await expect(page).toHaveURL(/subscription\/allInvoices\/\d+/);
    await expect(page.getByRole("main")).toContainText("Asha Nair");
    // The match covers the length of the list too, so the sale made exactly one member.
    expect(await dataOf(api.getMember())).toMatchObject([{ member_name: "Asha Nair", mobile: "9840000001" }]);
  });

  await test.step("a member who is written otherwise than the party gets no second one unasked", async () => {
    const [member] = await dataOf(api.getMember());
    // Renames the member alone, so that member and party no longer share a name when the party is
    // picked again.
    const rename = (member_name: string) => dataOf(api.editMember({ id: Number(member?.id), member: { member_name } }));
    await rename("Aasha");
    await form.open();
    await pickByKeys(page, "Asha Nair");
    await form.pickPlan("Gym", "Monthly");
    await form.saveButton.click();
    const question = page.getByRole("dialog", { name: "Second membership?" });
    await expect(question).toContainText("Aasha: Gym - Monthly");
    await press(question, "Cancel");
    expect(await dataOf(api.getMember())).toHaveLength(1);
    // The later question about a second membership is expected to show this name, so it is put
    // back.
    await rename("Asha Nair");
  });

  await test.step("a price list is made while the server is there, and serves without it", async () => {
    await server.start();
    // The plan was made offline. The price list below refers to it by id, so the plan has to reach
    // the server first.
    await allPushed(page);
    const plan = (await dataOf(api.getSubscriptionProducts())).find(({ code }) => code === "MON");
    const items = [{ package_id: plan?.parent_product, plan_id: [plan?.id] }];
    const list = { name: "Corporate", code: "CORP", type: "package", discount_rate: 25, is_time_based: 0, items };
    await business.owner.call("POST products/price-list", list);
    // GSTIN and place of supply both carry 29, a state other than that of the business, hence IGST
    // on the bill. The GSTIN also puts the bill under B2B.
    await addCustomer(api, "Bela Traders", "9840000002", { gstin: "29AAGCB1286Q1Z3", place_of_supply: 29 });
    await addMember(api, "Ravi", "9840000010", "M0");
    await addMember(api, "Uma", "9840000011", "M1");
    await page.reload();
    await form.open();
    await pickByKeys(page, "Bela Traders");
    await form.pickPlan("Gym", "Monthly");
    await expect(page.getByText("! Auto discount applied")).toBeVisible();
    // The form stays open across the stop, and the next step goes on in it with the discount
    // already applied.
    await server.stop();
  });

  await test.step("a group in another state is billed IGST, and every book shows the same", async () => {
    await page.getByRole("button", { name: "+ Add Addon" }).press("Enter");
    await pickByKeys(page, "Locker");
    await page.keyboard.press("1");
    await page.getByRole("switch", { name: "Group Discount" }).check();
    await form.field("Member").focus();
    await pickByKeys(page, "Ravi");
    // One member is no group, so this save is refused and the next member is added to the same
    // form.
    await form.saveButton.click();
    await expect(page.getByText("Group membership should have more than one member")).toHaveCount(1);
    await form.field("Member").focus();
    await pickByKeys(page, "Asha");
    await pickByKeys(page, "Uma");
    await expect(page.getByText("Maximum 2 members allowed")).toBeVisible();
    await expect(form.cell(0, "Qty")).toHaveValue("2");
    await expect(form.cell(1, "Qty"), "as somebody typed it").toHaveValue("1");
    // Without the add-on, the figures below rest on the plan line alone.
    await press(form.rows.nth(1), "Delete Line Item");
    await press(page, "OK");
    // Two plans of 1,180 less a quarter are 1,770 with 270 IGST, and the group takes a tenth off that.
    await expect(form.rows.first()).toContainText("₹ 270.00");
    await expect(form.balance).toContainText("1,593.00");
    // A double click must not sell twice; the server's lists are later expected to hold a single
    // entry of 1,593.
    await form.saveButton.dblclick();
    const question = page.getByRole("dialog", { name: "Second membership?" });
    await expect(question).toContainText("Asha Nair: Gym - Monthly gets its bills by itself. Sell a second one?");
    await expect(question.getByRole("button", { name: "Cancel" })).toBeFocused();
    await press(question, "Save anyway");
    await expect(page).toHaveURL(/subscription\/allInvoices\/\d+/);

    await openScreen(page, viewPath("sales_invoice", Number(page.url().split("/").at(-1))));
    // `\D*` allows a currency sign or spaces after the label but no digit, so the figure has to be
    // the first number that follows it.
    for (const text of ["Gym", "Ravi", /IGST\D*270/, /Group Discount\D*177/i, /Total\D*1,?593\.00/i]) {
      await expect(view.sheet).toContainText(text);
    }
    await view.button("View Subscription").click();
    await expect(page.getByRole("dialog")).toContainText("Bela Traders");

    const ledger = await new PartyListPage(page).openDetails("customer", "Bela Traders", "Ledger(Statement)");
    await expect(ledger.getByRole("row", { name: "Closing Balance" })).toContainText("₹ 1,593.00");
    await page.keyboard.press("Escape");
    await openScreen(page, "/reports/dayBook");
    // The array asks for exactly one row, so a bill listed twice fails here.
    await expect(report.rows.filter({ hasText: "Bela Traders" })).toHaveText([/1,593\.00/]);
    await openScreen(page, "/reports/gstr1Sales");
    // The return shows 1,500 taxable and 270 tax: the group discount comes off the total of 1,770
    // and leaves the tax as it was.
    await expect(report.rows.filter({ hasText: "Bela Traders" })).toHaveText([/1,500\.00.*270\.00/]);
    await chooseFromMenu(page, "View Options", "GST Portal View");
    await report.openTab("B2B");
    await expect(report.figure("Total Invoice Value:")).toContainText("₹ 1,593");
  });

  await test.step("a sold plan cannot be deleted", async () => {
    await openScreen(page, "/subscription/packages");
    await page.getByRole("link", { name: /^Gym/ }).click();
    // The server is still stopped here, so the refusal has to come without its help.
    await press(page, "Delete Plan");
    await press(page, "Yes, Delete!");
    await expect(page.getByText(/is linked to a subscription item and cannot be deleted/)).toHaveCount(1);
    await expect(card("Monthly")).toBeVisible();
  });

  await test.step("an edit needs the server, and leaves the issued bill alone", async () => {
    // The group's membership is the one without a single `member_id`.
    const group = (await dataOf(api.getSubscriptionData({}))).data.find(({ member_id }) => !member_id);
    await form.open(group?.id);
    await expect(form.balance).toContainText("1,593.00");
    await form.cell(0, "Discount Rate").fill("50");
    await form.field("Notes").fill("Mornings only");
    // Unlike a sale, an edit is refused while the server is away. The form keeps its entries:
    // 2,360 less half is 1,180, and a tenth off that leaves 1,062.
    await form.saveButton.click();
    await expect(page.getByText(serverAwayMessage)).toBeVisible();
    await expect(form.balance).toContainText("1,062.00");

    await server.start();
    await allPushed(page);
    // Still 1,593 for the group, so the refused edit did not go out with the push. Sorting makes
    // the order of arrival irrelevant.
    expect((await memberships()).map(({ grand_total }) => grand_total).sort()).toEqual([1593, 1890]);
    const issued = await bills();
    expect(issued.map(({ grand_total }) => grand_total).sort()).toEqual([1593, 1890]);

    await form.saveButton.click();
    await expect(page).toHaveURL(/subscription\/index/);
    await form.open(group?.id);
    await expect(form.field("Notes")).toHaveValue("Mornings only");
    await expect(form.balance, "which the next renewal bills").toContainText("1,062.00");
    await expect(page.getByRole("switch", { name: "Apply discount for Future Bills" })).toBeChecked();
    // Compares the whole bills with those read before the edit, not just their totals.
    expect(await bills()).toEqual(issued);
  });

  await test.step("staff see the package with its memberships, and no Delete", async () => {
    const { page: desk } = await openTerminal();
    await enterBusiness(desk, server, STAFF_PHONE);
    await desk.evaluate(() => location.assign("#/subscription/packages"));
    await expect(desk.getByRole("link", { name: /^Gym/ })).toContainText("1 Plans · 1 Addons · 2 Memberships");
    await expect(desk.getByRole("button", { name: "Edit Plan" })).toBeVisible();
    await expect(desk.getByRole("button", { name: /Delete/ })).toHaveCount(0);
  });
});
