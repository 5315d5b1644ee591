/*
 * Checks the reports' totals and CSV lines against one week of trading with known vouchers. Each
 * test reads a slice through the store, then hands the data to a report's own definition, so the
 * figures and files are worked out as on the screen but without drawing it. Many expected numbers
 * recur between tests, since the same vouchers feed the lists, the profit statement and the GST
 * sections.
 */
import { beforeAll, expect, test } from "vitest";
import type { Expense } from "#shared/records/index.ts";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { sumMoney } from "#shared/values/money.ts";
import { dataOf } from "#testing/backend.ts";
import { openTradingWeek } from "#testing/reports.ts";
import { ids, week } from "#testing/tradingWeek.ts";
import type { StockLogEntry } from "#ui/catalogue/index.ts";
import type { QuerySlice } from "#ui/core/store/querySlice.ts";
import { chooseLanguage } from "#ui/i18n/index.ts";
import { csvOf } from "./frame/csv.ts";
import type { Sheet } from "./frame/report.ts";
import { sections } from "./gst/gstr1/sections.ts";
import gstSales from "./gst/gstSales.ts";
import hsnWiseSale from "./gst/hsnWiseSale.ts";
import rateList from "./items/rateList.ts";
import stockDetail from "./items/stockDetail.ts";
import categoryWise from "./parties/categoryWise.tsx";
import partyLedger from "./parties/partyLedger.tsx";
import * as slices from "./slices.ts";
import billWise from "./transactions/billWise.tsx";
import dayBook from "./transactions/dayBook.tsx";
import { daybookRows, netAmount, profitStatement } from "./transactions/figures.ts";
import salesSummary from "./transactions/salesSummary.ts";

/**
 * Opened once and shared by the tests; one that wrote to it would change the figures of those
 * after it.
 */
let shop: Awaited<ReturnType<typeof openTradingWeek>>;
beforeAll(async () => {
  shop = await openTradingWeek();
});

/**
 * The filters are spread after the week, so a startDate among them replaces the week's. NoInfer
 * lets the slice alone settle the type of the filters, and a misspelt one fails to compile.
 */
const read = <Data, Filters>(slice: QuerySlice<Data, PeriodBounds & Filters>, filters = {} as NoInfer<Filters>) =>
  shop.store.dispatch(slice.fetch({ ...week, ...filters })).unwrap();

/**
 * Gives a sheet's totals and its file as lines, both from the same data. The file is undefined
 * when there are no rows.
 */
function shown<Data, Row, Filters>(sheet: Sheet<Data, Row, Filters>, data: Data, filters = {} as Filters) {
  return {
    figures: sheet.figures?.map((figure) => figure.value(data, filters)),
    file: csvOf(sheet, { period: "custom", bounds: week, filters }, data)?.split("\n"),
  };
}

/**
 * Two cells of the filter line, joined by the comma that parts them in the file.
 */
const range = "Period: custom,Date Range: 2026-12-06 to 2026-12-12";

test("a file has its filter line, its headings and the local day of each row; no rows make no file", async () => {
  // The total is 1616 + 236 + 336000 + 590. Eight columns less the three filled cells leave five
  // blanks, each one space longer than the last.
  expect(shown(salesSummary.report, await read(slices.saleSummary))).toEqual({
    figures: [338_442],
    file: [
      `FILTERS:,${range}, ,  ,   ,    ,     `,
      "DATE,Inv NO.,PARTY NAME,DATE DUE,AMOUNT,BALANCE,INVOICE TYPE,INVOICE STATUS",
      "2026-12-06,S1,Asha,2026-12-11,1616,1000,credit,Partially Paid",
      "2026-12-08,S2,Bala,-,236,0.00,cash,Paid",
      "2026-12-09,S3,Bala,2026-11-22,336000,336000,credit,Unpaid",
      "2026-12-12,S4,Dev,2026-12-20,590,590,credit,Unpaid",
    ],
  });
  expect(shown(salesSummary.report, []).file).toBeUndefined();
  const pen = (await read(slices.rateListReport)).slice(0, 1);
  // A name that starts with "=" would be run as a formula by a spreadsheet, hence the apostrophe
  // in the expected line; its comma brings the quotes. The null code and zero prices come out as
  // empty cells.
  const gold = pen.map((row) => ({ ...row, name: "=Gold, fine", code: null, sale_price: 0, mrp: 0 }));
  expect(shown(rateList.report, [...pen, ...gold]).file).toEqual([
    "Name,Item Code,MRP,Selling Price",
    "Pen,P,118,100",
    `"'=Gold, fine",,,`,
  ]);
});

test("the day book counts each rupee once", async () => {
  // 19:00 UTC on the 6th is half past midnight on the 7th in India, the day that the file must
  // show.
  const tea = { id: 7, amount: "50.25", purpose: "Tea", spent_at: "2026-12-06T19:00:00Z" } as Expense;
  const rows = daybookRows(await read(slices.dayBookReport, { reportType: "" }), [tea]);
  const { figures, file } = shown(dayBook.report, rows, { reportType: "", includeExpenses: true });
  // In: 616, 236 and 100. Out: 416, 118 and the tea.
  expect(figures).toEqual([367.75]);
  expect(file?.[0]).toBe(`FILTERS:,Type: All,${range},Total Balance: 367.75, ,  ,   `);
  expect(file?.at(-1)).toBe("07-12-2026 ,Tea,Expense,EXP-7,50.25,0,50.25,0.00");
  const cells = file?.slice(2).map((line) => line.split(",")) ?? [];
  expect([5, 6].map((column) => sumMoney(cells.map((cell) => cell[column])))).toEqual([952, 584.25]);

  for (const [reportType, net] of [
    ["sales_invoice", 852],
    ["payment_out", -534],
  ] as const) {
    // Narrowed to one type, the net covers that type alone: 616 + 236 = 852 in, and 416 + 118 =
    // 534 out.
    expect(netAmount(await read(slices.dayBookReport, { reportType }))).toBe(net);
  }
});

test("profit and loss is the sales less the purchases, both without tax, less the expenses", async () => {
  const rows = await read(slices.profitAndLoss);
  const { lines, moneyIn, moneyOut } = profitStatement(rows, 50.25);
  // The last amount follows from the others: 338442 - 354 - 1416 + 0 - 36288 + 216 - 50.25 =
  // 300549.75.
  expect(lines.map(({ amount }) => amount)).toEqual([338_442, 354, 1416, 0, 36_288, 216, 50.25, 300_549.75]);
  // Money out is 354 + 1416 + 36288 + 50.25. The 216 raises the profit but is not part of money
  // in.
  expect([moneyIn, moneyOut]).toEqual([338_442, 38_108.25]);
  // Without the second argument there is no expense line, so the profit comes right after the 216
  // and is 50.25 higher.
  expect(
    profitStatement(rows)
      .lines.slice(-2)
      .map(({ amount }) => amount),
  ).toEqual([216, 300_600]);
});

test("a ledger opens with the party's own balance and what came before, and closes at its directory balance", async () => {
  const filters = { partyData: ids.asha };
  const { figures, file } = shown(partyLedger.report, await read(slices.partyLedgerReport, filters), filters);
  // The closing figure is compared with the balance from the party directory, a separate path to
  // the same 500 + 1616 - 616 - 236 = 1264.
  expect(figures).toEqual([500, dataOf(await shop.api.getPartyBalance(ids.asha))]);
  expect(file?.[0]).toBe(`FILTERS:,${range},Party: Asha, `);
  expect(file?.slice(2)).toEqual([
    "-,-,Opening Balance,0,500",
    "06-12-2026 ,S1,Sales Invoice,0,1616",
    "06-12-2026 ,S1/pay,Payment In,616,0",
    "11-12-2026 ,C1,Credit Note,236,0",
    "-,-,Closing Balance,0,1264",
  ]);
  // Starting a day later moves the sale and its payment into the opening balance, 500 + 1616 - 616
  // = 1500, and leaves the closing one alone.
  const later = { ...filters, startDate: "2026-12-07" };
  expect(await read(slices.partyLedgerReport, later)).toMatchObject({ openingBalance: 1500, closingBalance: 1264 });
});

test("returns and losses keep their sign, and a unit's price is what was billed", async () => {
  expect(shown(hsnWiseSale.report, await read(slices.hsnWiseSaleSummary)).file).toContain(
    "9608,Pen,-1,-118.00,-100.00,0,-9,-9,0,-18.00,Sales Return",
  );
  expect(shown(categoryWise.report, await read(slices.saleCategoryWise)).file).toContain(
    "2026-12-10,R1,Bala,-,-,-118.00,0.00,-,Paid,-",
  );
  // A made-up bill sold at a loss: the missing date and party become "-", and the endless -33.333
  // is cut to two decimals with its sign kept.
  const bill = { date: null, invNo: "L1", partyName: null, InvoiceVal: 9, sale_total: 2, cost_total: 3 };
  expect(shown(billWise.report, [{ ...bill, profit: -1, profitPercentage: -100 / 3 }]).file?.[2]).toBe(
    "-,L1,-,9,2,3,-1,-33.33",
  );

  const price = gstSales.report.columns.find(({ header }) => header === "PRICE/UNIT");
  expect((await read(slices.gstSalesReport)).slice(0, 3).map((line) => price?.csvValue(line))).toEqual([
    "100.00",
    "50.00",
    "200.00",
  ]);
});

test("a movement of another program's kind is spelt out, and keeps its code in the file", () => {
  // The table draws from value and the file from csvValue, so the two can differ for one row.
  const type = stockDetail.report.columns.find(({ header }) => header === "TRANSACTION TYPE");
  const moved = { type: "stock_transfer" } as StockLogEntry;
  expect([type?.value?.(moved), type?.csvValue(moved)]).toEqual(["Stock Transfer", "stock_transfer"]);
});

test("the sections count a voucher once, and their taxable values add up to the HSN summary's", async () => {
  // The second-last amounts are values before tax. Here 2206 is S1's 1616 plus S4's 590.
  expect(shown(sections.B2B.sheet, await read(slices.b2bSalesReport)).figures).toEqual([2, 2, 2206, 1700, 0]);
  expect(shown(sections.B2CL.sheet, await read(slices.b2CLSalesReport)).figures).toEqual([1, 336_000, 300_000, 0]);
  expect(shown(sections.B2CS.sheet, await read(slices.b2CSSalesReport)).figures).toEqual([118, 100, 0]);
  expect(shown(sections.CDNR.sheet, await read(slices.CDNRSalesReport)).figures).toEqual([1, 1, 236, 200, 0]);
  expect(shown(sections.EXEMP.sheet, await read(slices.ExempSalesReport)).figures).toEqual([0, 200, 0]);
  // The credit notes' 200 is taken off and the exempt 200 added, which gives 301800. With the
  // taxes, 301800 + 36090 + 99 + 99 = 338088, the week's sales of 338442 less the returns of 354.
  const taxable = 1700 + 300_000 + 100 - 200 + 200;
  expect(shown(sections.HSN.sheet, await read(slices.HSNSalesReport)).figures).toEqual([
    4,
    338_088,
    taxable,
    36_090,
    99,
    99,
    0,
  ]);
  const [row] = await read(slices.HSNSalesReport);
  // The label for a missing HSN must stay English in the file whatever language the screen uses.
  // The language is shared state, so it is set back afterwards.
  await chooseLanguage("hi");
  expect(shown(sections.HSN.sheet, row ? [{ ...row, hsn: null }] : []).file?.at(-1)).toMatch(/^-,Lines without an HSN/);
  await chooseLanguage("en");
});
