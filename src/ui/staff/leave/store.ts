/*
 * Holds the server calls for leave: two cached reads, for requests and for balance figures, and
 * the actions that check, create, delete and decide a request. Creating, deleting and deciding
 * each fetch the request list again before they end, so a caller that waits for them finds the
 * list renewed. The balance figures are not fetched by these actions; whoever shows them has to
 * refresh them.
 */
import { type AskedLeave, insufficientBalanceMessage } from "#shared/leave.ts";
import type { LeaveBalanceSummary, LeaveDecision, LeaveRequest } from "#shared/records/staff.ts";
import { boundedDays, type PeriodBounds } from "#shared/time/periods.ts";
import { ServerError } from "#ui/core/server/apiRequest.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

/** Everybody's requests for those who may read them, else only the user's own. */
export const leaveRequests = querySlice<LeaveRequest[]>(
  "createLeave",
  "createLeave/fetch",
  async (_, { server }) => (await server.get<{ data: LeaveRequest[] }>("tenant-users/all-leave-requests")).data,
  {
    logAs: "Error while fetching leave requests",
    failure: "Unable to fetch leave requests. Please try again later.",
    watches: [],
  },
);

/** The leave figures of one user, or of everybody. */
export const leaveBalances = querySlice(
  "leaveSummary",
  "leaveSummary/fetch",
  async ({ staffId, ...bounds }: PeriodBounds & { staffId?: number }, { server }) => {
    // The bounds are turned into a first and a last day; where that yields nothing, both dates are
    // left undefined.
    const days = boundedDays(bounds);
    const params = { zentrova_id: staffId, start_date: days?.firstDay, end_date: days?.lastDay };
    return (await server.get<{ data: LeaveBalanceSummary[] }>("tenant-users/get-leave-balance-summary", { params }))
      .data;
  },
  { logAs: "Error while fetching leave summary", failure: "Unable to get data. Please try again later.", watches: [] },
);

export type NewLeave = AskedLeave & Pick<LeaveRequest, "staff_id" | "notes">;

/** Tells whether the balance covers a request. Its days go along, since each year has a balance of its own. */
export const checkLeaveCount = asyncAction(
  "createLeave/checkLeaveCount",
  async ({ staff_id, leave_days, leave_from, leave_to }: NewLeave, { server }) => {
    const check = { staff_id, leave_days, leave_from, leave_to };
    try {
      // Only a literal `true` counts as covered; a missing or merely truthy `success` does not.
      return (await server.post<{ success?: unknown }>("tenant-users/check-leave-count", check)).success === true;
    } catch (error) {
      // The server reports a short balance as an error. That one message is an ordinary "no";
      // every other failure is thrown on, so that a lost connection is not taken for an empty
      // balance.
      if (error instanceof ServerError && error.message === insufficientBalanceMessage) return false;
      throw error;
    }
  },
);

export const createLeave = asyncAction("createLeave/create", async (leave: NewLeave, { server, dispatch }) => {
  // Spread last below, so these fields win over anything of the same name in `leave`, and a new
  // request starts out pending.
  const undecided = { approved_by: null, approved_at: null, is_approval: "pending" };
  await server.create("tenant-users/create-leave-request", { ...leave, ...undecided });
  await dispatch(leaveRequests.fetch());
});

export const deleteLeave = asyncAction("createLeave/delete", async (id: number, { server, dispatch }) => {
  await server.delete(`tenant-users/delete-leave-request/${id}`);
  await dispatch(leaveRequests.fetch());
});

export const decideLeave = asyncAction(
  "createLeave/approve",
  async ({ id, is_approval }: { id: number; is_approval: LeaveDecision }, { server, dispatch }) => {
    try {
      // A refusal still reaches the caller as a rejected action, since `finally` does not swallow
      // it.
      await server.put(`tenant-users/approve-leave-request/${id}`, { is_approval });
    } finally {
      // Also after a refusal: someone else may have decided first.
      await dispatch(leaveRequests.fetch());
    }
  },
  { logAs: "Error while updating leave request status" },
);
