import type { SlotTimes } from "#shared/records/bookings.ts";
import { to12HourTime } from "#shared/time/clockTime.ts";

/** "09:00 AM - 10:30 AM", or "9:00 AM - 10:30 AM" without `padHour`. */
export function slotTimesText({ start_time, end_time }: SlotTimes, form?: { padHour: boolean }): string {
  return `${to12HourTime(start_time, form)} - ${to12HourTime(end_time, form)}`;
}
