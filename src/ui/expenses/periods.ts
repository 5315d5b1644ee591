import dayjs from "dayjs";
import { addDays, localDay, today } from "#shared/dates.ts";
import { boundedDays, type DayRange, getPreviousRange, type PeriodBounds, periodDays } from "#shared/periods.ts";

interface ExpensePeriod {
  label: string;
  /** Heads the card of its total, where that differs. */
  title?: string;
  days(custom: PeriodBounds): DayRange | null;
  comparison?: { label: string; previousLabel: string };
}

const named = (period: string) => () => periodDays(period, "monday");
const lastDays = (count: number) => () => ({ firstDay: addDays(today(), 1 - count), lastDay: today() });

const periods = {
  all: { label: "All Time", days: () => null },
  today: { label: "Today", days: named("today"), comparison: { label: "vs Yesterday", previousLabel: "yesterday" } },
  yesterday: {
    label: "Yesterday",
    days: named("yesterday"),
    comparison: { label: "vs Previous day", previousLabel: "previous day" },
  },
  last7: {
    label: "Last 7 Days",
    days: lastDays(7),
    comparison: { label: "vs Previous 7 days", previousLabel: "previous 7 days" },
  },
  last30: {
    label: "Last 30 Days",
    days: lastDays(30),
    comparison: { label: "vs Previous 30 days", previousLabel: "previous 30 days" },
  },
  month: {
    label: "This Month",
    days: named("current-month"),
    comparison: { label: "vs Last month", previousLabel: "Last month" },
  },
  lastMonth: {
    label: "Last Month",
    days: named("previous-month"),
    comparison: { label: "vs Previous month", previousLabel: "previous month" },
  },
  custom: {
    label: "Custom",
    title: "Custom Period",
    days: boundedDays,
    comparison: { label: "vs Previous period", previousLabel: "previous period" },
  },
} satisfies Record<string, ExpensePeriod>;

export type ExpensePeriodKey = keyof typeof periods;

/** In the order of the select. */
export const expensePeriods: Record<ExpensePeriodKey, ExpensePeriod> = periods;

/** A whole month is compared with the whole month before it, any other period with as many days before it. */
export function expenseComparisonRange(period: ExpensePeriodKey, days: DayRange): DayRange {
  const before = getPreviousRange(days);
  if (period !== "month" && period !== "lastMonth") return before;
  return { ...before, firstDay: localDay(dayjs(before.lastDay).startOf("month").toDate()) };
}
