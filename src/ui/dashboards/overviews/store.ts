/*
 * Declares the reads behind the four overview pages. A slice pairs two names with a function that
 * calls one bridge method and unwraps the answer with dataOf; stockTotals alone joins two calls.
 * The argument type shows how a slice is driven: none for totals, a string for a period or a day,
 * a ranking object for products, and date bounds for product categories. Except for stockTotals,
 * they also supply a text for the log and one for the failure.
 */
import type { PeriodBounds } from "#shared/time/periods.ts";
import { type ApiArgs, api, dataOf } from "#ui/core/bridge.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

/**
 * OverviewSummaryTiles takes its prop type from this slice, so a change to the answer's shape also
 * binds purchaseOverviewBlocks.
 */
export const salesOverviewBlocks = querySlice(
  "salesOverviewBlocks",
  "salesOverviewBlocks/fetch",
  () => dataOf(api.salesOverviewBlocks()),
  {
    logAs: "Error while fetching Sales Overview Block",
    failure: "Error while fetching sales Overview Blocks. Please try again later.",
  },
);

export const purchaseOverviewBlocks = querySlice(
  "purchaseOverviewBlocks",
  "purchaseOverviewBlocks/fetch",
  () => dataOf(api.purchaseOverviewBlocks()),
  {
    logAs: "Error while fetching Purchase Overview block",
    failure: "Error while fetching purchase Overview Blocks. Please try again later.",
  },
);

/**
 * The argument is a period key such as "current-week". PeriodChartCard places the rows by
 * group_day, and the sales page reads average_value and count from them.
 */
export const avgSalesChart = querySlice(
  "avgSalesChart",
  "avgSalesChart/fetch",
  (period: string) => dataOf(api.averageSalesChart(period)),
  {
    logAs: "Error while fetching Avg Sales chart",
    failure: "Error while fetching Avg Sales chart. Please try again later.",
  },
);

/**
 * Driven like avgSalesChart, but the page draws taxTotal from its rows.
 */
export const salesTaxChart = querySlice(
  "salesTaxChart",
  "salesTaxChart/fetch",
  (period: string) => dataOf(api.salesTaxChart(period)),
  {
    logAs: "Error while fetching Tax Sales Chart",
    failure: "Error while fetching Tax Sales chart. Please try again later.",
  },
);

/**
 * Rows need group_day and a numeric count, which is what VoucherCountCard asks of a slice;
 * numberOfPurchaseChart has to meet the same shape.
 */
export const numOfSalesCountChart = querySlice(
  "numOfSalesCountChart",
  "numOfSalesCountChart/fetch",
  (period: string) => dataOf(api.numOfSalesCountChart(period)),
  {
    logAs: "Error while fetching NumOf Sales count chart",
    failure: "Error while fetching NumOf Sales Count Chart. Please try again later.",
  },
);

export const numberOfPurchaseChart = querySlice(
  "numberOfPurchaseChart",
  "numberOfPurchaseChart/fetch",
  (period: string) => dataOf(api.numberOfPurchaseChart(period)),
  {
    logAs: "Error while fetching No of Purchase chart",
    failure: "Error while fetching No Of Purchase Chart. Please try again later.",
  },
);

export const avgPurchaseChart = querySlice(
  "avgPurchaseChart",
  "avgPurchaseChart/fetch",
  (period: string) => dataOf(api.averagePurchaseChart(period)),
  {
    logAs: "Error while fetching Average Purchase chart",
    failure: "Error while fetching Avg. Purchase chart. Please try again later.",
  },
);

/**
 * The string here is a day, not a period key. HourlySalesCard matches the rows to its axis by
 * group_hour.
 */
export const hourlyChart = querySlice(
  "hourlyChart",
  "hourlySalesChart/fetch",
  (day: string) => dataOf(api.hourlySalesChart(day)),
  {
    logAs: "Error while fetching Hourly Sales Chart",
    failure: "Error while fetching Hourly Sales chart. Please try again later.",
  },
);

export const topTenPurchaseParty = querySlice(
  "topTenPurchaseParty",
  "topTenPurchaseParty/fetch",
  (period: string) => dataOf(api.topTenPurchasePartyChart(period)),
  {
    logAs: "Error while fetching Top ten Purchase party",
    failure: "Error while fetching Top Ten Purchase Party. Please try again later.",
  },
);

/**
 * Borrows the argument type of productSummaryChart, so TopProductsCard can drive either slice with
 * the same reportPeriod and productFilter.
 */
export const topTenPurchaseItem = querySlice(
  "topTenPurchaseItem",
  "topTenPurchaseItem/fetch",
  (ranking: ApiArgs<"productSummaryChart">) => dataOf(api.topTenPurchaseItemChart(ranking)),
  {
    logAs: "Error while fetching Top Ten Purchase items",
    failure: "Error while fetching Top Ten Purchase Item. Please try again later.",
  },
);

export const partySummaryChart = querySlice(
  "partySummaryChart",
  "partySummaryChart/fetch",
  (period: string) => dataOf(api.partySummaryChart(period)),
  {
    logAs: "Error while fetching Party summary",
    failure: "Error while fetching party summary chart. Please try again later.",
  },
);

/**
 * Takes the period key as it is, unlike productCategoryFilterChart, so its card passes the key
 * straight through.
 */
export const partyCategoryChart = querySlice(
  "partyCategoryChart",
  "partyCategoryFilterChart/fetch",
  (period: string) => dataOf(api.partyCategoryFilterChart(period)),
  {
    logAs: "Error while fetching Party Category filter",
    failure: "Error while fetching Party Category Filter Chart",
  },
);

export const productSummaryChart = querySlice(
  "productSummaryChart",
  "productSummaryChart/fetch",
  (ranking: ApiArgs<"productSummaryChart">) => dataOf(api.productSummaryChart(ranking)),
  {
    logAs: "Unable to fetch Product Summary",
    failure: "Unable to retrieve product summary. Please try again.",
  },
);

/**
 * Wants dates, so a period key must be turned into a first and last day before it gets here.
 */
export const productCategoryFilterChart = querySlice(
  "productCategoryFilterChart",
  "ProductCategoryFilterChart/fetch",
  (bounds: PeriodBounds) => dataOf(api.productCategoryFilterChart(bounds)),
  {
    logAs: "Unable to fetch Product Category filter",
    failure: "Unable to load product categories right now. Please try again later.",
  },
);

/**
 * Neither call needs the other's answer, so they run side by side. If one rejects, Promise.all
 * rejects too and no partial totals are returned.
 */
export const stockTotals = querySlice("stockTotals", "products/fetchTotalQuantity", async () => {
  const [{ totalQuantity }, metrics] = await Promise.all([
    dataOf(api.getTotalQuantity()),
    dataOf(api.getMetrics({ scope: "product" })),
  ]);
  // The check narrows metrics to the product variant, which the two stock fields below are read
  // from; an answer for another scope becomes an error.
  if (metrics.scope !== "product") throw new Error("Unable to retrieve metrics");
  // The third figure comes from a count and the first two from quantities, so the three need not
  // add up.
  return { all: totalQuantity, inStock: metrics.inStockQuantity, outOfStock: metrics.outOfStockCount };
});
