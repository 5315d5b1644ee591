/*
 * Takes a leave request from the balance check through creation to a decision or deletion. A
 * request starts as pending, is decided once by a user with the "setting" right, and can be
 * deleted only by the user whose leave it is. Creation and decision store the row first and then
 * send notices built from it. What goes back to the client passes through present, which adds the
 * names of the people involved.
 */
import { z } from "zod";
import {
  insufficientBalanceMessage,
  leaveOverlapMessage,
  overlapsEarlierLeave,
  validateLeaveRequest,
} from "#shared/leave.ts";
import type { LeaveRequest } from "#shared/records/staff.ts";
import { nowTimestamp, today } from "#shared/time/dates.ts";
import { hasRight, requireMember, requireRight, requireSelf } from "../frame/access.ts";
import { dayField } from "../frame/fields.ts";
import { deliverNotice, type Notice } from "../frame/notices.ts";
import { forbidden, invalid, notFound, Refusal } from "../frame/refusal.ts";
import { type BusinessCall, businessRoute } from "../frame/route.ts";
import { noteText, optionalId } from "./fields.ts";
import { leaveDaysWithin, leaveOf, type StoredLeave, yearlyAllowance, yearOf } from "./leaveDays.ts";
import { overseeing, staffName, staffUsers, visibleUser } from "./users.ts";

/**
 * Coercion lets the count arrive as text: "1" becomes 1, while "0" and negative counts are
 * refused.
 */
const amount = z.object({ staff_id: optionalId, leave_days: z.coerce.number().positive() });
const span = z.object({ leave_from: dayField, leave_to: dayField });

const creation = z.object({
  ...amount.shape,
  ...span.shape,
  duration_code: z.coerce.string().default("1"),
  notes: noteText,
  is_approval: z.literal("pending").optional(),
});
/**
 * Here both days may be left out; checkBalance fills them in.
 */
const balanceCheck = amount.extend(span.partial().shape);
const decision = z.object({ is_approval: z.enum(["approve", "decline"]) });

function present(call: BusinessCall, request: StoredLeave): LeaveRequest {
  return {
    ...request,
    staff: { name: staffName(call, request.staff_id), zentrova_id: request.staff_id },
    approved_by_name: staffName(call, request.approved_by),
  };
}

function requestInPath({ db, pathId }: BusinessCall): StoredLeave {
  const request = db.get<StoredLeave>("SELECT * FROM leave_requests WHERE id = ?", pathId());
  if (!request) throw notFound("Leave request");
  return request;
}

function noticeOf({ id, leave_from, leave_to }: StoredLeave, type: Notice["type"], title: string): Notice {
  return { type, id, title, message: "", details: { leave_from, leave_to } };
}

function createRequest(call: BusinessCall & { body: z.output<typeof creation> }) {
  const { accounts, db, member, user, body } = call;
  // Without a staff_id the caller's own id is compared with itself and passes. The row below is
  // stored under user.id, not under the id from the body.
  requireSelf(user, body.staff_id ?? user.id);
  const fault = validateLeaveRequest(body);
  if (fault) throw invalid(fault);
  if (overlapsEarlierLeave(body, leaveOf(db, user.id))) throw invalid(leaveOverlapMessage);

  // A duration code means something only for a single day. A request from 2026-03-02 to 2026-03-04
  // is stored with "1", whatever code was sent.
  const duration_code = body.leave_from === body.leave_to ? body.duration_code : "1";
  const request = db.one<StoredLeave>(
    `INSERT INTO leave_requests (staff_id, leave_from, leave_to, leave_days, duration_code, notes, created_at)
     VALUES (:staff_id, :leave_from, :leave_to, :leave_days, :duration_code, :notes, :now) RETURNING *`,
    { ...body, duration_code, staff_id: user.id, now: nowTimestamp() },
  );
  const notice = noticeOf(request, "leave.requested", `New leave request by ${user.name}`);
  for (const { zentrova_id: id, is_active } of staffUsers(call)) {
    // is_active is tested first, so the rights of an inactive user are not looked up. The caller
    // gets no notice of their own request, even if they may decide it.
    const mayDecide = is_active && hasRight(requireMember(accounts, member.tenantId, id), "setting");
    if (mayDecide && id !== user.id) deliverNotice(call, id, notice);
  }
  return { success: true, data: present(call, request) };
}

/** Days that are still pending count as taken. A check that names no days is for the current year. */
function checkBalance(call: BusinessCall & { body: z.output<typeof balanceCheck> }) {
  // The defaults build on each other from left to right: leave_to falls back on leave_from, which
  // falls back on today. With neither given, the span is today alone.
  const { staff_id, leave_days, leave_from = today(), leave_to = leave_from } = call.body;
  const held = leaveOf(call.db, visibleUser(call, staff_id ?? call.user.id)).filter(
    ({ is_approval }) => is_approval !== "decline",
  );
  const isInOneYear = yearOf(leave_from).lastDay >= leave_to;
  // Leave may cross into a new year, so the years of both ends must have room. Within one year the
  // same test simply runs twice.
  const isCovered = [yearOf(leave_from), yearOf(leave_to)].every((year) => {
    // Within one year the days asked for count in full, because a check without dates spans only
    // today and would otherwise be cut down to that one day. For leave from 2026-12-30 to
    // 2027-01-02, the year 2026 is charged no more than the dayCount of 30 to 31 December, and
    // 2027 no more than that of 1 to 2 January.
    const asked = isInOneYear ? leave_days : leaveDaysWithin([{ leave_from, leave_to, leave_days }], year);
    return leaveDaysWithin(held, year) + asked <= yearlyAllowance(call.db);
  });
  if (!isCovered) throw invalid(insufficientBalanceMessage);
  return { success: true };
}

function decide(call: BusinessCall & { body: z.output<typeof decision> }) {
  const { db, member, user, body } = call;
  const { id, staff_id, is_approval } = requestInPath(call);
  // The owner is exempt and may decide their own leave.
  if (staff_id === user.id && !member.isOwner) throw forbidden("You cannot decide your own leave request.");
  // The UPDATE below does not look at the status, so this check is what keeps a second decision
  // from replacing the first.
  if (is_approval !== "pending") throw new Refusal(409, "conflict", "This leave request has already been decided.");
  const request = db.one<StoredLeave>(
    "UPDATE leave_requests SET is_approval = ?, approved_by = ?, approved_at = ? WHERE id = ? RETURNING *",
    body.is_approval,
    user.id,
    today(),
    id,
  );
  // The row stores "approve" or "decline", but the notice says "approved" or "rejected", in its
  // type as well as its title.
  const outcome = body.is_approval === "approve" ? "approved" : "rejected";
  deliverNotice(call, staff_id, noticeOf(request, `leave.${outcome}`, `Your leave request has been ${outcome}.`));
  return { success: true, data: present(call, request) };
}

function deleteRequest(call: BusinessCall) {
  const { id, staff_id, is_approval, leave_from } = requestInPath(call);
  requireSelf(call.user, staff_id);
  // Pending and declined requests can be deleted at any time. Approved leave can be deleted up to
  // the day before it starts; from its first day on it stays.
  if (is_approval === "approve" && leave_from <= today()) {
    throw invalid("Approved leave that has begun cannot be deleted.");
  }
  call.db.run("DELETE FROM leave_requests WHERE id = ?", id);
  return { success: true, message: "Leave request deleted successfully" };
}

export const leaveRoutes = [
  businessRoute("GET tenant-users/all-leave-requests", { query: z.object({ userId: optionalId }) }, (call) => ({
    data: leaveOf(call.db, visibleUser(call, call.query.userId)).map((request) => present(call, request)),
  })),

  businessRoute("GET tenant-users/get-leave-request/:id", {}, (call) => {
    const request = requestInPath(call);
    // Users may read their own request without any right; for somebody else's they need the
    // overseeing right.
    if (request.staff_id !== call.user.id) requireRight(call.member, overseeing);
    return { data: present(call, request) };
  }),

  businessRoute("POST tenant-users/check-leave-count", { body: balanceCheck }, checkBalance),
  businessRoute("POST tenant-users/create-leave-request", { body: creation }, createRequest),
  businessRoute("PUT tenant-users/approve-leave-request/:id", { needs: "setting", body: decision }, decide),
  businessRoute("DELETE tenant-users/delete-leave-request/:id", {}, deleteRequest),
];
