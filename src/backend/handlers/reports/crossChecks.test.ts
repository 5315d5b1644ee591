/*
 * Checks reports against each other and against figures worked out by hand: tax sections, ledgers,
 * profit, stock value and ageing. The first two tests only read, so they share one trading week
 * made beforehand; the others change rows and build a backend of their own. Many tests write
 * straight to the tables, to reach states such as a total exactly at a limit or a product that
 * vanished. The expected numbers rest on the helpers' prices: a pen sells at 100 plus 18% tax, a
 * loom at 300,000 before tax.
 */
import { beforeAll, expect, test } from "vitest";
import { defaultTaxList } from "#shared/gst/taxes.ts";
import { WALK_IN_PARTY_ID } from "#shared/records/parties.ts";
import { addDays, today } from "#shared/time/dates.ts";
import { sumMoney } from "#shared/values/money.ts";
import { createTestBackend, dataOf, type TestBackend } from "#testing/backend.ts";
import { enterBills } from "#testing/enteredBills.ts";
import { createTradingWeek, ids, loom, pens, storeVoucher, week } from "#testing/tradingWeek.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";
import { stockValue } from "#ui/catalogue/products/stock.ts";
import { deleteRecords } from "../../sync/pull/writers.ts";
import { resourceOf } from "../../sync/resources.ts";

/**
 * Null at both ends leaves the period open.
 */
const allTime = { startDate: null, endDate: null };

let api: TestBackend["api"];
beforeAll(async () => {
  ({ api } = await createTradingWeek());
});

test("GSTR-1's sections add up to the HSN summary and to net sales", async () => {
  const taxable = async (section: Promise<{ data: { taxable_value: number }[] }>) =>
    sumMoney((await section).data.map((line) => line.taxable_value));
  const { intrawithReg } = dataOf(await api.getExempSalesReport(week));
  // Both kinds of credit note are subtracted, because their sections list what was taken back as
  // positive amounts.
  const sections = sumMoney([
    await taxable(api.getB2BSalesReport(week)),
    await taxable(api.getB2CLSalesReport(week)),
    await taxable(api.getB2CSSalesReport(week)),
    -(await taxable(api.getCDNRSalesReport(week))),
    -(await taxable(api.getCDNURSalesReport(week))),
    ...intrawithReg.map((row) => row.totalValue),
  ]);
  const hsn = dataOf(await api.getHSNSalesReport(week));
  const { getSales } = dataOf(await api.dashboardProfitAndLossChart("current-week"));

  expect([sections, sumMoney(hsn.map((row) => row.totalTaxableValue))]).toEqual([301_800, 301_800]);
  expect(sumMoney(hsn.map((row) => row.totalValue))).toBe(sumMoney(getSales.map((day) => day.total_value)));
});

test("both ledgers of every party close at its balance in the directory", async () => {
  const { data: parties, summary } = dataOf(await api.getParty());
  // Positive means that the party owes the business, negative that the business owes the party.
  const net = (ledger: { debit: number; credit: number }[]) => sumMoney(ledger.map((row) => row.debit - row.credit));
  const balances: number[] = [];
  for (const { id, opening_balance } of parties) {
    // The period starts in the middle of the trading, so earlier entries have to arrive through
    // the report's opening balance.
    const report = dataOf(
      await api.getPartyLedgerReport({ partyData: id, startDate: "2026-12-09", endDate: "2026-12-31" }),
    );
    const moved = net(dataOf(await api.getPartyLedger(id)));
    // Neither side contains the opening balance from the party's own record; it is added once,
    // below.
    expect(report.openingBalance + net(report.ledger)).toBe(moved);
    balances.push(sumMoney([opening_balance, moved]));
  }
  expect(balances).toEqual([118, 1264, 0, 336_000, 490, -1000]);
  // The balances add up to 336,872, which must equal what the directory says is to be collected
  // less what is to be paid.
  expect(sumMoney(balances)).toBe(summary.totalToCollect - summary.totalToPay);
});

test("the profit on a product outlives its deletion, by its cost or by what it was bought for", async () => {
  const { api, db } = await createTradingWeek();
  const bills = async () => dataOf(await api.getBillWiseReport(week));
  const before = await bills();
  // Cloned for each use, because adding `first` or `delete` would change the shared builder.
  const pen = db("catalog_product").where("id", ids.pen);
  const row = await pen.clone().first();
  // Deleting the row directly leaves no cost behind, so the report has to go by what the pen was
  // bought for.
  await pen.clone().delete();
  expect(await bills()).toEqual(before);

  // A cost that differs from the purchase price by 1 shows which of the two the report uses.
  await db("catalog_product").insert({ ...row, cost_price: row.cost_price + 1 });
  const atNewCost = await bills();
  // This is the deletion that sync performs, and after it the last cost must still count.
  await deleteRecords(db, resourceOf("catalog_product"), [{ id: ids.pen }]);
  // Without this check the last line could pass merely because the cost made no difference.
  expect(atNewCost).not.toEqual(before);
  expect(await bills()).toEqual(atNewCost);
});

test("each product has one row, also beside its namesake and without a code, and a note takes back what came back", async () => {
  const { api, db } = await createTradingWeek();
  // The rice now shares the pen's name and has a blank code, so the product id alone tells the two
  // apart.
  await db("catalog_product").where("id", ids.rice).update({ name: "Pen", code: "" });
  const uncoded = (quantity: number, product_code: string) => ({
    ...pens(quantity),
    product_id: ids.rice,
    product_code,
  });
  // Each line carries a different code for the same product; grouping by the line's code would
  // split it into three rows.
  await storeVoucher(db, 300, ["T1", "sales_invoice", "2026-12-12", ids.dev, [uncoded(3, "7001")]]);
  await storeVoucher(db, 302, ["T2", "sales_invoice", "2026-12-12", ids.dev, [uncoded(2, "7002")]]);
  await storeVoucher(db, 304, ["C2", "credit_note", "2026-12-12", ids.dev, [uncoded(1, "7003")]]);
  const filters = { ...week, partyData: ids.dev, categoryData: "" };
  const ofDev = [dataOf(await api.getItemReport(ids.dev)), dataOf(await api.getItemReportByParty(filters))];
  // 3 + 2 sold less 1 returned gives 4, at 100 each. The code is null because the catalogue's is
  // blank, whatever the lines say.
  for (const rows of ofDev)
    expect(rows).toMatchObject([
      { itemProduct: "Pen", itemCode: null, saleQuantity: 4, saleAmount: 400 },
      { itemProduct: "Pen", itemCode: "P", saleQuantity: 5, saleAmount: 500 },
    ]);
  // This summary spans all parties despite the filter: the 4 above and 4 more from the trading
  // week make 8.
  const summary = dataOf(await api.getItemsalesPurchaseSummaryReport(filters));
  expect(summary.filter((row) => row.product_Name === "Pen")).toMatchObject([
    { product_code: null, saleQuantity: 8 },
    { product_code: "P", saleQuantity: 16 },
  ]);
});

test("only inter-state consumer vouchers above the limit are filed one by one, by the business's own state", async () => {
  // The first two digits of a GSTIN are the state code, so this business is in state 33 and a
  // supply to 29 is inter-state.
  const { api, db } = await createTestBackend({ appConfig: { settings: { gstin: "33AAAAA0000A1Z5" } } });
  const away = { place_of_supply: 29 };
  // Well above the limit, but within the state, so it stays in the summarised section.
  await storeVoucher(db, 10, ["at home", "sales_invoice", "2026-12-07", 1, [loom(1)]]);
  await storeVoucher(db, 20, ["at the limit", "sales_invoice", "2026-12-07", 1, [pens(1)], away]);
  await storeVoucher(db, 30, ["above", "sales_invoice", "2026-12-07", 1, [pens(1)], away]);
  // Each line is worth 150,000, below the limit, but the voucher as a whole is above it.
  await storeVoucher(db, 40, ["two small lines", "sales_return", "2026-12-07", 1, [loom(0.5), loom(0.5)], away]);
  // The totals are set by hand to test the boundary: exactly 250,000 is not above the limit, one
  // paisa more is.
  await db("voucher").where("id", 20).update({ grand_total: 250_000 });
  await db("voucher").where("id", 30).update({ grand_total: 250_000.01 });

  expect(dataOf(await api.getB2CSSalesReport(week)).map((line) => line.invNo)).toEqual(["at home", "at the limit"]);
  expect(dataOf(await api.getB2CLSalesReport(week)).map((line) => line.invNo)).toEqual(["above"]);
  // Both lines are filed, which shows that the limit is held against the voucher and not against
  // each line.
  expect(dataOf(await api.getCDNURSalesReport(week)).map((line) => line.taxable_value)).toEqual([150_000, 150_000]);

  // Without a GSTIN, the place of supply in the settings gives the business's state. That is now
  // 29, so the voucher above the limit is no longer inter-state.
  await db("app_config").update({ settings: JSON.stringify({ place_of_supply: 29 }) });
  expect(dataOf(await api.getB2CLSalesReport(week))).toEqual([]);
});

test("equal payments stay two entries, and the unallocated rest of one counts as to pay", async () => {
  const { api, db } = await createTestBackend();
  await storeVoucher(db, 10, ["S", "sales_invoice", "2026-12-07", 1, [pens(10)], { paid_amount: 400 }]);
  // The payment grows to 1,000, but 400 of it stays allocated to the invoice. The copy below has
  // no allocation.
  await db("payment").update({ amount: 1000 });
  await db("payment").insert({ ...(await db("payment").first()), id: 12 });

  expect(dataOf(await api.getPartyLedger(1)).map((row) => row.debit - row.credit)).toEqual([1180, -1000, -1000]);
  // To collect: 1,180 - 400 = 780. To pay: the 600 left of the first payment and the whole 1,000
  // of the second.
  expect(dataOf(await api.toPayAndToCollectData(1))).toMatchObject({ toCollect: 780, toPay: 1600 });
  // With the invoice gone, nothing is allocated any more, so both payments count in full: 2,000.
  await db("voucher").update({ queued_for_delete: 1 });
  expect(dataOf(await api.toPayAndToCollectData(1))).toMatchObject({ toCollect: 0, toPay: 2000 });
});

test("a voucher stays in its section when its party gains or changes a GSTIN", async () => {
  const { api, db, asha } = await enterBills();
  const filed = async () => dataOf(await api.getB2BSalesReport(allTime)).map((line) => `${line.invNo} ${line.gstin}`);
  const before = await filed();
  // The walk-in party gains a GSTIN and Asha loses hers; neither may move vouchers already
  // entered, which are filed by the GSTIN they had then.
  await db("party").where("id", WALK_IN_PARTY_ID).update({ gstin: "33WWWWW0000W1Z5" });
  await db("party").where("id", asha.id).update({ gstin: null });
  expect(before).toContain("S1 33AAAAA0000A1Z5");
  expect(await filed()).toEqual(before);
});

test("profit leaves out tax, cess, charges and the round-off, and bears what came off the order", async () => {
  const { api, db } = await enterBills();
  // Everything costs 80. S1: 2,200 - 130.50; S2: 184.75 - 20.50; S3: 500 - 50; the return: 90.
  const bills = dataOf(await api.getBillWiseReport(allTime));
  // Revenue less cost: 2,069.50 - 2,800 is a loss of 730.50. For the return the signs turn: goods
  // costing 160 come back for 90, which leaves 70.
  expect(bills.map((bill) => bill.profit)).toEqual([2069.5 - 2800, 164.25 - 160, 450 - 800, 80 * 2 - 90]);
  // The block takes 1,000/2,520 of S1's loss, about -289.88, and the other bills whole, which
  // makes about -565.63.
  expect(dataOf(await api.profitBlock(allTime)).profit).toBeCloseTo((-730.5 * 1000) / 2520 + 4.25 - 350 + 70, 2);

  const products: number[] = await db("catalog_product").pluck("id");
  const shares = await Promise.all(products.map(async (id) => dataOf(await api.getProductProfit(id))));
  // Split by product, S1 counts whole, so the shares add up to -1,006.25. The looser precision
  // leaves room for the rounding of each share.
  expect(sumMoney(shares)).toBeCloseTo(-730.5 + 4.25 - 350 + 70, 1);
  // The price of 105 includes GST.
  const items = dataOf(await api.getItemReportByParty({ ...allTime, partyData: null, categoryData: null }));
  expect(items).toContainEqual(expect.objectContaining({ itemProduct: "Milk powder", saleAmount: 1100 }));
});

test("a purchase price with tax costs what is left of it, but a sale without GST bears it whole", async () => {
  const { api, db } = await createTestBackend();
  // 118 with 18% tax inside is 100 without it.
  const withTax = { cost_price: 118, is_tax_included_for_purchase: 1 };
  await db("catalog_product").insert({ id: ids.pen, name: "Pen", type: "goods", ...withTax });
  await storeVoucher(db, 10, ["taxed", "sales_invoice", "2026-12-07", 1, [pens(2)]]);
  // Same product and catalogue cost as above; only the line's rate of 0 makes the cost 118 apiece,
  // 236 for two.
  await storeVoucher(db, 20, ["GST off", "sales_invoice", "2026-12-07", 1, [{ ...pens(2, 118), tax_rate: 0 }]]);
  // An item that the catalogue lacks costs its price, until somebody enters what it does.
  const item = orderLine({ product_name: "Ribbon", item_price: 118, tax_code: "GST_18", is_tax_included: true });
  dataOf(await api.saveSalesOrder({ saleOrder: saleOrder({ items: [item] }) }));
  const bills = dataOf(await api.getBillWiseReport(allTime));
  expect(bills.map(({ cost_total, profit }) => [cost_total, profit])).toEqual([
    [200, 0],
    [236, 0],
    [100, 0],
  ]);
});

test("the stock is worth what it cost without the GST that comes back, wherever it is shown", async () => {
  const { api, db } = await createTestBackend();
  const stocked = { type: "goods", cost_price: 118, is_tax_included_for_purchase: 1 } as const;
  // One product each with a standard code, an exempt one and a code of the user's own, which is
  // missing from the default list and must be passed in.
  const shelf = [
    { id: ids.pen, name: "Pen", tax_code: "GST_18", quantity: 10, low_stock_limit: 10 },
    { id: ids.rice, name: "Rice", tax_code: "GST_EXEMPT", quantity: 4, low_stock_limit: 3 },
    { id: ids.loom, name: "Loom", tax_code: "OWN", quantity: 3, low_stock_limit: 0 },
  ];
  for (const { quantity, ...product } of shelf) {
    await db("catalog_product").insert({ ...stocked, ...product });
    await db("catalog_product_inventory").insert({ product_id: product.id, warehouse_id: 1, quantity });
  }
  const taxes = [...defaultTaxList, { code: "OWN", label: "Own", rate: 40, cess_rate: 7.5 }];
  const { data: products } = dataOf(await api.getProducts());

  // With GST: 10 × 118 / 1.18 = 1,000; the exempt rice stays at 4 × 118 = 472; 3 × 118 / 1.475 =
  // 240, as the cess of 7.5% comes off along with the 40%. Without GST, each is simply quantity
  // times 118.
  for (const [gst_enable, values] of [
    [1, [1000, 472, 240]],
    [0, [1180, 472, 354]],
  ] as const) {
    await db("app_config").update({ settings: JSON.stringify({ gst_enable }) });
    expect(dataOf(await api.getStockSummary({ taxes })).map((row) => row.total_cost)).toEqual(values);
    expect(dataOf(await api.getMetrics({ scope: "product", taxes }))).toMatchObject({
      inventoryValue: sumMoney(values),
      lowStockCount: 2,
    });
    // The screen's own calculation has to agree with the reports; leaving out the taxes stands for
    // GST being off.
    expect(products.map((product) => stockValue(product, gst_enable ? taxes : undefined))).toEqual(values);
  }
});

test("a credit note that is not refunded cancels the oldest overdue debt", async () => {
  const { api, db } = await createTestBackend();
  // Counted back from today, because ageing depends on the current day and fixed dates would drift
  // from one column to the next.
  const due = (daysAgo: number) => ({ due_date: addDays(today(), -daysAgo) });
  await storeVoucher(db, 10, ["old", "sales_invoice", "2026-01-07", 1, [pens(10)], due(80)]);
  await storeVoucher(db, 12, ["new", "sales_invoice", "2026-01-07", 1, [pens(5)], due(10)]);
  await storeVoucher(db, 14, ["note", "credit_note", "2026-01-07", 1, [pens(11)], due(20)]);
  // The note is worth 11 × 118 = 1,298. It clears the old 1,180 first, and the remaining 118
  // reduces the newer 590 to 472.
  expect(dataOf(await api.getReceivableAgeingReport(undefined))).toMatchObject([
    { moreThan45Days: 0, last16To30Days: 0, last1To15Days: 472, totalAmount: 472 },
  ]);
});

test("the stock detail counts notes, and the vouchers that the server has not counted yet", async () => {
  const { api, db, write } = await createTestBackend();
  await db("catalog_product").insert({ id: ids.pen, name: "Pen", type: "goods" });
  // This figure already includes the two vouchers stored next, which are marked as synced.
  await db("catalog_product_inventory").insert({ product_id: ids.pen, warehouse_id: 1, quantity: 20 });
  await storeVoucher(db, 10, ["counted", "credit_note", "2026-12-07", 1, [pens(2)]]);
  await storeVoucher(db, 12, ["counted, then deleted", "sales_invoice", "2026-12-08", 1, [pens(5)]]);
  // Must come before the third voucher is stored, or that one would be marked as synced too.
  await db("voucher").update({ last_synced_at: "2026-12-08" });
  await storeVoucher(db, 14, ["waiting", "debit_note", "2026-12-09", 1, [pens(3)]]);
  await write((tx) => tx.queue("voucher", 14, "add"));
  // The server has counted this invoice but not its deletion, so its 5 pieces have to be added
  // back.
  dataOf(await api.deleteSalesOrder(12));
  const rows = dataOf(await api.getStockDetailReport({ ...allTime, productData: ids.pen }));
  // 20 + 5 = 25 after the credit note, whose own 2 are already in the 20; the waiting debit note
  // then takes 3, leaving 22.
  expect(rows.map(({ type, stock }) => `${type} ${stock}`)).toEqual(["credit_note 25", "debit_note 22"]);
});
