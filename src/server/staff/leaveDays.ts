import type { AskedLeave } from "#shared/leave.ts";
import type { LeaveRequest } from "#shared/records/staff.ts";
import { type DayRange, dayCount } from "#shared/time/periods.ts";
import { toNumber } from "#shared/values/money.ts";
import type { Database } from "../frame/database.ts";
import { readSetting } from "../settings/settings.ts";

export type StoredLeave = Omit<LeaveRequest, "staff" | "approved_by_name">;

type CountedLeave = Omit<AskedLeave, "duration_code">;

/** The requests of one user, or of everybody, newest first. */
export function leaveOf(db: Database, staffId: number | null): StoredLeave[] {
  return staffId === null
    ? db.all("SELECT * FROM leave_requests ORDER BY id DESC")
    : db.all("SELECT * FROM leave_requests WHERE staff_id = ? ORDER BY id DESC", staffId);
}

/** The days of leave that each user has in a calendar year. */
export function yearlyAllowance(db: Database): number {
  return Math.max(0, toNumber(String(readSetting(db, "allowed_leaves") ?? "")));
}

export function yearOf(day: string): DayRange {
  return { firstDay: `${day.slice(0, 4)}-01-01`, lastDay: `${day.slice(0, 4)}-12-31` };
}

/** The part of a request that lies in a period, if any does. */
export function partWithin({ leave_from, leave_to }: CountedLeave, period: DayRange): DayRange | null {
  const firstDay = leave_from > period.firstDay ? leave_from : period.firstDay;
  const lastDay = leave_to < period.lastDay ? leave_to : period.lastDay;
  return firstDay <= lastDay ? { firstDay, lastDay } : null;
}

export function leaveDaysWithin(requests: readonly CountedLeave[], period: DayRange): number {
  return requests.reduce((sum, request) => {
    const part = partWithin(request, period);
    return part ? sum + Math.min(Number(request.leave_days), dayCount(part)) : sum;
  }, 0);
}
