/*
 * Supplies the slot reports with their choice of periods and with a hook that turns the chosen
 * period into a server request.
 */
import { ALL_DAYS, reportPeriodRange } from "#shared/time/periods.ts";
import type { SlotReportRequest } from "#ui/bookings/index.ts";
import { type Query, type QuerySlice, skip, useQuery } from "#ui/core/store/querySlice.ts";
import type { Choice, ReportPeriods } from "../frame/report.ts";

const periodLabels = {
  last30Days: "Last 30 Days",
  last7Days: "Last 7 Days",
  today: "Today",
  yesterday: "Yesterday",
  thisMonth: "This Month",
  lastMonth: "Last Month",
  custom: "Custom",
};

/** The server and the exported file know the periods by the keys above. */
const usualKeys: Record<string, string> = {
  last30Days: "last-30-days",
  last7Days: "last-7-days",
  thisMonth: "current-month",
  lastMonth: "previous-month",
};

export const slotPeriods: ReportPeriods = {
  labels: periodLabels,
  // "thisMonth" is looked up as "current-month"; "today" has no entry in the table and is passed
  // on unchanged.
  boundsOf: (key) => reportPeriodRange({ reportPeriod: usualKeys[key] ?? key }),
  initial: "thisMonth",
};

/** All time is as far as the server's days reach. */
export function useSlotReport<Data>(
  slice: QuerySlice<Data, SlotReportRequest>,
  { period, bounds, prompt }: Choice,
): Query<Data> {
  // The request needs both dates, so a missing bound is replaced by the first or last day there
  // is.
  const request = { from_date: bounds.startDate ?? ALL_DAYS.firstDay, to_date: bounds.endDate ?? ALL_DAYS.lastDay };
  // Sends the period's own key, not its translated form.
  return useQuery(slice, prompt ? skip : { ...request, date_selector: period });
}
