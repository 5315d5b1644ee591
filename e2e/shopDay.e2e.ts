/*
 * Plays one day of trade at two terminals of the same business, the office and the till, and
 * compares their books at the end. The office sets everything up and both sell, first with the
 * server and then without it; once it is back, `closeTheDay` checks stock, balances and reports on
 * each. The figures build on each other: changing a price, a quantity or a payment in one step
 * changes the sums expected in the later ones.
 */
import type { Page } from "@playwright/test";
import { OWNER_PHONE } from "#testing/server.ts";
import { choose, chooseFromMenu, rowsOf } from "./pages/controls.ts";
import { CounterPage } from "./pages/counter.ts";
import { PartyDialog, PartyListPage, PaymentPages } from "./pages/parties.ts";
import { ProductForm } from "./pages/products.ts";
import { ReportPage } from "./pages/reports.ts";
import { SignInPage } from "./pages/signIn.ts";
import { VoucherForm } from "./pages/voucherForm.ts";
import { enterBusiness, firstSyncEnded, openScreen, synchronised } from "./support/business.ts";
import { expect, test } from "./support/fixtures.ts";

const RICE = "8901000000011";
const SOAP = "8901000000028";

/** The prices include the tax. */
const products = [
  { name: "Rice", code: RICE, hsn: "10063020", sale: "105", cost: "63", tax: "GST @ 5%" },
  { name: "Soap", code: SOAP, hsn: "34011190", sale: "59", cost: "35.4", tax: "GST @ 18%" },
];

/**
 * The fields are spread over tabs, and a tab has to be opened before its fields are filled.
 */
async function addProduct(page: Page, { name, code, hsn, sale, cost, tax }: (typeof products)[number]) {
  const form = new ProductForm(page);
  await openScreen(page, "/catalog/products");
  await page.getByRole("button", { name: "Create Product" }).click();
  await form.field("Product Name").fill(name);
  await form.openTab("Stock Details");
  await form.field("Product Code").fill(code);
  await form.openTab("Price Details");
  await form.field("Sale Price").fill(sale);
  await form.field("Purchase Price").fill(cost);
  await form.field("HSN Code").fill(hsn);
  await choose(form.dialog, "GST Tax Rate(%)", tax);
  await form.save();
}

/**
 * `fields` maps the label of each input to its text. Without `state` the form keeps the place of
 * supply it proposes.
 */
async function addParty(page: Page, type: "Customer" | "Supplier", fields: Record<string, string>, state?: string) {
  const dialog = new PartyDialog(page);
  await openScreen(page, `/parties/${type.toLowerCase()}`);
  await page.getByRole("button", { name: `Create ${type}` }).click();
  for (const [label, text] of Object.entries(fields)) await dialog.root.getByLabel(label).fill(text);
  if (state) await choose(dialog.root, "Place of Supply", state);
  await dialog.save();
}

const expectStock = (page: Page, rice: number, soap: number) =>
  test.step("stock", async () => {
    await openScreen(page, "/catalog/products");
    for (const [name, quantity] of Object.entries({ Rice: rice, Soap: soap })) {
      const row = rowsOf(page, "Products").filter({ hasText: name });
      await expect(row.getByRole("cell", { name: `${quantity} PCS`, exact: true })).toBeVisible(synchronised);
    }
  });

/** Checks the closing figures, all worked out by hand, and answers the two reports as this terminal exports them. */
async function closeTheDay(page: Page): Promise<string[][]> {
  const [parties, report] = [new PartyListPage(page), new ReportPage(page)];
  // The lines are sorted, so that two exports with the same content are equal even if the
  // terminals list them in a different order.
  const exported = async (step?: () => Promise<void>) => (await report.download(step)).text.split(/\r?\n/).sort();

  // Bought, less what Bela, the till (twice) and Anil took, plus the return: 87 of rice and 36 of
  // soap.
  await expectStock(page, 100 - 10 - 1 - 2, 50 - 10 - 1 - 1 - 4 + 2);

  await openScreen(page, "/parties/allparties");
  // Bela owes 1,640 less 118 for two returned soaps and 1,000 paid, which is 522; Anil owes 236
  // less 100, which is 136. Together that is 658. The supplier is owed 8,070 less 5,000.
  await expect(report.figure("To Collect")).toContainText("₹ 658", synchronised);
  await expect(report.figure("To Pay")).toContainText("₹ 3,070");
  for (const [type, name, balance] of [
    ["customer", "Bela Traders", "₹ 522.00"],
    ["customer", "Anil", "₹ 136.00"],
    ["supplier", "Annai Wholesale", "-₹ 3,070.00"],
  ] as const) {
    const ledger = await parties.openDetails(type, name, "Ledger(Statement)");
    await expect(ledger.getByRole("row", { name: "Closing Balance" })).toContainText(balance);
    // Closes the details, so that the next party can be opened from the list.
    await page.keyboard.press("Escape");
  }

  await openScreen(page, "/reports/dayBook");
  // 164 + 269 + 100 + 1,000 came in, and 5,000 went out.
  await expect(report.figure("Net Amount")).toContainText("-₹ 3,467.00", synchronised);
  const dayBook = await exported();
  expect(dayBook, "six vouchers and five payments between the headings and the total").toHaveLength(13);

  await openScreen(page, "/dashboard/sales");
  await expect(report.figure("Revenue (paid)")).toContainText("₹ 1,533");
  // The sales are Bela's, Anil's and two at the till. The till was paid in full, the other two in
  // part.
  await expect(page.getByRole("region", { name: "Today" })).toContainText(/4 sale.*0 unpaid bill.*2 partially paid/);

  await openScreen(page, "/reports/gstr1Sales");
  await chooseFromMenu(page, "View Options", "GST Portal View");
  // Before tax, rice sells at 100 and soap at 50. Bela, who has a GSTIN, bought for 1,500; the
  // till sold for 150 and 250 and Anil bought for 200, which makes 600. The return is 100, and HSN
  // has 1,500 + 600 - 100 = 2,000.
  for (const [section, taxable] of Object.entries({ B2B: "1,500", B2CS: "600", CDNR: "100", HSN: "2,000" })) {
    await report.openTab(section);
    await expect(report.figure("Total Taxable Value:")).toContainText(`₹ ${taxable}`);
  }
  return [dayBook, await exported(() => report.exportJsonDespite("The period is not a whole month"))];
}

test("after a day at two terminals, partly without the server, both show the same books", async ({
  page: office,
  server,
  openTerminal,
}) => {
  const form = new VoucherForm(office);

  await test.step("the owner sets up the business, its products and its parties", async () => {
    const signIn = new SignInPage(office, server);
    await signIn.skipTour();
    await signIn.signIn(OWNER_PHONE);
    await office.getByLabel("Name", { exact: true }).fill("Meena Raman");
    await office.getByLabel("GSTIN").fill("33ABCDE1234F1Z5");
    await signIn.createBusiness("Kaveri Stores");
    await office.getByRole("button", { name: /^No/ }).click();
    await firstSyncEnded(office);

    for (const product of products) await addProduct(office, product);
    await addParty(office, "Supplier", { "Party Name": "Annai Wholesale", "Mobile Number": "9840000001" });
    await addParty(office, "Customer", { "Party Name": "Anil", "Mobile Number": "9840000002" });
    const firm = { "Party Name": "Bela Traders", "Mobile Number": "9840000003", GSTIN: "29AAGCB1286Q1Z3" };
    await addParty(office, "Customer", firm, "Karnataka");
  });

  // Opened only now, so that the till enters a business that already exists and has to fetch its
  // products.
  const { page: till } = await openTerminal();
  const counter = new CounterPage(till);
  await enterBusiness(till, server);
  const goods = (rice: number, soap: number) => [
    { item: "Rice", quantity: rice },
    { item: "Soap", quantity: soap },
  ];

  const belasInvoice = await test.step("stock is bought for 8,070, and sold for 1,640 and 164", async () => {
    await form.enter("purchase_invoice", { party: "Annai Wholesale", lines: goods(100, 50), paid: 5000 });
    const number = await form.enter("sales_invoice", { party: "Bela Traders", lines: goods(10, 10) });
    // The office entered both vouchers, so these figures reach the till only through the server.
    await expectStock(till, 90, 40);
    await counter.open();
    expect(await counter.sell([RICE, SOAP])).toMatch(/GRAND TOTAL\s+164\.00/);
    for (const page of [office, till]) await expectStock(page, 89, 39);
    // Checking the stock has left the counter. It is opened again while the server still runs,
    // because the next step sells on it right after the stop.
    await counter.open();
    return number;
  });

  await test.step("without the server both sell the same goods, and a return and a payment come in", async () => {
    await server.stop();
    expect(await counter.sell([RICE, RICE, SOAP], "upi")).toMatch(/GRAND TOTAL\s+269\.00/);
    await form.enter("sales_invoice", { party: "Anil", lines: [{ item: "Soap", quantity: 4 }], paid: 100 });
    await form.enter("sales_return", { party: "Bela Traders", lines: [{ item: "Soap", quantity: 2 }] });
    const payments = new PaymentPages(office);
    await payments.start("payment_in", "Bela Traders", "1000");
    // Sets the payment against the invoice that was written before the server stopped.
    await payments.invoice(belasInvoice).check();
    await office.getByRole("button", { name: "Save" }).click();
    await expect(payments.rows.filter({ hasText: "Bela Traders" })).toContainText("₹ 1,000.00");
    // The server keeps the stock, so it stands still for now.
    for (const page of [office, till]) await expectStock(page, 89, 39);
  });

  // Nobody touches either terminal: each has to notice by itself that the server is back.
  await server.start();
  // Both close at the same time, each on its own page, so neither waits for the other to have
  // caught up first.
  const [atTheOffice, atTheTill] = await Promise.all([closeTheDay(office), closeTheDay(till)]);
  expect(atTheTill).toEqual(atTheOffice);
});
