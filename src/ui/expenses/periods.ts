/*
 * Defines the periods the expense page offers and the earlier range each is measured against. The
 * label keys are the source of the period type, so a new period starts there. A chosen key is
 * turned into bounds, and the resulting days go to expenseComparisonRange together with that key.
 * All Time has no comparison label.
 */
import { formatDate, today } from "#shared/time/dates.ts";
import { type DayRange, getPreviousRange, reportPeriodRange } from "#shared/time/periods.ts";
import type { PeriodSet } from "#ui/core/kit/period/usePeriod.ts";

const periodLabels = {
  "all-time": "All Time",
  today: "Today",
  yesterday: "Yesterday",
  "last-7-days": "Last 7 Days",
  "last-30-days": "Last 30 Days",
  "current-month": "This Month",
  "previous-month": "Last Month",
  custom: "Custom",
};

export type ExpensePeriodKey = keyof typeof periodLabels;

/**
 * Only year and month are taken from the day; the "01" is literal, so 2026-01-31 becomes
 * 2026-01-01.
 */
const firstOfMonth = (day: string) => formatDate(day, "YYYY-MM-01");

export const expensePeriods: PeriodSet<ExpensePeriodKey> = {
  labels: periodLabels,
  boundsOf: (reportPeriod) => reportPeriodRange({ reportPeriod }),
  // Fills in only the ends that are missing, so a date already chosen survives: the start falls
  // back to the first of this month and the end to today.
  nextCustom: ({ startDate, endDate }) => ({
    startDate: startDate ?? firstOfMonth(today()),
    endDate: endDate ?? today(),
  }),
};

/** How the cards name the period that each is compared with. */
export const comparisons: Partial<Record<ExpensePeriodKey, { label: string; previousLabel: string }>> = {
  today: { label: "vs Yesterday", previousLabel: "yesterday" },
  yesterday: { label: "vs Previous day", previousLabel: "previous day" },
  "last-7-days": { label: "vs Previous 7 days", previousLabel: "previous 7 days" },
  "last-30-days": { label: "vs Previous 30 days", previousLabel: "previous 30 days" },
  "current-month": { label: "vs Last month", previousLabel: "Last month" },
  "previous-month": { label: "vs Previous month", previousLabel: "previous month" },
  custom: { label: "vs Previous period", previousLabel: "previous period" },
};

/** Last Month is compared with the whole month before it, any other period with as many days before it. */
export function expenseComparisonRange(period: ExpensePeriodKey, days: DayRange): DayRange {
  // For February 2026 this gives 28 days, 01-04 to 01-31. Last Month keeps that last day and moves
  // the first to 01-01, because months differ in length.
  const before = getPreviousRange(days);
  return period === "previous-month" ? { ...before, firstDay: firstOfMonth(before.lastDay) } : before;
}
