/*
 * Follows the money of suppliers and customers through the browser: opening balances, bills,
 * payments, returns and notes, with the same balance read from several screens. Bills are written
 * straight through the api, so a reload or a newly opened screen comes before the page is asked
 * about them. The steps of a test build on one another, and an expected figure is the sum of what
 * was entered before it, so changing one amount shifts those that follow. The last test signs in
 * as staff and looks for what they must not see or do.
 */
import type { Page } from "@playwright/test";
import { unpackRows } from "#shared/bridge/packedRows.ts";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { pageText, pdfPages } from "#testing/pdfPages.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";
import { button, choose, downloadedBy, figure, press } from "./pages/controls.ts";
import { CounterPage } from "./pages/counter.ts";
import { PartyDialog, PartyListPage, PaymentPages, pickParty } from "./pages/parties.ts";
import { VoucherForm } from "./pages/voucherForm.ts";
import { VoucherList, VoucherView } from "./pages/vouchers.ts";
import { apiOf, createBusiness, dataOf, enterBusiness, expect, openScreen, test } from "./support/business.ts";
import { test as signedOutTest } from "./support/fixtures.ts";
import { picturesPrintedBy } from "./support/paper.ts";
import { addCustomer, addMembership } from "./support/records.ts";
import { addStaff, STAFF_PHONE } from "./support/staff.ts";

/**
 * Stores one bill per entry of totals, in the order written, since keys such as "PI-1" keep their
 * order in an object. The party is looked up by its exact name and should exist already, else its
 * id stays undefined. The goods are named after the bill, which lets a later step find them as
 * "Goods of SI-4".
 */
async function bill(page: Page, partyName: string, type: VoucherType, totals: Record<string, number>) {
  const api = apiOf(page);
  const party = unpackRows(await dataOf(api.getPartyRows())).find(({ name }) => name === partyName);
  for (const [voucher_number, item_price] of Object.entries(totals)) {
    const items = [orderLine({ product_name: `Goods of ${voucher_number}`, item_price })];
    await dataOf(
      api.saveSalesOrder({
        saleOrder: saleOrder({ type, voucher_number, party: { id: party?.id, name: partyName }, items }),
      }),
    );
  }
}

test("a supplier's balance agrees everywhere while payments are recorded, edited and deleted", async ({ page }) => {
  const supplier = "Annai Traders";
  const list = new PartyListPage(page);
  const dialog = new PartyDialog(page);
  const payments = new PaymentPages(page);

  // The amount is passed as the screens write it, "1,200" with its comma, because it is matched as
  // text. Compares the ledger, the tile over the list and the purchase form, and leaves the page
  // on that form with the party cleared, so the caller has to open its next screen.
  async function expectToOwe(amount: string) {
    const details = await list.openDetails("supplier", supplier, "Ledger(Statement)");
    await expect(details.getByRole("row", { name: "Closing Balance" })).toContainText(`-₹ ${amount}.00`);
    await page.keyboard.press("Escape");
    await expect(page.getByRole("group", { name: "To Pay" })).toContainText(`₹ ${amount}from 1`);

    await openScreen(page, "/voucher/purchase_invoice/create");
    await page.getByPlaceholder("Search by Name / Phone number").fill(supplier);
    // The option is picked by its balance, so a wrong figure in the search fails here already.
    await page.getByRole("option", { name: `₹ ${amount} To Pay` }).click();
    await expect(page.getByText(`You owe, less returns: ₹ ${amount}`)).toBeVisible();
    await page.getByRole("button", { name: "QUICK GLANCE" }).hover();
    await expect(page.getByRole("group", { name: "QUICK GLANCE" })).toContainText(`Balance: ₹ ${amount} To Pay`);
    // Takes the pointer off the button, whose panel was opened by hovering.
    await page.mouse.move(0, 0);
    await button(page, "Clear").first().click();
  }

  await openScreen(page, "/parties/supplier");
  await press(page, "Create Supplier");
  await press(dialog.root, "Save");
  await expect(dialog.root.getByText("Please enter party name")).toBeVisible();
  await dialog.root.getByLabel("Party Name").fill(supplier);
  await dialog.root.getByLabel("Mobile Number").fill("9840012345");
  // A locator is looked up at each use, so this one serves again when the dialog is opened later
  // for an edit.
  const opening = dialog.root.getByLabel("Opening Balance");
  await opening.fill("200+300");
  await choose(dialog.root, "Party Type", "Customer");
  // Until a side is chosen by hand, it follows the party type.
  await expect(dialog.root.getByLabel("Balance Type")).toHaveValue("To Collect");
  // A side that was chosen stays, whatever the type becomes and was.
  await choose(dialog.root, "Balance Type", "To Pay");
  await choose(dialog.root, "Party Type", "Supplier");
  await choose(dialog.root, "Party Type", "Customer");
  await expect(dialog.root.getByLabel("Balance Type")).toHaveValue("To Pay");
  await choose(dialog.root, "Party Type", "Supplier");
  await dialog.addAddress({ address: "4 Mint Street", pincode: "600001", city: "Chennai" });
  await dialog.addAddress({ address: "9 Lal Chowk", pincode: "190001", city: "Srinagar", isDefault: true });
  await expect(dialog.address(2)).toContainText("Jammu And Kashmir - 190001");

  // A cancelled address changes nothing, not even the default.
  await press(dialog.address(1), "Edit");
  await dialog.addressDialog.getByLabel("Mark as Default").check();
  await press(dialog.addressDialog, "Cancel");
  await press(page, "Discard changes");
  await press(dialog.root, "Save");
  // The sum "200+300" is not taken as 500: saving stops and the focus goes to the field.
  await expect(opening).toBeFocused();
  // Typed with a minus and with To Pay chosen, 500 is still a debt to the supplier; the two do not
  // cancel out.
  await opening.fill("-500");
  await dialog.save();
  // This is the pincode of the second address, so the cancelled edit left the default where it
  // was.
  await expect(list.row(supplier)).toContainText("190001");

  // Saving it unchanged keeps the sign of the opening balance.
  await press(await list.openDetails("supplier", supplier), "Edit");
  // The debt comes back without its minus, for the balance type holds the side.
  await expect(dialog.root.getByLabel("Opening Balance")).toHaveValue("500");
  await dialog.root.getByLabel("Email").fill(" annai@example.com ");
  await choose(dialog.root, "Place of Supply", "Tamil Nadu");
  // The first two digits of a GSTIN are its state, 33 for Tamil Nadu and 29 for Karnataka. A
  // number from another state empties the chosen place, and clearing the number brings Tamil Nadu
  // back. The last entry leaves the field empty, so that the placeholder checked below can show.
  for (const [gstin, place] of [
    ["33AAGCB1286Q1Z3", "Tamil Nadu"],
    ["29AAGCB1286Q1Z3", ""],
    ["", "Tamil Nadu"],
    ["29AAGCB1286Q1Z3", ""],
  ] as const) {
    await dialog.root.getByLabel("GSTIN").fill(gstin);
    await expect(dialog.root.getByLabel("Place of Supply")).toHaveValue(place);
  }
  await expect(dialog.root.getByPlaceholder("Karnataka")).toBeVisible();
  // One that is chosen beside the GSTIN stays, even if that is typed anew.
  await choose(dialog.root, "Place of Supply", "Tamil Nadu");
  await dialog.root.getByLabel("GSTIN").fill("");
  // Typed key by key, so the field passes through unfinished numbers that fill would skip.
  await dialog.root.getByLabel("GSTIN").pressSequentially("29AAGCB1286Q1Z4");
  await expect(dialog.root.getByPlaceholder("Karnataka")).toHaveValue("Tamil Nadu");
  await dialog.save();
  await expect(page.getByText("annai@example.com")).toBeVisible();
  await bill(page, supplier, "purchase_invoice", { "PI-1": 300, "PI-2": 400 });
  await page.reload();
  // 500 of opening balance, 300 and 400.
  await expectToOwe("1,200");

  await payments.start("payment_out", supplier, "500");
  await payments.invoice("PI-1").check();
  await expect(payments.unallocated).toContainText("₹ 200");
  await payments.invoice("PI-2").check();
  // The double click must record one payment: the array below holds one pattern, so a second row
  // would fail.
  await page.getByRole("button", { name: "Save" }).dblclick();
  await expect(payments.rows).toHaveText([/₹ 500.00₹ 0.00Closed/]);
  await expectToOwe("700");
  const transactions = await list.openDetails("supplier", supplier, "Transactions");
  // The newer bill comes first. PI-1 took 300 of the 500, and the 200 left over went to PI-2,
  // which is half paid.
  await expect(transactions.getByRole("row", { name: "PI-" })).toHaveText([
    /PI-2₹ 400.00₹ 200.00Partially Paid/,
    /PI-1₹ 300.00₹ 300.00Paid/,
  ]);
  await press(transactions, "Delete");
  await press(page, "Yes, Delete!");
  await expect(page.getByText("cannot be deleted because it is linked to voucher(s).")).toBeVisible();

  await press(await payments.openDetails("payment_out", "500"), "Edit");
  await expect(payments.invoice("PI-1")).toBeChecked();
  await expect(payments.invoice("PI-2")).toBeChecked();
  // A smaller amount goes on settling the same invoices.
  await payments.amount.fill("430");
  // 430 still covers PI-1 and leaves 130 for PI-2, so both ticks stay and nothing is over.
  await expect(payments.invoice("PI-2")).toBeChecked();
  await expect(payments.unallocated).toContainText("₹ 0");
  await payments.invoice("PI-1").uncheck();
  await payments.invoice("PI-2").uncheck();
  await payments.invoice("PI-2").check();
  // Another one is shared out among those that are ticked by now, also if it passes through less.
  for (const typed of ["4", "450"]) await payments.amount.fill(typed);
  await page.keyboard.press("Alt+Enter");
  // PI-2 takes its 400 and 50 stay open. The debt still falls by the full 450, from 1,200 to 750.
  await expect(payments.rows).toHaveText([/₹ 450.00₹ 50.00Open/]);
  await expectToOwe("750");

  const details = await payments.openDetails("payment_out", "450");
  await expect(details.getByRole("row", { name: "PI-" })).toHaveText([/PI-2₹ 400.00/]);
  await press(details, "Delete");
  await press(page, "Yes, Delete!");
  await expect(page.getByText("No payments found.")).toBeVisible();
  await expectToOwe("1,200");

  // The debt is carried to a new page, as in a book of paper.
  await press(await list.openDetails("supplier", supplier), "Edit");
  await opening.fill("1200");
  await press(dialog.root, "Save");
  // An opening balance of 1,200 would come on top of the bills of 300 and 400. Enter declines, so
  // the form is still open and can be cancelled.
  await expect(page.getByRole("dialog", { name: "Counted twice?" })).toContainText("₹ 1,900 To Pay");
  await page.keyboard.press("Enter");
  await press(dialog.root, "Cancel");
  await press(page, "Discard changes");

  await openScreen(page, "/voucher/generate_statement");
  await pickParty(page, supplier);
  // The three entries are the opening balance of 500 and the two bills; the 1,200 typed above was
  // not saved.
  await page.getByLabel("Select All (3)").check();
  await expect(page.getByText("Total: -₹ 1,200.00")).toBeVisible();
  await press(page, "Generate (3)");
  await expect(page.getByRole("region", { name: "Statement PDF Preview" }).locator("canvas")).toBeVisible();
  const [statement] = await pdfPages(await downloadedBy(page.getByRole("button", { name: "Download PDF" })));
  // The s flag lets the pattern run across line breaks in the text of the page. The minus here is
  // the typographic one, unlike the hyphen that the screens show.
  expect(statement && (await pageText(statement))).toMatch(/Annai Traders.*Opening Balance.*−₹500.00/s);
  expect(await picturesPrintedBy(page, () => press(page, "Print PDF"))).toHaveLength(1);

  await bill(page, supplier, "purchase_return", { "PR-1": 1200 });
  await page.reload();
  await payments.start("payment_out", supplier, "300");
  // The return of 1,200 evens out the debt, but it is not set against PI-1, which can still be
  // chosen for payment.
  await expect(payments.invoice("PI-1"), "its goods went back").toBeVisible();
  await expect(page.getByText("You owe, less returns: ₹ 0")).toBeVisible();
});

test("a customer is added from any screen, pays to the paisa and on account, and gets notes", async ({ page }) => {
  const customer = "Meena Raman";
  const dialog = new PartyDialog(page);
  const payments = new PaymentPages(page);

  await page.keyboard.press("Alt+Y");
  await dialog.root.getByLabel("Party Name").fill(customer);
  await dialog.root.getByLabel("Mobile Number").fill("9840054321");
  await dialog.save();
  await page.keyboard.press("Alt+Y");
  await dialog.root.getByLabel("Party Name").fill("Someone Else");
  await dialog.root.getByLabel("Mobile Number").fill("9840054321");
  await page.keyboard.press("Enter");
  await expect(dialog.root.getByText("Party with phone number 9840054321 already exists.")).toBeVisible();
  await press(dialog.root, "Cancel");
  await press(page, "Discard changes");

  // Amounts with paisa: 300.10 and 400.20 have to be settled by 700.30 with nothing left over.
  await bill(page, customer, "sales_invoice", { "SI-1": 300.1, "SI-2": 400.2 });
  // The key beside that of Payment In: she would owe the money once more.
  await payments.start("payment_out", customer, "500");
  await page.keyboard.press("Alt+Enter");
  // She owes 700.30, and money paid out to her would raise that by 500. Enter declines, as the
  // empty list of payments confirms.
  await expect(page.getByRole("dialog", { name: "Did the money go out?" })).toContainText("₹ 1,200.3 To Collect");
  await page.keyboard.press("Enter");
  await press(page, "Cancel");
  await press(page, "Discard changes");
  await expect(page.getByText("No payments found.")).toBeVisible();

  await payments.start("payment_in", customer, "700.30");
  // Escape closes an open list or calendar, and leaves the form alone.
  for (const label of ["Payment Mode", "Payment Date"]) {
    await page.getByLabel(label).first().click();
    await expect(
      page
        .getByRole("option")
        .or(page.getByRole("columnheader", { name: "Mon", exact: true }))
        .first(),
    ).toBeVisible();
    await page.keyboard.press("Escape");
  }
  await expect(payments.unallocated).toContainText("Tick the bills that this pays.");
  await payments.invoice("SI-1").check();
  await expect(payments.unallocated).not.toContainText("Tick");
  await payments.invoice("SI-2").check();
  await press(page, "Save");
  await expect(payments.rows).toHaveText([/₹ 700.30₹ 0.00Closed/]);

  const details = await new PartyListPage(page).openDetails("customer", customer, "Transactions");
  await expect(details.getByText("Paid", { exact: true })).toHaveCount(2);
  await press(details, "Pay In");
  await payments.amount.fill("250");
  // Paid without a bill, so the 250 stays open as an advance, and the double click must not enter
  // it twice.
  await page.getByRole("button", { name: "Submit" }).dblclick();
  await expect(details.getByRole("row", { name: "Payment In" })).toHaveText([/₹ 250.00Open/]);
  await expect(details.getByRole("group", { name: "To Pay" })).toContainText("₹ 250");

  await press(details, "Delete");
  await expect(page.getByRole("dialog", { name: "Delete", exact: true })).toContainText("₹ 250 To Pay");
  await press(page, "No, Cancel");

  await details.getByRole("tab", { name: "Notes" }).click();
  const note = details.getByLabel("Enter your note");
  await note.fill("Calls after six");
  await note.press("Enter");
  await press(details.getByRole("article"), "Edit");
  await note.clear();
  await note.fill("Calls after seven");
  await note.press("Enter");
  await expect(details.getByRole("article")).toHaveText([/Calls after seven/]);
  await press(details.getByRole("article"), "Delete");
  await expect(details.getByRole("article")).toHaveCount(0);

  await openScreen(page, "/voucher/payment_in");
  // 700.30 for the two bills and 250 on account.
  await expect(figure(page, "Received")).toContainText("₹ 950.3");
  await page.getByLabel("Filter: Amount").fill("250");
  // The tiles follow the filter. No bill has used up the payment of 250, so received and balance
  // agree.
  for (const tile of ["Received", "Balance"]) await expect(figure(page, tile)).toHaveText(`${tile}₹ 250`);

  // What was paid on account may have been for the bill that is marked as received now.
  await bill(page, customer, "sales_invoice", { "SI-3": 250 });
  const [vouchers, view] = [new VoucherList(page), new VoucherView(page)];
  await vouchers.open("sales_invoice");
  await vouchers.row("SI-3").click();
  await view.button("Payments").click();
  await press(view.payments, "Add Payment");
  await view.payments.getByLabel("Mark as received").check();
  await press(view.payments, "Add Payment");
  await expect(page.getByRole("dialog", { name: "Paid once more?" })).toContainText("₹ 250.00");
  await page.keyboard.press("Enter");
  await expect(view.payments.getByRole("group", { name: "Paid Amount" })).toContainText("₹ 0.00");

  // What a balance means for the next bill.
  const api = apiOf(page);
  // Gives the names below different balances: she owes 100 for SI-4, since the advance makes up
  // for SI-3; Devi has 100 to her credit from a return; Uma has a membership.
  await bill(page, customer, "sales_invoice", { "SI-4": 100 });
  await addCustomer(api, "Devi", "9840011111");
  await bill(page, "Devi", "sales_return", { "SR-1": 100 });
  const uma = await addCustomer(api, "Uma", "9840022222");
  await addMembership(page, uma.id);
  await page.reload();
  const counter = new CounterPage(page);
  await counter.open();
  for (const [name, advice] of [
    [customer, "Take an old balance under Payment In, not here."],
    ["Devi", "After an advance, take only the rest, and type that amount."],
    ["Uma", "A member's fee is paid under Subscriptions, Invoices."],
  ] as const) {
    await counter.chooseCustomer(name);
    await expect(page.getByText(advice)).toBeVisible();
  }

  const form = new VoucherForm(page);
  const refund = page.getByText("If you gave money back, enter the amount");
  await form.open("sales_return");
  await form.chooseParty(customer);
  // She owes 100, so goods worth 150 bring back 50 more than her debt. With the 50 entered as
  // given back, the hint has nothing more to ask.
  await form.addLine({ item: "Goods of SI-4", price: 150 });
  await expect(refund).toBeVisible();
  await form.amount.fill("50");
  await expect(refund, "the rest lowers what she owes").toBeHidden();
});

// Starts signed out, because it makes a business of its own and then enters it with the phone of a
// staff member.
signedOutTest(
  "staff see no ledger, delete nothing and leave a closed payment alone",
  async ({ page, server, flavor }) => {
    await addStaff(server, await createBusiness(server, { flavor }), ["parties", "voucher"]);
    await enterBusiness(page, server, STAFF_PHONE);
    await addCustomer(apiOf(page), "Anil", "9840011111");
    await bill(page, "Anil", "sales_invoice", { "SI-1": 300 });
    await page.reload();

    const details = await new PartyListPage(page).openDetails("customer", "Anil");
    await expect(
      details.getByRole("tab", { name: /Ledger|Itemwise/ }).or(details.getByText(/Delete|Lifetime Value/)),
    ).toHaveCount(0);

    const payments = new PaymentPages(page);
    await payments.start("payment_in", "Anil", "300");
    await payments.invoice("SI-1").check();
    await press(page, "Save");
    await expect(payments.rows).toHaveText([/Closed/]);
    const payment = await payments.openDetails("payment_in", "Anil");
    // The assertion accepts a single element, so exactly one button must match, and it has to be
    // disabled now that the payment is closed.
    await expect(payment.getByRole("button", { name: /Edit|Delete/ })).toBeDisabled();
  },
);
