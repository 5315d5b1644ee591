// Which bill belongs to which cycle, and what follows from its payments. Membership, bill and payment may arrive in
// any order, so each of them runs the same settlement.

import { activatesOnPayment, statusColumns } from "#shared/memberships/status.ts";
import { localDay, today } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { recordsIn } from "#shared/values/json.ts";
import { subtractMoney, sumMoney, toNumber } from "#shared/values/money.ts";
import { allocatedIn, moneyOn, moveAllocations, paidAmount, presentVoucher } from "../documents/allocations.ts";
import { creditsOn, followSetOff, isRefunded } from "../documents/setOff.ts";
import type { StoredVoucher } from "../documents/vouchers.ts";
import type { Books, Effect } from "../frame/books/books.ts";
import { matching } from "../frame/books/matching.ts";
import { findLiveRecord, type RecordData, readRecord } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { changeMembership, comingBack, findMembership, type Membership } from "./membership.ts";
import { type BillPart, lastEntry, type PaidOff, whenPaidOff } from "./paidOff.ts";

interface Link {
  voucher_id: number;
  membership_id: number;
  cycle_start: string;
  is_first: number;
  group_discount: number;
}

export function firstBillLink(db: Database, membershipId: number): Link | undefined {
  return db.get("SELECT * FROM membership_bills WHERE membership_id = ? AND is_first", membershipId);
}

export function billOfCycle(db: Database, membershipId: number, cycleStart: string): number | undefined {
  const sql = "SELECT voucher_id FROM membership_bills WHERE membership_id = ? AND cycle_start = ?";
  return db.get<Link>(sql, membershipId, cycleStart)?.voucher_id;
}

export function addLink(db: Database, link: Link): void {
  db.run(
    `INSERT INTO membership_bills (voucher_id, membership_id, cycle_start, is_first, group_discount)
     VALUES (:voucher_id, :membership_id, :cycle_start, :is_first, :group_discount) ON CONFLICT DO NOTHING`,
    link,
  );
}

/** A payment that is raised, or put on the bill, after its entry counts from that day on. Else its own date counts. */
function partOf({ db }: Books, { amount, meant, created_at, updated_at, payment_id }: Row): BillPart {
  const at = String(updated_at || created_at || "");
  const payment = findLiveRecord(db, "payment", payment_id)?.data;
  function dayOf(stamp: string): string {
    const isAsEntered = localDay(String(payment?.created_at)) === localDay(stamp);
    return (isAsEntered && localDay(String(payment?.payment_date))) || localDay(stamp);
  }
  const beganOn = dayOf(String(created_at || at));
  return { amount: toNumber(amount), meant: toNumber(meant ?? amount), at, cameOn: dayOf(at), beganOn };
}

/** What a bill has received, since when it is owed, and how it was paid off. */
function paymentOf(books: Books, bill: StoredVoucher) {
  const money = moneyOn(books.db, bill.id).map((part) => partOf(books, part));
  const { credits, rest } = creditsOn(books, bill);
  const notes = credits.map((part) => partOf(books, part));
  const owed = subtractMoney(bill.grand_total, sumMoney([paidAmount(books.db, bill.id), allocatedIn(credits)]));
  return {
    paid: allocatedIn(money),
    paid_at: lastEntry(money) || null,
    owed_since: owed > 0 ? localDay(bill.due_date ?? bill.voucher_date) || null : null,
    paidOff: whenPaidOff(bill, money, notes, rest, today()),
  };
}

/** What changes of a membership as one of its bills is paid off. */
function admitted(db: Database, membership: Membership, { is_first }: Link, payment: PaidOff): Partial<Membership> {
  const { paidOn, isGivenUp } = payment;
  // Giving up a debt after its cycle brings nobody back, who would then be billed anew.
  const cycleEnd = membership.bill_queue?.cycle_end_date;
  if (isGivenUp && cycleEnd && cycleEnd <= paidOn) return {};
  const back = comingBack(db, membership, payment);
  const activates = activatesOnPayment(membership.status, back.bill_queue ?? membership.bill_queue);
  return {
    ...back,
    ...(activates && statusColumns("active")),
    // A membership that was sent back after a restore is active already.
    ...((activates || (is_first && !membership.active_since)) && { active_since: paidOn }),
  };
}

/** Whether a voucher can be a membership's bill. A sale names its first one itself, and could name any invoice. */
export const isBillOf = ({ party_id }: Membership, bill: StoredVoucher | undefined): bill is StoredVoucher =>
  isFlagOn(bill?.is_subscription) && toNumber(bill?.party_id) === toNumber(party_id);

/** A membership shows the paid amount of the bill that was paid last, and turns active as a bill is paid off. */
export function settleBill(books: Books, voucherId: number): void {
  const { db } = books;
  const link = db.get<Link & { is_paid: number }>("SELECT * FROM membership_bills WHERE voucher_id = ?", voucherId);
  if (!link) return;
  const bill = readRecord<StoredVoucher>(db, "voucher", voucherId, "live");
  const { paidOff, paid = 0, paid_at = null, owed_since = null } = bill ? paymentOf(books, bill) : {};
  const update = "UPDATE membership_bills SET owed_since = ?, is_paid = ?, paid = ?, paid_at = ? WHERE voucher_id = ?";
  db.run(update, owed_since, Number(paidOff !== undefined), paid, paid_at, voucherId);

  const membership = findMembership(db, link.membership_id);
  if (!membership) return;
  const last = db.get<{ paid: number; paid_at: string }>(
    "SELECT paid, paid_at FROM membership_bills WHERE membership_id = ? AND paid > 0 ORDER BY paid_at DESC, voucher_id DESC",
    membership.id,
  );
  changeMembership(books, membership.id, {
    paid_amount: last?.paid ?? 0,
    last_paid_date: last?.paid_at ?? null,
    ...(paidOff && !link.is_paid && isBillOf(membership, bill) && admitted(db, membership, link, paidOff)),
  });
}

/**
 * What a desk took on a renewal before it heard that this was taken back pays the bill that its cycle has now. Money that
 * was refunded stays.
 */
export function passMoneyOn(books: Books, voucherId: number): void {
  const { db } = books;
  const renewal = db.get<Link>("SELECT * FROM renewals_taken_back WHERE voucher_id = ?", voucherId);
  const presentId = renewal && billOfCycle(db, renewal.membership_id, renewal.cycle_start);
  if (!presentId || moneyOn(db, voucherId).length === 0) return;
  const takenBack = readRecord<StoredVoucher>(db, "voucher", voucherId, "live");
  if (!takenBack || isRefunded(books, takenBack)) return;
  moveAllocations(books, voucherId, presentId);
  followSetOff(books, voucherId);
  settleBill(books, presentId);
}

/** A bill is counted again with each change of a credit note that names it, or named it before. */
export function settleCreditedBills(books: Books, ...notes: (Row | undefined)[]): void {
  const numbers = new Set(notes.flatMap((note) => (note?.reference ? String(note.reference) : [])));
  for (const number of numbers)
    for (const { id } of matching<StoredVoucher>(books.db, "voucherNumber", number)) settleBill(books, id);
}

/** The first bill is named by its membership. */
export const linkFirstBill: Effect = (books, { id, state, data, payload }) => {
  if (state === "purged") books.db.run("DELETE FROM membership_bills WHERE membership_id = ?", id);
  const [sent] = recordsIn(payload.subscription_vouchers ?? payload.subscription_voucher);
  const voucher_id = toNumber(sent?.voucher_id);
  if (!voucher_id) return;
  const link = firstBillLink(books.db, id);
  if (link && data.status !== "pending") return;
  if (link) {
    // After a restore, a terminal that had not heard of the payment may return its copy later than that.
    books.db.run("UPDATE membership_bills SET is_paid = 0 WHERE voucher_id = ?", link.voucher_id);
  } else {
    const [cycle_start, group_discount] = [localDay(String(data.start_date)), toNumber(sent?.group_discount_amount)];
    addLink(books.db, { voucher_id, membership_id: id, cycle_start, is_first: 1, group_discount });
  }
  settleBill(books, link?.voucher_id ?? voucher_id);
};

/** Only the newest bill travels with its link. The older ones have come by the vouchers' own feed. */
export function presentBills(db: Database, { id }: RecordData): Row {
  // CROSS keeps SQLite from starting at the vouchers.
  const links = db.all<Row & { voucher_id: number }>(
    `SELECT voucher_id, membership_id AS subscription_id, group_discount AS group_discount_amount,
       data ->> 'voucher_number' AS voucher_number, data ->> 'voucher_date' AS bill_date,
       data ->> 'created_by' AS created_by, data ->> 'updated_by' AS updated_by
     FROM membership_bills CROSS JOIN records ON type = 'voucher' AND id = voucher_id AND state = 'live'
     WHERE membership_id = ? ORDER BY is_first DESC, voucher_id`,
    id,
  );
  const newest = links.at(-1);
  const bill = newest && findLiveRecord(db, "voucher", newest.voucher_id);
  if (bill) newest.voucher = presentVoucher(db, bill);
  return { subscription_vouchers: links };
}
