/*
 * Declares the reads of the sales dashboard as query slices, which components pass to `useQuery`
 * together with the argument of the fetch. The fetches call the bridge and unwrap its reply with
 * `dataOf`; most take period bounds. Today's counts need no call of their own kind: they combine
 * two of the period blocks, asked for a single day.
 */
import type { PeriodBounds } from "#shared/time/periods.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

/**
 * The reply is a list of which the first entry is used. An empty list gives undefined, so readers
 * need `?.`, as the tiles do.
 */
export const orderAndRevenue = querySlice(
  "orderAndRevenue",
  "OrderAndRevenue/fetch",
  async (bounds: PeriodBounds) => (await dataOf(api.orderAndRevenue(bounds)))[0],
  {
    logAs: "Error while fetching Order and Revenue",
    failure: "Error while fetching Order And Revenue. Please try again later.",
  },
);

/**
 * `todayCounts` calls the same endpoint, so a change to the shape of its answer affects both.
 */
export const profitBlock = querySlice(
  "profitBlock",
  "profitBlock/fetch",
  (bounds: PeriodBounds) => dataOf(api.profitBlock(bounds)),
  {
    logAs: "Error while fetching profit block",
    failure: "Error while fetching Profit and Cost Block. Please try again later.",
  },
);

export const newCustomer = querySlice(
  "newCustomer",
  "newCustomer/fetch",
  (bounds: PeriodBounds) => dataOf(api.newCustomerBlock(bounds)),
  {
    logAs: "Error while fetching new customer",
    failure: "Error while fetching New Customer. Please try again later.",
  },
);

export const saleSummaryChart = querySlice(
  "saleSummaryChart",
  "salesSummaryChart/fetchSalesSummaryChart",
  (bounds: PeriodBounds) => dataOf(api.dashboardSaleSummaryChart(bounds)),
  {
    logAs: "Error while fetching Sales summary",
    failure: "Unable to retrieve Sales Summary chart. Please try again later.",
  },
);

export const topSellingProducts = querySlice(
  "topSellingProducts",
  "topSellingProducts/fetch",
  (bounds: PeriodBounds) => dataOf(api.topSellingProducts(bounds)),
  {
    logAs: "Error while fetching Top Selling Product",
    failure: "Error while fetching Top Selling Products. Please try again later.",
  },
);

export const overviewCount = querySlice(
  "overviewCount",
  "overview/fetchCounts",
  () => dataOf(api.fetchOverviewCounts()),
  {
    logAs: "Error while fetching Overview Count",
    failure: "Unable to retrieve Overview Counts. Please try again later.",
  },
);

/**
 * Passes no texts for logging or failure, unlike the slices above.
 */
export const latestTransaction = querySlice("latestTransaction", "latestTransaction/fetch", () =>
  dataOf(api.dashboardLatestTransaction()),
);

/** Today's counts, whatever period the rest of the dashboard shows. */
export const todayCounts = querySlice("todayCounts", "todayCounts/fetch", async (day: string) => {
  // The day is both start and end, which narrows the period blocks to one day.
  const bounds = { startDate: day, endDate: day };
  // Both calls start at once, and if either fails the whole read fails, so no half-filled counts
  // appear. With 7 `bills` and 3 `unpaidBills`, `sales` is 10. `partialBills` is passed through
  // without being added.
  const [{ bills, unpaidBills, partialBills }, { currentCount }] = await Promise.all([
    dataOf(api.profitBlock(bounds)),
    dataOf(api.newCustomerBlock(bounds)),
  ]);
  // The block's `bills` are those on which something was paid.
  return { sales: bills + unpaidBills, customers: currentCount, unpaidBills, partialBills };
});
