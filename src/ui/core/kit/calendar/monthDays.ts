import dayjs from "dayjs";
import { addDays, daysBetween, localDay } from "#shared/time/dates.ts";
import { translate } from "#ui/i18n/index.ts";

export const weekdayLabels = ["Mon", "Tue", "Wed", "Thu", "Fri", "Sat", "Sun"];

const monthLabels = [
  "January",
  "February",
  "March",
  "April",
  "May",
  "June",
  "July",
  "August",
  "September",
  "October",
  "November",
  "December",
];

const daysSinceMonday = (day: string) => (dayjs(day).day() + 6) % 7;

/** The short name of a day's weekday, in the chosen language. */
export function weekdayName(day: string): string {
  return translate(weekdayLabels[daysSinceMonday(day)] ?? "");
}

/** The name of a day's month, in the chosen language. */
export function monthName(day: string): string {
  return translate(monthLabels[Number(day.slice(5, 7)) - 1] ?? "");
}

export function monthTitle(day: string): string {
  return `${monthName(day)} ${day.slice(0, 4)}`;
}

export function mondayOf(day: string): string {
  return addDays(day, -daysSinceMonday(day));
}

/** The first day of the month that lies so many months from that of a day. */
export function shiftMonth(day: string, months: number): string {
  return localDay(dayjs(day).startOf("month").add(months, "month").valueOf());
}

/** The whole weeks, from Monday to Sunday, that hold the month of a day. */
export function monthGridDays(day: string): string[] {
  const first = mondayOf(shiftMonth(day, 0));
  const weeks = Math.ceil(daysBetween(first, shiftMonth(day, 1)) / 7);
  return Array.from({ length: weeks * 7 }, (_, index) => addDays(first, index));
}
