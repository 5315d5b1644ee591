import type { MemberAttendance } from "./records/attendance.ts";
import { parseClockSeconds, SECONDS_PER_DAY } from "./time/clockTime.ts";

export type VisitTimes = Pick<MemberAttendance, "time_in" | "time_out" | "whole_days">;

/**
 * How long a visit lasted, or null while it is open. A leaving before the arrival lies on the next day. One that was closed
 * more than a day later had been forgotten, and counts to the end of its first day.
 */
export function visitSeconds({ time_in, time_out, whole_days = 0 }: VisitTimes): number | null {
  const [start, end] = [parseClockSeconds(time_in), parseClockSeconds(time_out)];
  if (start === null || end === null) return null;
  return whole_days > 0 ? SECONDS_PER_DAY - start : (end - start + SECONDS_PER_DAY) % SECONDS_PER_DAY;
}
