import dayjs, { type Dayjs } from "dayjs";

/** A date as it is stored: a bare day, an ISO instant, SQLite's zoneless UTC stamp, or milliseconds. */
export type StoredDate = string | number | Date | null | undefined;

const ZONELESS_STAMP = /^\d{4}-\d{2}-\d{2}[ T]\d{2}:\d{2}(:\d{2}(\.\d+)?)?$/;

/** A stored date on the local clock: a bare date is that day, a time stamp is converted. Null when unreadable. */
export function toLocalTime(date: StoredDate): Dayjs | null {
  if (date === null || date === undefined || date === "") return null;
  const time = dayjs(typeof date === "string" && ZONELESS_STAMP.test(date) ? `${date.replace(" ", "T")}Z` : date);
  // Not `isValid`, which writes the whole date out as text: a list asks this for each of its rows.
  return Number.isNaN(time.valueOf()) ? null : time;
}

/** A stored date in a dayjs pattern, or the empty text when there is none. */
export function formatDate(date: StoredDate, pattern = "DD MMM YYYY"): string {
  return toLocalTime(date)?.format(pattern) ?? "";
}

export function formatDateTime(date: StoredDate): string {
  return formatDate(date, "DD MMM YYYY, hh:mm A");
}

/** The local calendar day of a stored date as YYYY-MM-DD, or the empty text when there is none. */
export function localDay(date: StoredDate): string {
  return formatDate(date, "YYYY-MM-DD");
}

/** Whether a text is a day of the calendar, written as YYYY-MM-DD. */
export function isDay(text: string): boolean {
  return /^\d{4}-\d{2}-\d{2}$/.test(text) && localDay(text) === text;
}

export function today(): string {
  return localDay(new Date());
}

/** The year in which a date's financial year begins: it runs from April to March. */
export function financialYearOf(date: StoredDate): number | undefined {
  return toLocalTime(date)?.subtract(3, "month").year();
}

export function addDays(day: string, days: number): string {
  return dayjs(day).add(days, "day").format("YYYY-MM-DD");
}

/** Local calendar days from one stored date to another; negative when `to` is the earlier. */
export function daysBetween(from: StoredDate, to: StoredDate): number {
  return dayjs(localDay(to)).diff(dayjs(localDay(from)), "day");
}

/** The stamp written to `created_at` and `updated_at`. */
export function nowTimestamp(): string {
  return new Date().toISOString();
}

/** This machine's IANA zone, India's under its present name. */
export function localTimeZone(): string {
  const zone = Intl.DateTimeFormat().resolvedOptions().timeZone;
  return !zone || zone === "Asia/Calcutta" ? "Asia/Kolkata" : zone;
}
