import { isDay } from "#shared/time/dates.ts";
import { boundedDays, type DayRange, type PeriodBounds, periodDays } from "#shared/time/periods.ts";

/** The days between the bounds that a screen sent; without both there is no limit. */
export function daysOf(bounds: PeriodBounds | null | undefined): DayRange | null {
  const days = boundedDays(bounds);
  if (days && !(isDay(days.firstDay) && isDay(days.lastDay))) {
    throw new Error(`Invalid dates: ${bounds?.startDate}, ${bounds?.endDate}`);
  }
  return days;
}

export const singleDay = (day: string): DayRange => ({ firstDay: day, lastDay: day });

/** The change in per cent; any change from 0 reads as 100. */
export function calculateRatio(current: number, previous: number): number {
  if (previous === 0) return current === 0 ? 0 : 100;
  return ((current - previous) / previous) * 100;
}

/** Resolves the named periods that one kind of chart takes. Every chart also takes "no limit". */
function periodTable(keys: string[], refusal: string) {
  return (period: string): DayRange | null => {
    if (![...keys, "all-time", "custom"].includes(period)) throw new Error(refusal);
    return periodDays(period, "sunday");
  };
}

export const weeksAndMonths = ["current-week", "previous-week", "current-month", "previous-month"];
const years = ["current-year", "previous-year"];

export const todayPeriod = periodTable(["today"], "Time Interval , should be - today");

export const shortPeriod = periodTable(
  weeksAndMonths,
  "Time Interval , should be - current-week, previous-week, current-month, previous-month,",
);

export const longPeriod = periodTable(
  [...weeksAndMonths, "last-three-month", "last-six-month", ...years],
  "Time Interval , should be - current-week, previous-week, current-month, previous-month,last-three-month,last-six-month",
);

export const anyPeriod = periodTable(
  ["today", "yesterday", ...weeksAndMonths, ...years],
  "Time Interval , should be - today, yesterday, current-week, previous-week, current-month, previous-month, current-year, previous-year ",
);
