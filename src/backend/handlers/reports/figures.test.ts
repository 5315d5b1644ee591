/*
 * Puts questions to the report, directory, catalogue and dashboard handlers and compares the
 * answers with the figures written out here. The cases stand in four tables, from a title to a
 * question and its expected answer, and the nested loops near the end turn them into tests. They
 * share one backend, made once before the first test, so a case that wrote to it would shift the
 * figures of those that follow. The same vouchers come back in many cases, so a change to the
 * trading week has to be followed through the four tables and the bare figures at the end.
 */
import { beforeAll, describe, expect, test } from "vitest";
import type { TestBackend } from "#testing/backend.ts";
import { createTradingWeek, ids, week } from "#testing/tradingWeek.ts";

type Api = TestBackend["api"];

/** A table is its heading of field names and then its rows, in order; anything else is matched as an object. */
type Expected = [fields: string, ...rows: unknown[][]] | Record<string, unknown> | number;

/**
 * The question is a function because the tables are built when the module loads, before
 * `beforeAll` has set `api`. For the same reason a `new Date()` inside a question reads the clock
 * only when its test runs. The key becomes the title of the test, so two cases in one table cannot
 * share a key: the later one would replace the earlier.
 */
type Cases = Record<string, [ask: (api: Api) => Promise<unknown>, expected: Expected]>;

/**
 * The week with its filters left blank, some as an empty string and one as null, and neither may
 * narrow the result: the item summary still lists four products. A case narrows one filter by
 * spreading this first and setting the field after it, as "items by party" does with category 31.
 */
const everyone = { ...week, partyData: "", productData: null, categoryData: "" };

/**
 * S1 comes to 1616: 1180 for pens, 236 for ink and 200 for rice. Its two B2B lines both carry that
 * whole value, while the exempt rice shows up only among the exempt supplies and under HSN 1006.
 * For code 9608 the registered share is 1000 of S1 plus 500 of S4 less 200 of C1, which is 1300,
 * and the other share is 200 of S2 less 100 of R1. The quantity is 10 + 2 - 1 + 5 = 16, since C1
 * moves no pen.
 */
const gstReturns: Cases = {
  "B2B has the taxed lines of registered invoices, each with its own value": [
    (api) => api.getB2BSalesReport(week),
    [
      "invNo itemName invoiceValue taxable_value cgst igst place_of_supply sply_ty",
      ["S1", "Pen", 1616, 1000, 90, 0, 33, "INTRA"],
      ["S1", "Ink", 1616, 200, 18, 0, 33, "INTRA"],
      ["S4", "Pen", 590, 500, 0, 90, 29, "INTER"],
    ],
  ],
  B2CL: [(api) => api.getB2CLSalesReport(week), ["invNo taxable_value igst", ["S3", 300_000, 36_000]]],
  "B2CS takes a blank GSTIN, and a return as negative": [
    (api) => api.getB2CSSalesReport(week),
    ["invNo invoiceValue taxable_value sgst", ["S2", 236, 200, 18], ["R1", -118, -100, -9]],
  ],
  CDNR: [(api) => api.getCDNRSalesReport(week), ["noteNo noteValue taxable_value cgst", ["C1", 236, 200, 18]]],
  "HSN goes by the billed code, else the catalogue's, and a note over a price takes no quantity": [
    (api) => api.getHSNSalesReport(week),
    [
      "hsn taxRate totalQuantity totalTaxableValue totalIGST totalCGST b2b.totalTaxableValue b2c.totalTaxableValue",
      [1006, 0, 4, 200, 0, 0, 200, undefined],
      [3215, 18, 1, 200, 0, 18, 200, undefined],
      [8446, 12, 1, 300_000, 36_000, 0, undefined, 300_000],
      [9608, 18, 16, 1400, 90, 81, 1300, 100],
    ],
  ],
  "exempt supplies": [
    (api) => api.getExempSalesReport(week),
    {
      withGSTIN: [],
      withoutGSTIN: [],
      intrawithReg: [{ taxCode: "GST_EXEMPT", totalValue: 200 }],
      intrawithoutReg: [],
    },
  ],
  "GSTR-1 register": [
    (api) => api.getGSTR1SalesReport({ ...week, reportType: "sales_return" }),
    ["invNo amount taxTotal", ["R1", 118, 18]],
  ],
  "GSTR-2 register": [
    (api) => api.getGSTR2PurchaseReport({ ...week, reportType: "purchase_invoice" }),
    ["invNo amount taxTotal", ["P1", 1416, 216]],
  ],
  "GST sales of one day": [
    (api) => api.getGSTSalesReport({ startDate: "2026-12-06", endDate: "2026-12-06" }),
    ["product_name hsn amount", ["Pen", 9608, 1180], ["Rice", 1006, 200], ["Ink", 3215, 236]],
  ],
  "GST purchases of all time": [(api) => api.getGSTPurchaseReport({}), ["cost_price taxable_value", [60, 1200]]],
  "HSN-wise lines": [
    (api) => api.getHSNWiseSaleSummary({ startDate: "2026-12-10", endDate: "2026-12-11" }),
    ["voucher_type quantity amount", ["sales_return", 1, 118], ["credit_note", 0, 236]],
  ],
};

/**
 * The balances tie these reports together. S1 leaves 1000 open, and the credit note C1 of 236
 * brings Asha down to 764 in both the outstanding and the ageing report. Dev owes 590 for S4 and
 * has 100 paid in advance, which gives the 490 in the outstanding report. In the stock detail a
 * row's stock is what was left after it: 7 + 20 = 27, then 25, 26 and 21. The rate list answers
 * without an envelope, so its question wraps the answer in `data`, which is where the runner
 * looks.
 */
const reports: Cases = {
  "sales summary": [
    (api) => api.getSalesSummary(week),
    [
      "invNo balance reportStatus",
      ["S1", 1000, "Partially Paid"],
      ["S2", 0, "Paid"],
      ["S3", 336_000, "Unpaid"],
      ["S4", 590, "Unpaid"],
    ],
  ],
  "purchase summary": [(api) => api.getPurchaseSummaryReport(week), ["invNo amount balance", ["P1", 1416, 1000]]],
  "sales by category": [
    (api) => api.getSaleSummaryCategoryWise(week),
    ["invNo category", ["S1", "Trade"], ["S2", null], ["S3", null], ["R1", null], ["C1", "Trade"], ["S4", null]],
  ],
  "profit and loss": [
    (api) => api.getProfitAndLossReport(week),
    [
      "type amount tax_amount",
      ["credit_note", 236, 36],
      ["purchase_invoice", 1416, 216],
      ["quote", 354, 54],
      ["sales_invoice", 338_442, 36_342],
      ["sales_return", 118, 18],
    ],
  ],
  "bill-wise profit": [
    (api) => api.getBillWiseReport({ startDate: "2026-12-08", endDate: "2026-12-11" }),
    [
      "invNo sale_total cost_total profit",
      ["S2", 200, 120, 80],
      ["S3", 300_000, 200_000, 100_000],
      ["R1", -100, -60, -40],
      ["C1", -200, 0, -200],
    ],
  ],
  "day book": [
    (api) => api.getDayBookReport({ startDate: "2026-12-08", endDate: "2026-12-10", reportType: "" }),
    [
      "srNo moneyIn moneyOut balanceAmount",
      ["S2", 236, 0, 0],
      ["S3", 0, 0, 336_000],
      ["R1", 0, 118, 0],
      ["S2/pay", 236, 0, 0],
      ["R1/pay", 0, 118, 0],
    ],
  ],
  "day book of one type": [
    (api) => api.getDayBookReport({ ...week, reportType: "payment_out" }),
    ["srNo", ["P1/pay"], ["R1/pay"]],
  ],
  "items of a party": [
    (api) => api.getItemReport(ids.asha),
    [
      "itemProduct saleQuantity saleAmount purchaseAmount",
      ["Ink", 1, 200, null],
      ["Pen", 11, 900, null],
      ["Rice", 4, 200, null],
    ],
  ],
  "items by party": [
    (api) => api.getItemReportByParty({ ...everyone, categoryData: 31 }),
    ["itemProduct saleQuantity purchaseQuantity purchaseAmount", ["Pen", 16, 20, 1200]],
  ],
  "item summary": [
    (api) => api.getItemsalesPurchaseSummaryReport(everyone),
    ["product_Name saleQuantity", ["Ink", 1], ["Loom", 1], ["Pen", 16], ["Rice", 4]],
  ],
  "parties by item keeps namesakes apart": [
    (api) => api.getPartyReportByItem(everyone),
    ["PartyName saleAmount", ["Asha", 1200], ["Bala", 100], ["Bala", 300_000], ["Dev", 500], ["Mill", null]],
  ],
  "a product's parties include its supplier": [
    (api) => api.getPartyReport({ product_id: ids.pen }),
    [
      "party_value.name sales_count purchase_total",
      ["Walk-in", 1, 0],
      ["Asha", 11, 0],
      ["Bala", 1, 0],
      ["Dev", 5, 0],
      ["Mill", 0, 1200],
    ],
  ],
  outstanding: [
    (api) => api.getPartyWise(everyone),
    [
      "PartyName toCollect toPay",
      ["Asha", 764, 0],
      ["Bala", 0, 0],
      ["Bala", 336_000, 0],
      ["Dev", 490, 0],
      ["Mill", 0, 1000],
    ],
  ],
  "ledger brings earlier days forward, a payment by the date it was given": [
    (api) => api.getPartyLedgerReport({ partyData: ids.dev, startDate: "2026-12-08", endDate: "2026-12-12" }),
    { openingBalance: -100, ledger: [{ voucher_number: "S4", debit: 590, credit: 0 }] },
  ],
  ageing: [
    (api) => api.getReceivableAgeingReport(),
    [
      "partyName last1To15Days last16To30Days moreThan45Days totalAmount",
      ["Asha", 764, 0, 0, 764],
      ["Bala", 0, 336_000, 0, 336_000],
      ["Dev", 0, 0, 0, 590],
      ["Walk-in", 0, 0, 0, 118],
    ],
  ],
  "stock summary, in which what was sold before it was bought is worth nothing": [
    (api) => api.getStockSummary(),
    ["name total_cost", ["Pen", 1200], ["Rice", 160], ["Loom", 0]],
  ],
  "rate list": [
    async (api) => ({ success: true, data: await api.getRateListReport() }),
    ["name", ["Pen"], ["Rice"], ["Loom"]],
  ],
  "stock detail works back from today's 20": [
    (api) => api.getStockDetailReport({ ...week, productData: ids.pen }),
    ["qty stock", [10, 7], [20, 27], [2, 25], [1, 26], [5, 21]],
  ],
};

/**
 * The directory's 337,872 to collect is the sum of the positive amounts in "party details": 1264 +
 * 336,000 + 490 + 118. The one negative amount is the 1000 to pay, and the net receivable of
 * 336,872 is the difference. The catalogue's 24 units sold are 19 pens, 4 of rice and 1 loom, not
 * reduced by the pen that came back. The 952 received in the week is 616 for S1, 236 for S2 and
 * the advance of 100.
 */
const partiesAndProducts: Cases = {
  directory: [
    (api) => api.getParty(),
    { summary: { totalParties: 6, totalToCollect: 337_872, toCollectCount: 4, totalToPay: 1000, toPayCount: 1 } },
  ],
  "directory of suppliers": [
    (api) => api.getParty({ type: "supplier" }),
    { data: [{ name: "Mill" }], summary: { totalParties: 1, totalToCollect: 0 } },
  ],
  "transactions leave out allocated payments": [
    (api) => api.getPartyTransaction(ids.dev),
    ["invoiceNumber voucherType total", ["S4", "sales_invoice", 590], ["A1", "payment_in", 100]],
  ],
  "due summary": [(api) => api.getPartySummary(ids.asha), { to_collect: 1000, to_pay: 236, to_pay_party_count: 1 }],
  "sales total": [(api) => api.getPartySalesTotal(ids.asha), { totalSalesCount: 2, overallTotal: 1734 }],
  "sales by day": [
    (api) => api.getPartySalesChart(ids.asha),
    ["voucher_date salesCount", ["2026-12-05", 1], ["2026-12-06", 1]],
  ],
  "an advance is to pay": [
    (api) => api.toPayAndToCollectData(ids.dev),
    { toCollect: 590, toPay: 100, advancedIn: 100 },
  ],
  "party overview": [
    (api) => api.getPartyOverview(),
    { getSales: [{ totalCount: 9 }], getPurchase: [{ paidAmount: 1416 }] },
  ],
  "party details": [(api) => api.getPartyDetails(), ["amount", [1264], [0], [336_000], [490], [-1000], [118]]],
  catalogue: [
    (api) => api.getProducts(),
    { summary: { totalProductCount: 3, totalStockQuantity: 23, soldQty: 24, lowStockCount: 1, outOfStockCount: 1 } },
  ],
  "units sold": [(api) => api.getProductTotalSoldQuantity(ids.pen), 19],
  "units returned": [(api) => api.getProductUnitsReturned(ids.pen), 1],
  "units by day": [
    (api) => api.getProductTotalSoldQuantityChart(ids.rice),
    ["voucher_date soldCount", ["2026-12-06", 4]],
  ],
  "total stock": [(api) => api.getTotalQuantity(), { totalQuantity: 23 }],
  "product metrics": [(api) => api.getMetrics({ scope: "product", ...week }), { soldQty: 22, inStockQuantity: 24 }],
  "party metrics": [(api) => api.getMetrics({ scope: "party", type: "vendor" }), { netReceivable: 336_872 }],
  "payment metrics": [
    (api) => api.getMetrics({ scope: "payment", type: "payment_in", ...week }),
    { received: 952, transactions: 3, outstanding: 100 },
  ],
};

/**
 * Revenue here is money received: 616 + 236 = 852 over 2 orders makes 426, and against the 118 of
 * the week before it is a rise of 622.03 percent. The profit of 83.96 comes from values before
 * tax: 616/1616 of 640 is 243.96, then 80 is added for S2, and 40 for R1 and 200 for C1 are taken
 * off. Several amounts are expected as text with two decimals, and `toEqual` would not accept the
 * number 336000 for "336000.00".
 */
const dashboards: Cases = {
  "orders and revenue": [
    (api) => api.orderAndRevenue(week),
    ["order revenue previousRevenue avgOrderValue orderRatio revenueRatio", [2, 852, 118, 426, 100, 622.03]],
  ],
  // 616/1616 of S1's margin of 856, plus 116 of S2, less 58 of R1 and all 236 of C1, which takes no pen back.
  profit: [
    (api) => api.profitBlock(week),
    {
      profit: 83.96,
      previousProfit: 40,
      purchaseAmount: 416,
      bills: 2,
      previousBills: 1,
      unpaidBills: 2,
      partialBills: 1,
    },
  ],
  customers: [(api) => api.newCustomerBlock(week), { currentCount: 4, previousCount: 1 }],
  "repeat customers": [(api) => api.repeatCustomerBlock(week), ["PartyId Count", [ids.asha, 2], [ids.bala, 2]]],
  "top products": [
    (api) => api.topSellingProducts(week),
    [
      "ProductName totalSalesAmount saleQuantity",
      ["Loom", "336000.00", 1],
      ["Pen", "1652.00", 16],
      ["Rice", "200.00", 4],
    ],
  ],
  "product categories": [
    (api) => api.productCategoryFilterChart(week),
    ["categoryName totalValue", ["Stationery", "1652.00"]],
  ],
  "party categories": [
    (api) => api.partyCategoryFilterChart("current-week"),
    ["categoryName totalValue", ["Trade", "1380.00"]],
  ],
  "top parties": [
    (api) => api.partySummaryChart("all-time"),
    ["saleAmount", ["336000.00"], ["1498.00"], ["590.00"], ["118.00"], ["118.00"]],
  ],
  "top suppliers": [(api) => api.topTenPurchasePartyChart("custom"), ["PartyName purchaseAmount", ["Mill", "1416.00"]]],
  "top products by quantity": [
    (api) => api.productSummaryChart({ reportPeriod: "today", productFilter: "quantity" }),
    ["ProductName saleAmount", ["Pen", 5]],
  ],
  "top purchases by amount": [
    (api) => api.topTenPurchaseItemChart({ reportPeriod: "current-month", productFilter: "amount" }),
    ["ProductName purchaseAmount", ["Pen", "1416.00"]],
  ],
  "sales by day": [
    (api) => api.dashboardSaleSummaryChart(week),
    {
      count: 5,
      getResult: [
        { group_day: "2026-12-06", total_value: 616 },
        { group_day: "2026-12-08", total_value: 236 },
      ],
    },
  ],
  "sales by month beyond 31 days": [
    (api) => api.dashboardSaleSummaryChart({ startDate: "2026-12-01", endDate: "2027-01-01" }),
    { getResult: [{ group_day: "2026-12", count: 3, total_value: 970 }] },
  ],
  "latest invoices": [
    (api) => api.dashboardLatestTransaction(),
    ["status items.length", ["Unpaid", 1], ["Unpaid", 1], ["Unpaid", 1], ["Paid", 1], ["Partially", 3], ["Paid", 1]],
  ],
  counts: [(api) => api.fetchOverviewCounts(), { vouchers: 10, catalog: 3, parties: 6, memberships: 0 }],
  "sales overview": [
    (api) => api.salesOverviewBlocks(),
    { totalCount: 6, totalAmount: 338_678, unpaidAmount: 337_708, returnAmount: 118 },
  ],
  "purchase overview": [
    (api) => api.purchaseOverviewBlocks(),
    { unpaidAmount: 1000, returnCount: 0, returnAmount: null },
  ],
  "sales tax is net of returns and has none for a quote": [
    (api) => api.salesTaxChart("current-week"),
    ["count taxTotal", [1, 216], [1, 36], [1, 36_000], [2, -18], [1, -36], [1, 90]],
  ],
  "average sales": [(api) => api.averageSalesChart("previous-week"), ["group_day average_value", ["2026-12-05", 118]]],
  "average purchase of a year": [
    (api) => api.averagePurchaseChart("current-year"),
    ["group_day average_value", ["2026-12", 1416]],
  ],
  "the last three months leave out this one": [(api) => api.averagePurchaseChart("last-three-month"), ["group_day"]],
  "number of sales": [(api) => api.numOfSalesCountChart("previous-week"), ["count", [1]]],
  "number of purchases": [(api) => api.numberOfPurchaseChart("current-month"), ["group_day count", ["2026-12-07", 1]]],
  "hours are local": [(api) => api.hourlySalesChart(new Date()), ["group_hour total_value", ["23", 590]]],
  "a bare date is at hour 0": [(api) => api.hourlySalesChart("2026-12-08"), ["group_hour total_value", ["00", 236]]],
  "today is one day": [(api) => api.dashboardDailyChart("today"), ["group_day total_value", ["2026-12-12", 590]]],
  "profit and loss chart": [
    (api) => api.dashboardProfitAndLossChart("yesterday"),
    { getSales: [{ total_value: -236 }], getPurchase: [] },
  ],
};

/**
 * `Object(value)` turns null and undefined into an empty object, so a path through a missing part
 * gives undefined instead of throwing. The HSN case needs this: `b2c.totalTaxableValue` is
 * undefined where a code has no consumer share. A path may also end in a property of an array, as
 * `items.length` does.
 */
const field = (row: unknown, path: string) => path.split(".").reduce((value, name) => Object(value)[name], row);

let api: Api;
// Runs once for the whole file, before the first test, so the cases read the same books and none
// pays for building them again.
beforeAll(async () => {
  // The parentheses are needed, since a statement that starts with a brace would be read as a
  // block.
  ({ api } = await createTradingWeek());
});

// The shorthand names of the four tables become the titles of the groups. A new table has to be
// added to this object, or its cases are never run.
describe.each(Object.entries({ gstReturns, reports, partiesAndProducts, dashboards }))("%s", (_, cases) => {
  test.each(Object.entries(cases))("%s", async (_name, [ask, expected]) => {
    // If an answer has no `data`, this is undefined, and the test then fails in the second branch
    // below because nothing matches undefined.
    const data = field(await ask(api), "data");
    if (Array.isArray(expected) && Array.isArray(data)) {
      // The first entry names the fields and the rest are the expected rows. A case with a heading
      // alone, like the one on the last three months, therefore expects no rows.
      const [heading, ...rows] = expected;
      // The rows are cut down to the fields in the heading, so other fields may change freely, but
      // the number of rows and their order must be the same. The split is on single spaces, so a
      // doubled space in a heading would add a column with an empty name.
      expect(data.map((row) => heading.split(" ").map((path) => field(row, path)))).toEqual(rows);
    } else {
      // Both sides are wrapped in an object because `toMatchObject` does not take a bare number,
      // which "units sold" expects. Fields that the case leaves out are ignored, but arrays must
      // agree in length, so `withGSTIN: []` does demand an empty list.
      expect({ data }).toMatchObject({ data: expected });
    }
  });
});

// These handlers answer with the figure itself and not with an object that has `data`, so the
// tables above cannot hold them.
test("the figures that are answered bare", async () => {
  expect(await api.getLifeTimeSales(ids.pen)).toBe(9);
  // The 19 is the number of pens in "units sold". `toBe` compares exactly, so the quotient must
  // come back unrounded.
  expect(await api.unitPerday(ids.pen)).toBe(19 / 9);
  // An id that no product has gives 0, and not an error or NaN.
  expect(await api.unitPerday(404)).toBe(0);
  // Asha's last document is the credit note of the 11th, one day before the books' today, so notes
  // count as well as invoices. Mill's is the purchase of the 7th, and Dev's is S4 of today.
  const lastOrders = [ids.asha, ids.mill, ids.dev, 404].map((id) => api.getLastOrderDate(id));
  // `Promise.all` keeps the order of the ids, whichever answer arrives first.
  expect(await Promise.all(lastOrders)).toEqual(["1 day ago", "5 days ago", "Just now", "No Orders Yet"]);
});
