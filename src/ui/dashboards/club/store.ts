/*
 * Declares the two subscription reads of the club dashboard: clubSummary answers for a pair of
 * date bounds, clubToday for one day. Both hand querySlice the same watches list, so a change
 * there reaches both.
 */
import type { PeriodBounds } from "#shared/time/periods.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

const watches = ["subscription", "voucher", "payment"] as const;

export const clubSummary = querySlice(
  "subscriptionDashboard",
  "subscriptionDashboard/fetch",
  (bounds: PeriodBounds) => dataOf(api.dashboardSubscriptionSummaryChart(bounds)),
  { watches },
);

/** The day only tells one day's answer from the next. */
export const clubToday = querySlice(
  "subscriptionDashboardToday",
  "dashboard/todaySub",
  (_day: string) => dataOf(api.getTodayDasboardSubscriptionDetails(undefined)),
  { watches },
);
