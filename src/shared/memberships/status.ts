import { localDay, nowTimestamp, today } from "../dates.ts";
import { parseRecord } from "../json.ts";
import type { BillQueueRow, SubscriptionRow } from "../records/index.ts";

type Standing = Partial<Pick<SubscriptionRow, "status" | "start_date">> | null | undefined;

/** The server turns a membership that has ended or lapsed to `inactive`. */
export function isMembershipActive(membership: Standing): boolean {
  return membership?.status === "active";
}

/** Whether a membership gives its members anything on a day: it can be paid before it starts. */
export function admitsOn(membership: Standing, day = today()): boolean {
  return isMembershipActive(membership) && localDay(membership?.start_date) <= day;
}

/**
 * Whether a credit note took back the bill of a cancelled membership, as it does for one that was never active. Such a
 * membership cannot be activated again, only sold anew.
 */
export function isTakenBack({ metadata }: { metadata?: unknown }): boolean {
  return Boolean(parseRecord(metadata)?.credit_note_id);
}

type CycleEnd = Pick<BillQueueRow, "next_bill_date" | "cycle_end_date">;

/** Whether a bill that was paid off turns its membership active: not a cancelled one, nor one that has run its length. */
export function activatesOnPayment(status: SubscriptionRow["status"], cycle: CycleEnd | null | undefined): boolean {
  const hasEnded = cycle?.cycle_end_date && !cycle.next_bill_date && cycle.cycle_end_date <= today();
  return status !== "active" && status !== "cancelled" && !hasEnded;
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
