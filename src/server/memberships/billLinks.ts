// Which bill belongs to which cycle, and what follows from its payments. Membership, bill and payment may arrive in
// any order, so each of them runs the same settlement.
import { addDays, localDay, today } from "#shared/dates.ts";
import { isFlagOn } from "#shared/flags.ts";
import { parseRecord, recordsIn } from "#shared/json.ts";
import { activatesOnPayment, statusColumns } from "#shared/memberships/status.ts";
import { subtractMoney, sumMoney, toNumber } from "#shared/money.ts";
import { terminalOfResourceId } from "#shared/resourceIds.ts";
import { SERVER_TERMINAL } from "#shared/terminals.ts";
import { paymentStatus } from "#shared/voucherTypes.ts";
import { allocatedIn, moneyOn, moveAllocations, paidAmount, presentVoucher } from "../documents/allocations.ts";
import { creditsOn } from "../documents/setOff.ts";
import type { StoredVoucher } from "../documents/vouchers.ts";
import type { Books, Effect } from "../frame/books/books.ts";
import { lostUntil } from "../frame/books/lostHistory.ts";
import { matching } from "../frame/books/matching.ts";
import { findLiveRecord, type RecordData, readRecord } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import {
  billCount,
  billingOf,
  changeMembership,
  findMembership,
  type Membership,
  startingOn,
  wasEverActive,
} from "./membership.ts";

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

function addLink(db: Database, link: Link): void {
  db.run(
    `INSERT INTO membership_bills (voucher_id, membership_id, cycle_start, is_first, group_discount)
     VALUES (:voucher_id, :membership_id, :cycle_start, :is_first, :group_discount) ON CONFLICT DO NOTHING`,
    link,
  );
}

/**
 * Whether the first cycle ran out before it was paid. One that was over when it was entered was meant to be. A renewal
 * shows that it was paid: after a restore, a terminal can return that bill before the payment.
 */
function hasPassedUnpaid(db: Database, membership: Membership, paidOn: string): boolean {
  const { id, status, created_at, bill_queue: cycle } = membership;
  if (wasEverActive(membership) || status === "cancelled" || !cycle || billCount(db, id) > 1) return false;
  return localDay(created_at) < cycle.cycle_end_date && cycle.cycle_end_date <= paidOn;
}

/** From when a part of the money or a credit note counts. One that was raised counts from then on. */
const countsFrom = (part: Row | undefined) => String(part?.updated_at || part?.created_at || "");

/** The day on which it came: the date of a payment that was entered later, unless the bill got its part later still. */
function dayOf({ db }: Books, part: Row | undefined): string {
  const payment = findLiveRecord(db, "payment", part?.payment_id)?.data;
  const day = localDay(countsFrom(part));
  const isPartOfEntry = localDay(String(payment?.created_at)) === day;
  return (isPartOfEntry && localDay(String(payment?.payment_date))) || day;
}

const inOrder = (parts: Row[], at = countsFrom) => parts.toSorted((a, b) => (at(a) < at(b) ? -1 : 1));

const isPaidWith = ({ grand_total }: StoredVoucher, amount: number) => paymentStatus(grand_total, amount) === "Paid";

/** The payment or credit note that paid a bill off. A counter that had not heard of it may have taken money since. */
const payingOff = (bill: StoredVoucher, parts: Row[]) =>
  parts.find((_, index) => {
    const taken = parts.slice(0, index + 1).map(({ amount, meant }) => toNumber(meant ?? amount));
    return isPaidWith(bill, sumMoney(taken));
  });

/**
 * How a bill has been paid. An issued bill never changes, so a desk lowers it by a credit note: what that leaves is then
 * the price, unless nothing is left to pay for. But if half of the bill or more is credited, a note that comes after the
 * money may be there to give an advance back, and pays nothing off.
 */
function paymentOf(books: Books, bill: StoredVoucher) {
  const money = inOrder(moneyOn(books.db, bill.id));
  const { credits, rest } = creditsOn(books, bill);
  const isWithoutNotes = rest <= 0 || isPaidWith(bill, allocatedIn(money));
  const parts = isWithoutNotes ? money : inOrder([...money, ...credits]);
  const last = payingOff(bill, parts);
  const lastMoney = countsFrom(money.at(-1));
  const isAdvanceBack = countsFrom(last) > lastMoney && 2 * rest <= toNumber(bill.grand_total);
  const dayCame = (part: Row | undefined) => dayOf(books, part);
  const owes = !isPaidWith(bill, sumMoney([paidAmount(books.db, bill.id), allocatedIn(credits)]));
  return {
    paid: allocatedIn(money),
    paid_at: lastMoney || null,
    is_paid: Number(isPaidWith(bill, allocatedIn(parts)) && !isAdvanceBack),
    owed_since: owes ? localDay(bill.due_date ?? bill.voucher_date) || null : null,
    paidOffAt: countsFrom(last) || bill.created_at,
    cameOn: dayCame(payingOff(bill, inOrder(parts, dayCame))),
  };
}

type Payment = ReturnType<typeof paymentOf>;

/** What changes of a membership as one of its bills is paid off. */
function admitted(db: Database, membership: Membership, { is_first }: Link, { paid_at, paidOffAt, cameOn }: Payment) {
  // The day of the payment, not of its arrival; but a terminal's clock may be ahead.
  const day = localDay(paidOffAt);
  const paidOn = day && day < today() ? day : today();
  // A debt that is given up after its cycle brings nobody back, who would then be billed anew.
  const cycleEnd = membership.bill_queue?.cycle_end_date;
  if (paid_at && localDay(paid_at) < paidOn && cycleEnd && cycleEnd <= paidOn) return {};
  const startsOn = cameOn && cameOn < paidOn ? cameOn : paidOn;
  const begun: Partial<Membership> =
    paid_at && hasPassedUnpaid(db, membership, startsOn)
      ? startingOn(db, membership, startsOn, billingOf(db, membership, 1))
      : {};
  const activates = activatesOnPayment(membership.status, begun.bill_queue ?? membership.bill_queue);
  return {
    ...begun,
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
  const payment = bill && paymentOf(books, bill);
  const { owed_since = null, is_paid = 0, paid = 0, paid_at = null } = payment ?? {};
  const update = "UPDATE membership_bills SET owed_since = ?, is_paid = ?, paid = ?, paid_at = ? WHERE voucher_id = ?";
  db.run(update, owed_since, is_paid, paid, paid_at, voucherId);

  const membership = findMembership(db, link.membership_id);
  if (!membership) return;
  const last = db.get<{ paid: number; paid_at: string }>(
    "SELECT paid, paid_at FROM membership_bills WHERE membership_id = ? AND paid > 0 ORDER BY paid_at DESC, voucher_id DESC",
    membership.id,
  );
  changeMembership(books, membership.id, {
    paid_amount: last?.paid ?? 0,
    last_paid_date: last?.paid_at ?? null,
    ...(payment?.is_paid && !link.is_paid && isBillOf(membership, bill) && admitted(db, membership, link, payment)),
  });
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
  if (link && data.status === "pending") {
    // After a restore, a terminal that had not heard of the payment may return its copy later than that.
    books.db.run("UPDATE membership_bills SET is_paid = 0 WHERE voucher_id = ?", link.voucher_id);
    settleBill(books, link.voucher_id);
  }
  if (link) return;
  const group_discount = toNumber(sent?.group_discount_amount);
  addLink(books.db, {
    voucher_id,
    membership_id: id,
    cycle_start: localDay(String(data.start_date)),
    is_first: 1,
    group_discount,
  });
  settleBill(books, voucher_id);
};

/** How many days before its cycle a renewal may have been raised. */
const LONGEST_LEAD_DAYS = 31;

/**
 * Whether a bill that a terminal sends can be a renewal that the server made and lost. No other one may name a cycle. The
 * cycle tells it, since whoever makes up a bill chooses its id too.
 */
function isLostRenewal(db: Database, { id, metadata }: RecordData): boolean {
  const until = lostUntil(db);
  if (!until || terminalOfResourceId(id) !== SERVER_TERMINAL) return false;
  return String(parseRecord(metadata)?.cycle_start) <= addDays(localDay(until), LONGEST_LEAD_DAYS);
}

/**
 * Whether these are two renewals for one cycle, which the server billed again after it had lost the first. Any other
 * second bill of a cycle is made up, and must not push the true one out of the books.
 */
function isBilledTwice(db: Database, membershipId: number, billIds: number[]): boolean {
  const firstBillId = firstBillLink(db, membershipId)?.voucher_id;
  return billIds.every((id) => terminalOfResourceId(id) === SERVER_TERMINAL && id !== firstBillId);
}

/**
 * A renewal names its membership and cycle itself. A server that was put back from a backup may bill a cycle again
 * before a terminal returns the lost bill: then the earlier of the two stays, and takes over the other's payments.
 */
export function linkRenewal(books: Books, bill: RecordData): void {
  const { membership_id, cycle_start } = parseRecord(bill.metadata) ?? {};
  if (typeof membership_id !== "number" || typeof cycle_start !== "string") return;
  const twinId = billOfCycle(books.db, membership_id, cycle_start) ?? bill.id;
  const [keptId, droppedId] = [Math.min(twinId, bill.id), Math.max(twinId, bill.id)];
  if (keptId !== droppedId && !isBilledTwice(books.db, membership_id, [keptId, droppedId])) return;
  if (keptId !== droppedId) books.db.run("DELETE FROM membership_bills WHERE voucher_id = ?", droppedId);
  const group_discount = subtractMoney(toNumber(bill.subtotal), toNumber(bill.grand_total));
  addLink(books.db, { voucher_id: keptId, membership_id, cycle_start, is_first: 0, group_discount });
  settleBill(books, keptId);
  if (keptId === droppedId) return;
  moveAllocations(books, droppedId, keptId);
  books.purge("voucher", droppedId);
}

export const followBill: Effect = (books, { id, state, data, before }) => {
  if (!isFlagOn(data.is_subscription ?? before?.data.is_subscription))
    return settleCreditedBills(books, before?.data, data);
  // No screen deletes a membership's bill.
  if (state === "deleted") return books.restoreIfDeleted("voucher", id);
  if (state === "live" && before?.state !== "live" && isLostRenewal(books.db, data)) linkRenewal(books, data);
  settleBill(books, id);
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
