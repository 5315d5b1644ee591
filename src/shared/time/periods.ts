import dayjs, { type Dayjs } from "dayjs";
import { addDays, daysBetween, localDay, type StoredDate } from "./dates.ts";

/** The periods that a user can pick, in the order of the select. */
export const periodLabels = {
  today: "Today",
  yesterday: "Yesterday",
  "current-week": "This Week",
  "previous-week": "Last Week",
  "current-month": "This Month",
  "previous-month": "Last Month",
  "current-year": "This Year",
  "previous-year": "Last Year",
  "all-time": "All Time",
  custom: "Custom",
} as const;

export type PeriodKey = keyof typeof periodLabels;

/** Local bounds, as "YYYY-MM-DD" or "YYYY-MM-DD HH:mm:ss". Without both there is no limit. */
export interface PeriodBounds {
  startDate?: string | null;
  endDate?: string | null;
}

/** Local calendar days, both included. */
export interface DayRange {
  firstDay: string;
  lastDay: string;
}

/** The page counts weeks from Monday, the back end's charts from Sunday. */
export type WeekStart = "monday" | "sunday";

function week(day: Dayjs, weekStart: WeekStart): [Dayjs, Dayjs] {
  const first = day.subtract((day.day() + (weekStart === "monday" ? 6 : 0)) % 7, "day");
  return [first, first.add(6, "day")];
}

const whole = (day: Dayjs, unit: "day" | "month" | "year"): [Dayjs, Dayjs] => [day.startOf(unit), day.endOf(unit)];

/** The whole months before the current one. */
const lastMonths = (now: Dayjs, months: number): [Dayjs, Dayjs] => [
  now.subtract(months, "month").startOf("month"),
  now.subtract(1, "month").endOf("month"),
];

/** So many days up to today. */
const lastDays = (now: Dayjs, days: number): [Dayjs, Dayjs] => [now.subtract(days - 1, "day"), now];

const spans = new Map<string, (now: Dayjs, weekStart: WeekStart) => [Dayjs, Dayjs]>([
  ["today", (now) => whole(now, "day")],
  ["yesterday", (now) => whole(now.subtract(1, "day"), "day")],
  ["last-7-days", (now) => lastDays(now, 7)],
  ["last-30-days", (now) => lastDays(now, 30)],
  ["current-week", week],
  ["previous-week", (now, weekStart) => week(now.subtract(7, "day"), weekStart)],
  ["current-month", (now) => whole(now, "month")],
  ["previous-month", (now) => whole(now.subtract(1, "month"), "month")],
  ["last-three-month", (now) => lastMonths(now, 3)],
  ["last-six-month", (now) => lastMonths(now, 6)],
  ["current-year", (now) => whole(now, "year")],
  ["previous-year", (now) => whole(now.subtract(1, "year"), "year")],
]);

/** The days of a named period; null for `all-time` and `custom`, which set no limit by themselves. */
export function periodDays(period: string, weekStart: WeekStart): DayRange | null {
  if (period === "all-time" || period === "custom") return null;
  const span = spans.get(period);
  if (!span) throw new Error("Invalid report period");
  const [first, last] = span(dayjs(), weekStart);
  return { firstDay: first.format("YYYY-MM-DD"), lastDay: last.format("YYYY-MM-DD") };
}

/** The bounds that a screen sends for a named period. */
export function reportPeriodRange({ reportPeriod }: { reportPeriod: string }): PeriodBounds {
  const days = periodDays(reportPeriod, "monday");
  return days ? { startDate: `${days.firstDay} 00:00:00`, endDate: `${days.lastDay} 23:59:59` } : {};
}

// Unlike a stored stamp, a bound without a zone is already local.
const boundDay = (bound: string) => (/(Z|[+-]\d{2}:\d{2})$/.test(bound) ? localDay(bound) : bound.slice(0, 10));

/** The days between two bounds; null unless both are given. */
export function boundedDays(bounds: PeriodBounds | null | undefined): DayRange | null {
  if (!bounds?.startDate || !bounds.endDate) return null;
  return { firstDay: boundDay(bounds.startDate), lastDay: boundDay(bounds.endDate) };
}

export function isWithinDays(date: StoredDate, range: DayRange | null): boolean {
  if (!range) return true;
  const day = localDay(date);
  return day >= range.firstDay && day <= range.lastDay;
}

/** The years that books are kept for: what an open end of a period stands for. */
export const ALL_DAYS: DayRange = { firstDay: "2000-01-01", lastDay: "2099-12-31" };

export function dayCount({ firstDay, lastDay }: DayRange): number {
  return daysBetween(firstDay, lastDay) + 1;
}

export function eachDay(days: DayRange): string[] {
  return Array.from({ length: dayCount(days) }, (_, offset) => addDays(days.firstDay, offset));
}

/** Whether a chart has a point for each of these days; over more it has one for each month. */
export const isChartedByDay = (days: DayRange) => dayCount(days) <= 31;

/** As many days again, just before the range. */
export function getPreviousRange(days: DayRange): DayRange {
  return { firstDay: addDays(days.firstDay, -dayCount(days)), lastDay: addDays(days.firstDay, -1) };
}

/** A period as the server's reports are asked for it. An open end is empty. */
export function periodParams({ startDate, endDate }: PeriodBounds) {
  return { start_date: startDate ?? "", end_date: endDate ?? "" };
}
