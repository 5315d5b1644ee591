import type { LeaveRequest } from "./records/staff.ts";
import { daysBetween, isDay, localDay } from "./time/dates.ts";

/** What a request for a single day can last. */
export const leaveDurationDays = [
  { value: "1", label: "Full Day", days: 1 },
  { value: "0.5_morning", label: "Half Day - Morning", days: 0.5 },
  { value: "0.5_afternoon", label: "Half Day - Afternoon", days: 0.5 },
];

export const insufficientBalanceMessage = "Insufficient leave balance";
export const leaveOverlapMessage = "You have already applied for leave on this day.";

export type LeaveSpan = Pick<LeaveRequest, "leave_from" | "leave_to">;
export type AskedLeave = LeaveSpan & Pick<LeaveRequest, "leave_days" | "duration_code">;

/** Both ends count, and so do week-offs and holidays. 0 when the days make no range. */
export function leaveDayCount({ leave_from, leave_to }: LeaveSpan): number {
  return isDay(leave_from) && isDay(leave_to) ? Math.max(0, daysBetween(leave_from, leave_to) + 1) : 0;
}

/** The first rule that a request breaks. The page hands in its `translate`. */
export function validateLeaveRequest(asked: AskedLeave, translate = (text: string) => text): string | null {
  if (!asked.leave_from || !asked.leave_to) return translate("Please select both From and To dates.");
  const count = leaveDayCount(asked);
  if (count === 0) return translate("Invalid date range.");
  const days = Number(asked.leave_days);
  if (count === 1) {
    const duration = leaveDurationDays.find(({ value }) => value === asked.duration_code);
    return days === duration?.days ? null : translate("Please select a valid duration.");
  }
  if (!Number.isInteger(days) || days < 1) return translate("Enter a valid whole number of leave days.");
  return days === count
    ? null
    : `${translate("You must enter")} ${count} ${translate("day(s) based on selected dates")}`;
}

/**
 * Whether one of a person's earlier requests stands in the way of a new one. The two may not share a day; if the
 * earlier one was declined, the new one may only not begin on its days.
 */
export function overlapsEarlierLeave(
  asked: LeaveSpan,
  earlier: readonly (LeaveSpan & Pick<LeaveRequest, "is_approval">)[],
): boolean {
  return earlier.some(({ leave_from, leave_to, is_approval }) => {
    const reach = is_approval === "decline" ? asked.leave_from : asked.leave_to;
    return localDay(leave_from) <= reach && localDay(leave_to) >= asked.leave_from;
  });
}
