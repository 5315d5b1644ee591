import { nowTimestamp, today } from "../dates.ts";
import type { BillQueueRow, SubscriptionRow } from "../records/index.ts";

/** Whether a membership admits its members today. The server turns one that has ended or lapsed to `inactive`. */
export function isMembershipActive(membership: Partial<Pick<SubscriptionRow, "status">> | null | undefined): boolean {
  return membership?.status === "active";
}

type CycleEnd = Pick<BillQueueRow, "next_bill_date" | "cycle_end_date">;

/** Whether a bill that was paid off turns its membership active: not a cancelled one, nor one that has run its length. */
export function activatesOnPayment(status: SubscriptionRow["status"], cycle: CycleEnd | null | undefined): boolean {
  const hasEnded = cycle?.cycle_end_date && !cycle.next_bill_date && cycle.cycle_end_date <= today();
  return status !== "active" && status !== "cancelled" && !hasEnded;
}

/** The columns that say so. */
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
