/*
 * Turns raw leave requests into list rows: keeps those of one user or all, moves the noticed one
 * to the front, and adds the names of requester and decider.
 */
import type { LeaveRequest, StaffUser } from "#shared/records/staff.ts";
import { moveRecordToFront } from "#ui/core/kit/table/arrange.ts";

export type LeaveRow = LeaveRequest & { name: string; approver: string };

export function isRequestOf(request: LeaveRequest, staffId: number): boolean {
  // Ids are compared as text, so 7 and "7" match. A request without either id becomes "undefined"
  // and belongs to nobody.
  return String(request.staff_id ?? request.staff?.zentrova_id) === String(staffId);
}

/** A user id may equal someone else's record id, so the record ids are tried last. */
function approverOf({ approved_by, approved_by_name }: LeaveRequest, users: readonly StaffUser[]): string {
  const nameBy = (field: "zentrova_id" | "id") =>
    users.find((user) => String(user[field]) === String(approved_by))?.name;
  return nameBy("zentrova_id") ?? approved_by_name ?? nameBy("id") ?? "";
}

export function leaveRows(
  requests: readonly LeaveRequest[],
  users: readonly StaffUser[],
  { staffId, noticedId }: { staffId?: number; noticedId?: string },
): LeaveRow[] {
  const shown = requests.filter((request) => staffId === undefined || isRequestOf(request, staffId));
  // Without a notice `Number(undefined)` is NaN, which equals no id.
  return moveRecordToFront(shown, Number(noticedId)).map((request) => ({
    ...request,
    name: request.staff?.name ?? "",
    approver: approverOf(request, users),
  }));
}
