/*
 * Drives the voucher screens in a browser, from sale and payment through conversion, refund and
 * printing to deletion and restore. Starting vouchers are stored through the page's API by the
 * function that customer returns, so a test begins with known totals and then works the screens
 * through page objects. Steps within a test share those vouchers and run in order, each relying on
 * the balances left before it. Rows pulled from the server are compared after allPushed, since
 * until then the terminal may still hold work the server has not received.
 */
import type { Page } from "@playwright/test";
import { type VoucherType, voucherTypes } from "#shared/documents/voucherTypes.ts";
import type { PaymentRow, SaleOrderPayload, VoucherRow } from "#shared/records/index.ts";
import { addDays, today } from "#shared/time/dates.ts";
import { pulled, saveSettings } from "#testing/server.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";
import { editPath, viewPath } from "#ui/vouchers/families.ts";
import { choose, download } from "./pages/controls.ts";
import { VoucherForm } from "./pages/voucherForm.ts";
import { VoucherList, VoucherView } from "./pages/vouchers.ts";
import { allPushed, apiOf, dataOf, enterBusiness, expect, holdCalls, openScreen, test } from "./support/business.ts";
import { addCustomer } from "./support/records.ts";
import { addStaff, memberClient, STAFF_PHONE } from "./support/staff.ts";

/** Stores a customer, and answers a function that stores a voucher of theirs: 1,000 without tax, unless changed. */
async function customer(page: Page, name: string, phone_number: string, place_of_supply = 33) {
  // The returned function keeps the customer's id and name, so a caller gives just a type and a
  // number. Because changes is spread last, it can replace any of the defaults, the party
  // included.
  const api = apiOf(page);
  const { id } = await addCustomer(api, name, phone_number, { place_of_supply });
  return (type: VoucherType, voucher_number: string, changes: Partial<SaleOrderPayload> = {}) =>
    dataOf(api.saveSalesOrder({ saleOrder: saleOrder({ type, voucher_number, party: { id, name }, ...changes }) }));
}

// Both customers are added before the server stops; the terminal then works alone until the
// restart near the end. The steps feed one another: INV/1 grows from 300 paid of 1,000 to 2,000
// fully paid, Bela's quote becomes an invoice of 118, and the return is refunded with 1,000. The
// closing lists add all this up, so changing an amount in one step means changing them too.
test("vouchers are viewed, paid, converted and refunded without the server, and arrive once", async ({
  page,
  server,
  terminal,
  business,
}) => {
  const [list, view, form] = [new VoucherList(page), new VoucherView(page), new VoucherForm(page)];
  const anils = await customer(page, "Anil", "9000000011");
  await customer(page, "Bela", "9000000012", 29);
  await server.stop();
  const invoice = await anils("sales_invoice", "INV/1", { paid_amount: 300, voucher_date: today() });
  // Payment corrections are held from here until storeCorrections is called, which lets the test
  // enter a second correction while the first is still unanswered.
  const storeCorrections = await holdCalls(page, "update-voucher-partial-payment");
  await page.reload();

  await test.step("a part paid invoice takes, corrects and loses a payment", async () => {
    await list.open("sales_invoice");
    await expect(list.row("INV/1")).toContainText("Partially Paid");
    await list.row("INV/1").click();
    await expect(view.sheet).toContainText("Anil");
    await view.button("Payments").click();
    await view.addPayment(200);
    const balance = view.payments.getByRole("group", { name: "Balance Amount" });
    // 1,000 less the 300 paid at the start and the 200 just added leaves 500.
    await expect(balance).toContainText("₹ 500.00");

    // Locators are resolved at each use, so added means whichever row is at the bottom at that
    // moment. This holds while there are two payments and correcting one does not reorder them.
    const [first, added] = [view.payments.locator("tbody tr").first(), view.payments.locator("tbody tr").last()];
    await added.getByRole("button", { name: "Edit" }).click();
    // One paisa too much: 300 and 700.01 make 1,000.01 against a grand total of 1,000.
    await added.getByLabel("Amount").fill("700.01");
    await page.keyboard.press("Enter");
    await expect(page.getByText("Total amount cannot exceed grand total")).toBeVisible();
    // The refused row is still being edited, so the amount is filled again without pressing Edit.
    await added.getByLabel("Amount").fill("250.5");
    await page.keyboard.press("Enter");
    await first.getByRole("button", { name: "Edit" }).click();
    await first.getByLabel("Amount").fill("310");
    await page.keyboard.press("Enter");
    // Both corrections are let go together and both must count: 1,000 less 310 and 250.50 is
    // 439.50. If one were lost to the other, the balance would be 449.50 or 490.
    storeCorrections();
    await expect(balance).toContainText("₹ 439.50");
    await added.getByRole("button", { name: "Delete" }).click();
    await page.getByRole("button", { name: "Yes" }).click();
    await expect(balance).toContainText("₹ 690.00");
    await page.keyboard.press("Escape");
  });

  await test.step("edited and paid off, it can no longer be changed", async () => {
    await view.button("Edit").click();
    // Two at 1,000 make 2,000, of which 310 is paid, so paying off takes 1,690. That is the second
    // payment_in expected at the end.
    await form.cell(0, "Qty").fill("2");
    await form.save();
    await list.row("INV/1").click();
    await view.payOff();
    await expect(view.header.getByText("Paid", { exact: true })).toBeVisible();
    await expect(view.button("Edit")).toBeDisabled();
    await view.button("More").click();
    await expect(page.getByRole("menuitem", { name: "Delete" })).toBeDisabled();
    // Going straight to the edit address passes by the disabled button, so the form itself has to
    // refuse.
    await openScreen(page, editPath("sales_invoice", invoice.id));
    await expect(page.getByRole("alert").getByText("You cannot edit a paid/closed order")).toBeVisible();
  });

  await test.step("an inter-state quote becomes an invoice, once", async () => {
    // Bela's place of supply is 29 where Anil's is the default 33, so her 18% is shown as IGST:
    // 100 becomes 118.
    const quote = await form.enter("quote", { party: "Bela", lines: [{ item: "Rice", price: 100, tax: "GST @ 18%" }] });
    await view.button("Convert to invoice").click();
    await form.ready("Create Sales");
    // The first conversion is left half done. The quote must stay convertible, and the second
    // attempt resumes the draft instead of starting another invoice.
    await page.keyboard.press("Alt+Q");
    await page.getByRole("button", { name: "YES" }).click();
    await form.ready("Create Quotation / Estimate");
    await list.open("quote");
    await list.row(quote).click();
    await view.button("Convert to invoice").click();
    await page.getByRole("button", { name: "Resume" }).click();
    await expect(form.total).toHaveText("₹ 118.00");
    await form.save();
    // The s flag lets the dot cross line breaks, as the tax and the amount may stand on different
    // lines of the sheet.
    await expect(view.sheet).toContainText(/IGST.*118/s);
    await list.open("quote");
    await list.row(quote).click();
    await view.button("Edit").click();
    await expect(page.getByText("You cannot edit a closed order")).toBeVisible();
    // Once the invoice is saved the quote is closed, and the button is gone altogether rather than
    // disabled.
    await expect(view.button("Convert to invoice")).toHaveCount(0);
  });

  await test.step("a refunded return leaves the customer owing and owed nothing", async () => {
    const { id } = await anils("sales_return", "SR/1", { voucher_date: today() });
    // Asks afresh at each call, so the same function serves before and after the refund. The 118
    // to collect is Bela's unpaid invoice; INV/1 is fully paid and adds nothing.
    const balances = async () => (await dataOf(apiOf(page).getParty({}))).summary;
    expect(await balances()).toMatchObject({ totalToPay: 1000, totalToCollect: 118 });
    await openScreen(page, viewPath("sales_return", id));
    await view.payOff();
    expect(await balances()).toMatchObject({ totalToPay: 0, totalToCollect: 118 });
  });

  // The queue has to survive a restart and reach the server without doubling anything: four
  // vouchers and three payments, however often the terminal tried.
  await server.start();
  await terminal.restart();
  await allPushed(page);
  const vouchers = await pulled<VoucherRow>(business, "vouchers");
  // The sort compares text, not numbers, which is why 118 stands before 2000 here and 1690 before
  // 310 in the payments.
  expect(vouchers.map(({ type, grand_total, paid_amount }) => `${type} ${grand_total} ${paid_amount}`).sort()).toEqual([
    "quote 118 0",
    "sales_invoice 118 0",
    "sales_invoice 2000 2000",
    "sales_return 1000 1000",
  ]);
  const payments = await pulled<PaymentRow>(business, "payments");
  expect(payments.map(({ type, amount }) => `${type} ${amount}`).sort()).toEqual([
    "payment_in 1690",
    "payment_in 310",
    "payment_out 1000",
  ]);
});

test("each type has its list and its view, which prints and never claims a share that failed", async ({
  page,
  business,
}) => {
  const [list, view] = [new VoucherList(page), new VoucherView(page)];
  const anils = await customer(page, "Anil", "9000000011");
  // A date 400 days back falls outside the period a list shows at first. The invoice list
  // therefore reports no match, while the quote list, which has never had a voucher, invites the
  // first one.
  const old = await anils("sales_invoice", "OLD/1", { voucher_date: addDays(today(), -400), paid_amount: 1000 });
  await list.open("sales_invoice");
  await expect(page.getByText("No Records Found.")).toBeVisible();
  await list.open("quote");
  await expect(page.getByText("Create your First Transaction")).toBeVisible();
  for (const type of voucherTypes) await anils(type, `${type}/1`, { voucher_date: today() });
  // As another desk does, of which this one hears when it prints.
  await saveSettings(business, { business_name: "Kaveri and Sons" });

  for (const type of voucherTypes) {
    await list.open(type);
    // An array asks for exactly as many rows as it has entries, so this also proves that OLD/1 and
    // the other types' vouchers stay out. The click below needs that single row too.
    await expect(list.rows).toHaveText([new RegExp(`${type}/1`)]);
    await expect(list.figure("Total")).toContainText("₹ 1,000");
    await list.rows.click();
    await expect(view.sheet).toContainText(`${type}/1`);
    await expect(view.sheet).toContainText("Kaveri and Sons");
  }

  await test.step("a combined list filters its side's rows and opens each under its own type", async () => {
    await list.open("all_sales");
    await expect(list.rows).toHaveCount(5);
    // Widening the period brings OLD/1 in, the one sale that is paid, so the status filter leaves
    // it alone and the total is its 1,000.
    await choose(page, "Period", "All Time");
    await list.filter("Status").click();
    // Without exact, the name would also match longer options that contain the word, such as the
    // partially paid status.
    await page.getByRole("option", { name: "Paid", exact: true }).click();
    await expect(list.rows).toHaveText([/OLD\/1/]);
    await expect(list.figure("Total")).toHaveText("Total₹ 1,000");
    await expect(list.figure("Profit")).toHaveText("Profit₹ 0");
    await page.getByRole("button", { name: "Reset" }).click();
    await list.row("credit_note/1").click();
    await expect(view.header).toContainText("Credit Note : credit_note/1");
    await view.button("Back").click();
    await expect(page.getByRole("heading", { name: "All Sales" })).toBeVisible();
  });

  await openScreen(page, viewPath("sales_invoice", old.id));
  await page.reload();
  const file = await download(page, () => view.button("Download PDF").click());
  // The slash in OLD/1 cannot stand in a file name, so it arrives as a dash, followed by digits.
  expect(file.name).toMatch(/^OLD-1-\d+\.pdf$/);
  await view.button("Send Invoice").click();
  await expect(page.getByText("WHATSAPP PREVIEW:")).toBeVisible();
  await expect(page.getByText("from Kaveri and Sons")).toBeVisible();
  // The first press opened the preview and this one sends. The failure must be told, and Skip then
  // leads back to the view.
  await view.button("Send Invoice").click();
  await expect(page.getByText("Unable to send invoice via WhatsApp")).toBeVisible();
  await view.button("Skip").click();
  await expect(view.button("Download PDF")).toBeVisible();
});

test("a deleted invoice comes back with its lines, for the owner alone", async ({
  page,
  server,
  business,
  openTerminal,
}) => {
  const [list, view] = [new VoucherList(page), new VoucherView(page)];
  const anils = await customer(page, "Anil", "9000000011");
  // The default line is Rice at 1,000; three Jaggery at 60 add 180, giving the 1,180 looked for
  // after the restore.
  const items = [orderLine(), orderLine({ product_name: "Jaggery", item_price: 60, quantity: 3 })];
  const { id } = await anils("sales_invoice", "INV/1", { items, voucher_date: today() });
  // The payment of 100 gives the staff member a row in the payments table, on which Edit must be
  // the one button.
  const kept = await anils("sales_invoice", "INV/2", { paid_amount: 100, voucher_date: today() });
  await allPushed(page);

  await list.open("sales_invoice");
  await list.row("INV/1").click();
  await view.delete();
  await expect(list.rows).toHaveText([/INV\/2/]);
  // The deletion has to reach the server before the staff terminal signs in and the restore route
  // is tried with this id.
  await allPushed(page);

  await test.step("staff can neither delete nor restore", async () => {
    await addStaff(server, business, ["voucher", "setting"]);
    const { page: staffPage } = await openTerminal();
    await enterBusiness(staffPage, server, STAFF_PHONE);
    const staffView = new VoucherView(staffPage);
    await openScreen(staffPage, viewPath("sales_invoice", kept.id));
    await expect(staffView.button("Edit")).toBeVisible();
    await staffView.button("More").click();
    // Matching both names makes the check meaningful: the menu is proved open by its layouts entry
    // while Delete is missing.
    await expect(staffView.page.getByRole("menuitem", { name: /Layouts|Delete/ })).toHaveText(["Other Layouts"]);
    await staffView.page.keyboard.press("Escape");
    await staffView.button("Payments").click();
    await expect(staffView.payments.locator("tbody").getByRole("button")).toHaveAccessibleName("Edit");

    await openScreen(staffPage, "/setting/deleted_sales");
    await expect(staffPage).toHaveURL(/dashboard/);
    const staff = await memberClient(server, business);
    // The same limits are tried against the server directly, because hiding a screen does not stop
    // a request.
    for (const address of ["GET deleted/vouchers", `POST restore/vouchers/${id}`])
      expect((await staff.request(address)).status).toBe(403);
  });

  await openScreen(page, "/setting/deleted_sales");
  await page
    .getByRole("row", { name: /INV\/1/ })
    .getByRole("button", { name: "Restore" })
    .click();
  await page.getByRole("button", { name: "Yes, Restore" }).click();
  await expect(page.getByText("Sale restored successfully")).toBeVisible();
  await list.open("sales_invoice");
  await list.row("INV/1").click();
  await expect(view.sheet).toContainText(/Rice.*Jaggery.*1,180/s);
});

test.describe("with GST switched off", () => {
  test.use({ settings: { gst_enable: "0" } });

  test("a notified invoice leads its list, and warns before an edit takes its tax off", async ({ page }) => {
    const [list, view] = [new VoucherList(page), new VoucherView(page)];
    const anils = await customer(page, "Anil", "9000000011");
    const items = [orderLine({ tax_code: "GST_18" })];
    const { id } = await anils("sales_invoice", "OLD/1", { items, voucher_date: addDays(today(), -400) });
    await anils("sales_invoice", "INV/2", { voucher_date: today() });

    // The history entry is given the state that opening a notification would leave, and the reload
    // makes the app start from it. The invoice is 400 days old, so it is listed, first and marked
    // current, because of this state and not its date.
    const usr = { notificationResourceId: String(id) };
    await page.evaluate((state) => history.replaceState(state, "", "#/voucher/sales_invoice"), { usr, idx: 0 });
    await page.reload();
    await expect(list.rows).toHaveText([/OLD\/1/, /INV\/2/]);
    await expect(list.rows.first()).toHaveAttribute("aria-current", "true");

    await list.rows.first().click();
    await view.button("Edit").click();
    // The line carries GST_18 while the setting is off, so the form opens only after the user
    // agrees to go on.
    await page.getByRole("dialog", { name: "GST Disabled" }).getByRole("button", { name: "Proceed" }).click();
    await new VoucherForm(page).ready("Edit Sales");
  });
});
