import { type LeaveSpan, leaveDayCount, leaveDurationDays } from "#shared/leave.ts";

export interface LeaveValues extends LeaveSpan {
  leave_days: string;
  duration_code: string;
  notes: string;
}

export const blankLeave: LeaveValues = { leave_from: "", leave_to: "", leave_days: "", duration_code: "1", notes: "" };

export function withDuration(values: LeaveValues, duration_code: string): LeaveValues {
  const days = leaveDurationDays.find(({ value }) => value === duration_code)?.days;
  return { ...values, duration_code, leave_days: String(days ?? "") };
}

/** A single day has a duration. For several, the user types their number, and half a day no longer holds. */
export function withDates(values: LeaveValues, dates: Partial<LeaveSpan>): LeaveValues {
  const next = { ...values, ...dates };
  if (next.leave_from > next.leave_to) next.leave_to = "";
  if (leaveDayCount(next) === 1) return withDuration(next, next.duration_code);
  return { ...next, duration_code: "1", leave_days: next.duration_code === "1" ? next.leave_days : "" };
}
