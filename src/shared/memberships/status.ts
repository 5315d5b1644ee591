import type { BillQueueRow, SubscriptionRow } from "../records/index.ts";
import { localDay, nowTimestamp, today } from "../time/dates.ts";
import { parseRecord } from "../values/json.ts";

type CycleEnd = Pick<BillQueueRow, "next_bill_date" | "cycle_end_date">;

type Standing =
  (Partial<Pick<SubscriptionRow, "status" | "start_date">> & { bill_queue?: CycleEnd | null }) | null | undefined;

/** Whether a plan of fixed length has run out by a day. */
export const hasEnded = (cycle: CycleEnd | null | undefined, day: string) =>
  Boolean(cycle?.cycle_end_date && !cycle.next_bill_date && cycle.cycle_end_date <= day);

/** The server turns a membership that has ended or lapsed to `inactive`. */
export function isMembershipActive(membership: Standing): boolean {
  return membership?.status === "active";
}

/** Whether a membership gives its members anything on a day: it can be paid before it starts, and its end can be known. */
export function admitsOn(membership: Standing, day = today()): boolean {
  const hasBegun = localDay(membership?.start_date) <= day;
  return isMembershipActive(membership) && hasBegun && !hasEnded(membership?.bill_queue, day);
}

/**
 * Whether a credit note took back the bill of a cancelled membership, as it does for one that was sold by mistake. Such a
 * membership cannot be activated again, only sold anew.
 */
export function isTakenBack({ metadata }: { metadata?: unknown }): boolean {
  return Boolean(parseRecord(metadata)?.credit_note_id);
}

/** Whether a bill that was paid off turns its membership active: not a cancelled one, nor one that has run its length. */
export function activatesOnPayment(status: SubscriptionRow["status"], cycle: CycleEnd | null | undefined): boolean {
  return status !== "active" && status !== "cancelled" && !hasEnded(cycle, today());
}

/** The columns to write when a membership takes this status. */
export function statusColumns(status: SubscriptionRow["status"]) {
  const now = nowTimestamp();
  const stamps = {
    pending: {},
    active: { deactivated_at: null, cancelled_at: null },
    inactive: { deactivated_at: now },
    cancelled: { cancelled_at: now },
  };
  return { status, is_active: Number(status === "active"), updated_at: now, ...stamps[status] };
}
