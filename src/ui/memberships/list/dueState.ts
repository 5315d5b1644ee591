/*
 * Works out how a membership stands with its payments, for the badge and filter of the list and
 * for the summary strip. The list's functions read the totals on a light row, while the strip's
 * first pick the bill that matters with getFirstBill and then count days from today. Both sides
 * ask paymentStatus whether an amount is settled, and nothing here keeps state.
 */
import { paymentStatus } from "#shared/documents/voucherTypes.ts";
import { type DueBill, getFirstBill, isOverdue } from "#shared/memberships/dues.ts";
import type { LightMembership, SubscriptionRow } from "#shared/records/index.ts";
import { addDays, daysBetween, formatDate, localDay, today } from "#shared/time/dates.ts";
import type { Amount } from "#shared/values/money.ts";
import { translate } from "#ui/i18n/index.ts";

export const paymentTags = [
  { value: "Overdue", label: "Overdue", color: "red" },
  { value: "Paid", label: "Paid", color: "green" },
  { value: "Unpaid", label: "Unpaid", color: "red" },
  { value: "Partial", label: "Partial", color: "orange" },
] as const;

/**
 * Taken by position, so the order of paymentTags must not change without this line.
 */
const [overdue, paid, unpaid, partial] = paymentTags;

/** The tag of the list. */
export function getPaymentTag(
  row: Pick<LightMembership, "bill_total" | "bill_paid" | "bill_due_date" | "next_bill_date">,
) {
  // The order of the checks decides: a settled bill is never overdue, and lateness outranks a part
  // payment. With 400 of 1000 paid, a bill due yesterday gives Overdue and one due today gives
  // Partial.
  const status = paymentStatus(row.bill_total, row.bill_paid);
  if (status === "Paid") return paid;
  if (isOverdue(row.bill_due_date, row.next_bill_date)) return overdue;
  return status === "Partially Paid" ? partial : unpaid;
}

type BillStanding = Pick<LightMembership, "status" | "next_bill_date" | "bill_total" | "bill_paid">;

/** Whether a membership that renews waits for the rest of a bill, be it a few rupees: it is not active until that is paid. */
export function isHeldUp({ status, next_bill_date, bill_total, bill_paid }: BillStanding): boolean {
  const isWaiting = status === "pending" || status === "inactive";
  return isWaiting && next_bill_date !== null && paymentStatus(bill_total, bill_paid) === "Partially Paid";
}

export function getUpcomingDueDate({ status, bill_due_date, next_bill_date }: LightMembership): string | null {
  // Only a pending membership goes by the bill's due date; without one it falls back to the next
  // bill date, which may be null.
  return (status === "pending" && bill_due_date) || next_bill_date;
}

export interface DueStatus {
  kind: "due" | "overdue" | "paid";
  value: string;
  label: string;
}

interface Standing {
  dueDate: string | null;
  isPaid: boolean;
  isPendingMembership: boolean;
  lastPaidOn: string | null;
}

function getDueStatus({ dueDate, isPaid, isPendingMembership, lastPaidOn }: Standing): DueStatus {
  const due = (value: string): DueStatus => ({ kind: "due", label: "Unpaid", value });
  if (isPaid && (dueDate || !isPendingMembership)) {
    return { kind: "paid", label: "Last Paid On", value: formatDate(lastPaidOn, "DD-MM-YYYY") || "-" };
  }
  if (!dueDate) return due(translate("Due date unavailable"));

  // Negative once the day has passed: due on 7 March and seen on 10 March gives -3, and the sign
  // is turned for the text, "3 days overdue".
  const days = daysBetween(today(), dueDate);
  if (days === 0) return due(translate("Due today"));
  if (days === 1) return due(translate("Due in 1 day"));
  if (days > 1) return due(`${translate("Due in")} ${days} ${translate("days")}`);
  const unit = isPendingMembership ? translate("days") : translate("days overdue");
  return { kind: "overdue", label: "Overdue", value: days === -1 ? translate("1 day overdue") : `${-days} ${unit}` };
}

interface BilledMembership extends Pick<SubscriptionRow, "status" | "grand_total" | "paid_amount" | "last_paid_date"> {
  subscription_voucher: readonly DueBill[];
  bill_queue: { next_bill_date: string | null } | null;
}

/** What the summary strip says: the due date that matters now, and how the payment stands. */
export function dueStateOf(membership: BilledMembership, dueDays: Amount) {
  const bill = getFirstBill(membership.subscription_voucher);
  // With no bill to go by, the membership's own amounts decide.
  const { grand_total, paid_amount } = bill ?? membership;
  const isPendingMembership = membership.status === "pending";
  const nextBillDay = localDay(membership.bill_queue?.next_bill_date);
  // The due days may be text: "5" after 1 April gives 6 April. Text that is no number counts as 0,
  // which leaves the next bill's own day.
  const nextDueDate = nextBillDay ? addDays(nextBillDay, Number.parseInt(String(dueDays), 10) || 0) : null;
  const dueDate = bill?.due_date || nextDueDate;
  // For an active membership the date shown and the status can rest on different days: 6 April may
  // be shown for the next bill while the status counts from an open bill due on 9 March.
  return {
    shownDate: isPendingMembership ? dueDate : (nextDueDate ?? dueDate),
    status: getDueStatus({
      dueDate,
      isPendingMembership,
      isPaid: paymentStatus(grand_total, paid_amount) === "Paid",
      lastPaidOn: membership.last_paid_date,
    }),
  };
}
