import { addDays, today } from "#shared/dates.ts";
import { ALL_DAYS, type PeriodBounds, reportPeriodRange } from "#shared/periods.ts";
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

const daysBack: Record<string, number> = { last30Days: 29, last7Days: 6 };
const usualKeys: Record<string, string> = { thisMonth: "current-month", lastMonth: "previous-month" };

function getSlotReportDateRange(key: string): PeriodBounds {
  const back = daysBack[key];
  if (back) return { startDate: `${addDays(today(), -back)} 00:00:00`, endDate: `${today()} 23:59:59` };
  return reportPeriodRange({ reportPeriod: usualKeys[key] ?? key });
}

export const slotPeriods: ReportPeriods = {
  labels: periodLabels,
  boundsOf: getSlotReportDateRange,
  initial: "thisMonth",
};

/** All time is as far as the server's days reach. */
export function useSlotReport<Data>(
  slice: QuerySlice<Data, SlotReportRequest>,
  { period, bounds, prompt }: Choice,
): Query<Data> {
  const request = { from_date: bounds.startDate ?? ALL_DAYS.firstDay, to_date: bounds.endDate ?? ALL_DAYS.lastDay };
  return useQuery(slice, prompt ? skip : { ...request, date_selector: period });
}
