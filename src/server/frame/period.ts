import dayjs, { type Dayjs } from "dayjs";
import timezone from "dayjs/plugin/timezone.js";
import utc from "dayjs/plugin/utc.js";
import { z } from "zod";
import { addDays } from "#shared/time/dates.ts";
import { orNull } from "./fields.ts";

dayjs.extend(utc);
dayjs.extend(timezone);

function isTimeZone(timeZone: string): boolean {
  try {
    return Boolean(new Intl.DateTimeFormat("en", { timeZone }));
  } catch {
    return false;
  }
}

/** The days that a list is asked for, both included, and the zone whose days they are. */
export const periodQuery = z.object({
  timezone: z.string().refine(isTimeZone, "Unknown time zone").default("Asia/Kolkata"),
  start_date: orNull(z.iso.date()),
  end_date: orNull(z.iso.date()),
});

export const nowIn = (zone: string): Dayjs => dayjs().tz(zone);

/** Bounds for a column of ISO instants: `column >= :from AND column < :before`. An open end lets everything through. */
export function instantsOf({ timezone, start_date, end_date }: z.output<typeof periodQuery>) {
  const startOf = (day: string) => dayjs.tz(day, timezone).toISOString();
  return { from: start_date ? startOf(start_date) : "", before: end_date ? startOf(addDays(end_date, 1)) : "~" };
}
