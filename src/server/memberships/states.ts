import { hasTrained, isUndoneSale } from "#shared/memberships/leaving.ts";
import { reopenedCycle } from "#shared/memberships/reactivation.ts";
import { isMembershipActive, isTakenBack, statusColumns } from "#shared/memberships/status.ts";
import { daysBetween, localDay, nowTimestamp, today } from "#shared/time/dates.ts";
import { parseRecord, without } from "#shared/values/json.ts";
import { paidAmount } from "../documents/allocations.ts";
import { takeBack } from "../documents/setOff.ts";
import { requireVoucher, type StoredVoucher } from "../documents/vouchers.ts";
import type { Books } from "../frame/books/books.ts";
import { readRecord } from "../frame/books/records.ts";
import { Refusal } from "../frame/refusal.ts";
import { firstBillLink, isBillOf } from "./billLinks.ts";
import {
  billedCycles,
  billingOf,
  changeMembership,
  enteringCycle,
  lastBilled,
  type Membership,
  wasEverActive,
} from "./membership.ts";

// Both may be asked for twice, when an answer was lost. Even then they save, so that the asker pulls the outcome.

/** The note copies the bill, whose mark would make it count as a second bill of the membership. */
const takeBackBill = (books: Books, bill: StoredVoucher) => takeBack(books, bill, { is_subscription: 0, is_closed: 1 });

/**
 * Whoever leaves need not pay for what is still to come: a renewal is taken back if nothing was paid on it and its cycle
 * begins today or later. That cycle can be billed again, so neither membership nor bill names it any more. Answers what
 * changes of the membership.
 */
function takeBackRenewals(books: Books, { id, start_date }: Membership): Partial<Membership> {
  const renewals = books.db.all<{ voucher_id: number; cycle_start: string }>(
    `DELETE FROM membership_bills WHERE membership_id = ? AND NOT is_first AND owed_since IS NOT NULL AND paid = 0
       AND cycle_start >= ? RETURNING voucher_id, cycle_start`,
    id,
    today(),
  );
  for (const { voucher_id, cycle_start } of renewals) {
    const bill = requireVoucher(books, voucher_id);
    const unnamed = { ...bill, metadata: without(parseRecord(bill.metadata) ?? {}, ["cycle_start"]) };
    books.save("voucher", unnamed);
    books.db.run("INSERT INTO renewals_taken_back VALUES (?, ?, ?)", voucher_id, id, cycle_start);
    takeBackBill(books, unnamed);
  }
  const [first] = renewals.map(({ cycle_start }) => cycle_start).sort();
  return first ? { expires_after: daysBetween(localDay(start_date), first) } : {};
}

/**
 * The other bills stay owed, but for that of a membership which was sold by mistake: nobody has used it, or its sale was
 * undone. Only whoever may delete a payment may undo a sale, or staff could keep the money.
 */
export function cancel(books: Books, membership: Membership, mayUndoSale = false): Membership {
  const { id, status, metadata } = membership;
  if (status === "cancelled") return changeMembership(books, id, {});
  const changes = { ...takeBackRenewals(books, membership), ...statusColumns("cancelled"), bill_queue: null };
  const cancelled = changeMembership(books, id, changes);
  const bill = readRecord<StoredVoucher>(books.db, "voucher", firstBillLink(books.db, id)?.voucher_id, "live");
  if (!isBillOf(membership, bill)) return cancelled;
  const paid = paidAmount(books.db, bill.id);
  const isUnused = !wasEverActive(membership) && !hasTrained(membership, paid);
  const bills = billedCycles(books.db, membership);
  if (!isUnused && !(mayUndoSale && isUndoneSale(membership, bills, bill.grand_total, paid))) return cancelled;
  const { id: credit_note_id } = takeBackBill(books, bill);
  return changeMembership(books, id, { metadata: { ...metadata, credit_note_id } });
}

/** The cycle that it enters has no bill. */
export function activate(books: Books, membership: Membership): Membership {
  const { id } = membership;
  if (isMembershipActive(membership)) return changeMembership(books, id, {});
  // Its only bill has been taken back, so it would run free of charge.
  if (isTakenBack(membership)) throw new Refusal(409, "membership.taken_back", "Please sell this membership anew.");
  const billing = billingOf(books.db, membership, billedCycles(books.db, membership));
  return changeMembership(books, id, {
    ...statusColumns("active"),
    ...enteringCycle(membership, reopenedCycle(membership, billing, lastBilled(books.db, membership))),
    activated_at: nowTimestamp(),
    active_since: today(),
  });
}
