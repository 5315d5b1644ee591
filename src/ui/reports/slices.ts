/** One slice for each read of the reports. Whatever this file exports is mounted in the store. */
import type { Envelope } from "#shared/bridge/envelope.ts";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { sumMoney } from "#shared/values/money.ts";
import { selectActiveTaxList, selectRetailPrice } from "#ui/catalogue/index.ts";
import { type ApiArgs, type ApiData, api, dataOf } from "#ui/core/bridge.ts";
import { type QuerySlice, querySlice } from "#ui/core/store/querySlice.ts";
import { withMoneyOnce } from "./transactions/figures.ts";

/** An operation that takes nothing is still sent the period, and ignores it. */
type ArgsOf<Name extends Operation> = unknown extends ApiArgs<Name> ? PeriodBounds : ApiArgs<Name>;

/**
 * Limits reportSlice to operations whose name begins with "get", so one that saves or creates
 * cannot be passed by mistake.
 */
type Operation = Extract<keyof typeof api, `get${string}`>;

/**
 * Builds the slice for a report that is stored just as the server sends it. The literal operation
 * name fixes the types of both arguments and data, so callers state neither. Reports that need
 * other arguments or work on the answer call querySlice directly.
 */
function reportSlice<Name extends Operation>(
  storeKey: string,
  type: string,
  operation: Name,
  texts: { logAs: string; failure: string },
): QuerySlice<ApiData<Name>, ArgsOf<Name>> {
  // TypeScript cannot call an operation picked by a generic name, hence the cast. It checks
  // nothing at run time: the operation must answer with an envelope, because dataOf opens it.
  type Read = (args: ArgsOf<Name>) => Promise<Envelope<ApiData<Name>>>;
  return querySlice(storeKey, type, (args: ArgsOf<Name>) => dataOf((api[operation] as Read)(args)), texts);
}

/**
 * The store key equals the exported name, here and in the slices below. The action type is a
 * separate string and must be unique, since reducers tell actions apart by it.
 */
export const billWiseReport = reportSlice("billWiseReport", "billWiseReport/fetch", "getBillWiseReport", {
  logAs: "Unable to fetch bill Wise report",
  failure: "Error while fetching billWise report. Please try again later.",
});

/**
 * Not a reportSlice, because the answer passes through withMoneyOnce before it is stored, and that
 * step also needs the report type from the arguments.
 */
export const dayBookReport = querySlice(
  "dayBookReport",
  "dayBookReport/fetch",
  async (args: ApiArgs<"getDayBookReport">) => withMoneyOnce(await dataOf(api.getDayBookReport(args)), args.reportType),
  {
    logAs: "Error while fetching daybook report",
    failure: "Error while fetching day book report. Please try again later.",
  },
);

export const profitAndLoss = reportSlice("profitAndLoss", "profitAndLoss/fetch", "getProfitAndLossReport", {
  logAs: "Error while fetching Profit and Loss",
  failure: "Error while fetching Profit and loss report. Please try again later.",
});

export const saleSummary = reportSlice("saleSummary", "salesSummary/fetch", "getSalesSummary", {
  logAs: "Error while fetching Sales Summary",
  failure: "Error while fetching Sales summary report. Please try again later.",
});

export const purchaseSummaryReport = reportSlice(
  "purchaseSummaryReport",
  "purchaseSummaryReport/fetch",
  "getPurchaseSummaryReport",
  {
    logAs: "Error while fetching Purchase summary",
    failure: "Error while fetching Purchase summary report. Please try again later.",
  },
);

export const itemReportByParty = reportSlice("itemReportByParty", "ItemReportByParty/fetch", "getItemReportByParty", {
  logAs: "Error while fetching Item report by Party",
  failure: "Error while fetching Item report by Party. Please try again later.",
});

/**
 * The action type does not follow the store key here. It is close to the "salesSummary/fetch" of
 * saleSummary but distinct from it, and has to stay so.
 */
export const itemSaleAndPurchaseReport = reportSlice(
  "itemSaleAndPurchaseReport",
  "saleSummaryReport/fetch",
  "getItemsalesPurchaseSummaryReport",
  {
    logAs: "Error while fetching sale summary report",
    failure: "Error while fetching Item sale and purchase summary. Please try again later.",
  },
);

/**
 * The operation wants the active tax list rather than a period, so the list is read from the state
 * when the fetch runs. The period argument is accepted and left unused, which lets screens call
 * this slice like the others.
 */
export const stockSummary = querySlice(
  "stockSummary",
  "stockSummary/fetch",
  (_: PeriodBounds, { getState }) => dataOf(api.getStockSummary({ taxes: selectActiveTaxList(getState()) })),
  {
    logAs: "Error while fetching Stock Summary",
    failure: "Error while fetching Stock summary report. Please try again later.",
  },
);

export const receivableAgeing = reportSlice("receivableAgeing", "receivableAgeing/fetch", "getReceivableAgeingReport", {
  logAs: "Error while fetching receivable ageing",
  failure: "Error while fetching Receivable Ageing Report. Please try again later.",
});

export const partyReportByItem = reportSlice("partyReportByItem", "partyReportByItem/fetch", "getPartyReportByItem", {
  logAs: "Error while fetching party report by item",
  failure: "Error while fetching Party report by Item. Please try again later",
});

export const partyWiseOutstanding = reportSlice("partyWiseOutstanding", "partyWiseOutstanding/fetch", "getPartyWise", {
  logAs: "Error while fetching Party wise outstanding",
  failure: "Error while fetching Party wise outstanding report. Please try again later.",
});

export const saleCategoryWise = reportSlice(
  "saleCategoryWise",
  "saleSummaryCategoryWise/fetch",
  "getSaleSummaryCategoryWise",
  {
    logAs: "Error while fetching SaleSummary Category wise",
    failure: "Error while fetching sales summary category wise",
  },
);

export const gstPurchaseReport = reportSlice("gstPurchaseReport", "gstPurchaseReport/fetch", "getGSTPurchaseReport", {
  logAs: "Error while fetching purchase report",
  failure: "Error while fetching gst purchase report",
});

export const gstSalesReport = reportSlice("gstSalesReport", "gstSalesReport/fetch", "getGSTSalesReport", {
  logAs: "Error while fetching sales report",
  failure: "Error while fetching gst sales report",
});

export const hsnWiseSaleSummary = reportSlice(
  "hsnWiseSaleSummary",
  "hsnWiseSaleSummary/fetch",
  "getHSNWiseSaleSummary",
  {
    logAs: "Error while fetching HSN wise sale summary",
    failure: "Error while fetching hsn wise sales report",
  },
);

export const gstr2PurchaseReport = reportSlice(
  "gstr2PurchaseReport",
  "gstr2PurchaseReport/fetch",
  "getGSTR2PurchaseReport",
  {
    logAs: "Error while fetching GSTR2 sales report",
    failure: "Error while fetching gstr-2 purchase report",
  },
);

export const rateListReport = querySlice(
  "rateListReport",
  "rateListReport/fetch",
  async (_: PeriodBounds, { getState }) => {
    // Taken before the request is awaited, so one pricing function from the start of the fetch
    // serves all products.
    const retailPriceOf = selectRetailPrice(getState());
    // This operation answers with the list itself, so there is no dataOf. The mrp stands after the
    // spread and thus replaces one that the product may already carry.
    return (await api.getRateListReport()).map((product) => ({ ...product, mrp: retailPriceOf(product) }));
  },
  {
    logAs: "Error while fetching Rate List Report",
    failure: "Error while fetching Rate list report. Please try again later.",
  },
);

/**
 * Needs a chosen party: the type also admits "", which Number would turn into id 0.
 */
export const partyLedgerReport = querySlice(
  "partyLedgerReport",
  "partyLedgerReport/fetch",
  async (args: PeriodBounds & { partyData: number | "" }) => {
    // The two reads do not depend on each other and run at once. If either rejects, the whole
    // fetch fails, so no statement is stored with a part missing. The server's opening balance is
    // renamed because it is just one portion of the one computed next.
    const [party, { openingBalance: broughtForward, ledger }] = await Promise.all([
      dataOf(api.getPartyById(Number(args.partyData))),
      dataOf(api.getPartyLedgerReport(args)),
    ]);
    // The party's own opening balance plus what earlier entries brought forward: 200 and 300 give
    // 500.
    const openingBalance = sumMoney([party.opening_balance, broughtForward]);
    // Debits raise the balance and credits lower it. From 500, a debit of 150 and a credit of 700
    // lead to -50, meaning that the party is owed 50. With no entries the closing balance equals
    // the opening one.
    const closingBalance = sumMoney([openingBalance, ...ledger.flatMap(({ debit, credit }) => [debit, -credit])]);
    // The name travels with the figures because the exported file prints it.
    return { partyName: party.name, openingBalance, ledger, closingBalance };
  },
  {
    logAs: "Error while fetching Party Ledger",
    failure: "Unable to retrieve the party ledger report. Please try again later.",
  },
);

/**
 * Shared by the eight slices below, so a failure in one section of the return reads the same as in
 * another.
 */
const gstr1Texts = {
  logAs: "Error while fetching GSTR1 sales report",
  failure: "Error while fetching gstr-1 sales report",
};

export const gstr1SalesReport = reportSlice(
  "gstr1SalesReport",
  "gstr1SalesReport/fetch",
  "getGSTR1SalesReport",
  gstr1Texts,
);
export const b2bSalesReport = reportSlice("b2bSalesReport", "b2bSalesReport/fetch", "getB2BSalesReport", gstr1Texts);
export const b2CLSalesReport = reportSlice(
  "b2CLSalesReport",
  "b2CLSalesReport/fetch",
  "getB2CLSalesReport",
  gstr1Texts,
);
export const b2CSSalesReport = reportSlice(
  "b2CSSalesReport",
  "b2CSSalesReport/fetch",
  "getB2CSSalesReport",
  gstr1Texts,
);
/**
 * The capitals are part of the store key, so a lookup in the state must use this exact spelling.
 */
export const CDNRSalesReport = reportSlice(
  "CDNRSalesReport",
  "CDNRSalesReport/fetch",
  "getCDNRSalesReport",
  gstr1Texts,
);
export const CDNURSalesReport = reportSlice(
  "CDNURSalesReport",
  "CDNURSalesReport/fetch",
  "getCDNURSalesReport",
  gstr1Texts,
);
export const ExempSalesReport = reportSlice(
  "ExempSalesReport",
  "ExempSalesReport/fetch",
  "getExempSalesReport",
  gstr1Texts,
);
/**
 * Separate from hsnWiseSaleSummary: it calls another operation and keeps its data under its own
 * key.
 */
export const HSNSalesReport = reportSlice("HSNSalesReport", "HSNSalesReport/fetch", "getHSNSalesReport", gstr1Texts);
