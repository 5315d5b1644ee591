import { formatDate } from "#shared/time/dates.ts";
import { type DayRange, eachDay, isChartedByDay } from "#shared/time/periods.ts";
import { type Amount, toFixed2 } from "#shared/values/money.ts";

interface Bucket {
  /** As the back end names it: "YYYY-MM-DD", "YYYY-MM" or an hour. */
  key: string;
  label: string;
}

export interface Point {
  label: string;
  value: number;
  /** How many vouchers stand behind the value, for the hover tip. */
  count?: number;
}

interface Patterns {
  day?: string;
  month?: string;
}

/** One bucket for each day of a short range, and one for each month of a long one. */
export function calendarAxis(range: DayRange, { day = "D MMM", month = "MMM" }: Patterns = {}): Bucket[] {
  const days = eachDay(range);
  if (isChartedByDay(range)) return days.map((key) => ({ key, label: formatDate(key, day) }));
  const months = [...new Set(days.map((date) => date.slice(0, 7)))];
  const pattern = months.length > 12 ? "MMM YY" : month;
  return months.map((key) => ({ key, label: formatDate(`${key}-01`, pattern) }));
}

export const hourAxis: Bucket[] = Array.from({ length: 24 }, (_, hour) => {
  const key = String(hour).padStart(2, "0");
  return { key, label: key };
});

/** Puts rows on an axis: a bucket without a row shows 0, and a row without a bucket is left out. */
export function fillAxis(axis: Bucket[], rows: { key: string; value: Amount; count?: number }[]): Point[] {
  const byKey = new Map(rows.map((row) => [row.key, row]));
  return axis.map(({ key, label }) => ({
    label,
    value: toFixed2(byKey.get(key)?.value),
    count: byKey.get(key)?.count,
  }));
}
