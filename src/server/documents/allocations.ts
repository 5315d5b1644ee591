import { paymentStatus, voucherRules } from "#shared/documents/voucherTypes.ts";
import { isRecord, recordsIn, without } from "#shared/values/json.ts";
import { subtractMoney, sumMoney, toNumber } from "#shared/values/money.ts";
import type { Books, Effect } from "../frame/books/books.ts";
import { findLiveRecord, type RecordData, type StoredRecord, withSyncColumns } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { announceDoubled } from "../notifications/notices.ts";

// An allocation travels inside both its voucher and its payment, but it belongs to the payment. A voucher that was
// edited on a terminal which had not yet heard of a payment therefore cannot take that payment away.
//
// Its `amount` is what it settles now, `meant` what the payment was meant to settle, and `since` the stamp from which it
// counts. Rows of earlier versions may lack the last two.

export const allocationTables = `
  CREATE TABLE allocations (
    id INTEGER PRIMARY KEY,
    payment_id INTEGER NOT NULL,
    voucher_id INTEGER NOT NULL,
    data TEXT NOT NULL
  );
  CREATE INDEX allocations_payment ON allocations (payment_id);
  CREATE INDEX allocations_voucher ON allocations (voucher_id);`;

function selectAllocations(db: Database, condition: string, id: number): Row[] {
  return db
    .all<{ data: string }>(`SELECT data FROM allocations WHERE ${condition} ORDER BY id`, id)
    .map(({ data }) => JSON.parse(data));
}

export function allocationsOf(db: Database, voucherId: number): Row[] {
  return selectAllocations(db, "voucher_id = ?", voucherId);
}

export function allocationsBy(db: Database, paymentId: number): Row[] {
  return selectAllocations(db, "payment_id = ?", paymentId);
}

export const allocatedIn = (links: readonly Row[]) => sumMoney(links.map(({ amount }) => toNumber(amount)));

export const meantOf = ({ amount, meant }: Row) => toNumber(meant ?? amount);

/** What a payment was meant to settle, whatever its vouchers have needed of it. */
export const meantLinks = (db: Database, paymentId: number) =>
  allocationsBy(db, paymentId).map((link) => ({ ...link, amount: meantOf(link) }));

/** A payment of 0 sets vouchers off against each other. */
const isSetOff = ({ amount }: Row) => toNumber(amount) === 0;

export function setOffOf(db: Database, { payment_id }: Row) {
  const payment = findLiveRecord(db, "payment", payment_id)?.data;
  return payment && isSetOff(payment) ? payment : undefined;
}

/** Whether an allocation settles something. One of a set-off may be 0, and counts all the same. */
export const isNeeded = ({ amount, meant }: Row) => !meant || toNumber(amount) > 0;

/** A voucher's allocations, without what was only set off. */
export function moneyOn(db: Database, voucherId: number): Row[] {
  return allocationsOf(db, voucherId).filter((part) => isNeeded(part) && !setOffOf(db, part));
}

export function paidAmount(db: Database, voucherId: number): number {
  return allocatedIn(allocationsOf(db, voucherId));
}

/** What no money has settled of a voucher; below 0 if it was lowered. */
export function openOn(db: Database, { id, grand_total }: { id: number; grand_total?: unknown }): number {
  return subtractMoney(toNumber(grand_total), allocatedIn(moneyOn(db, id)));
}

/**
 * Money that goes out pays no customer's invoice, and money that comes in no supplier's. Other vouchers may be settled
 * either way: earlier versions refunded a sales return with a payment in.
 */
function isWrongWay(payment: RecordData, { type }: RecordData): boolean {
  const isInvoice = type === "sales_invoice" || type === "purchase_invoice";
  return isInvoice && voucherRules[type].settledBy !== payment.type;
}

function changeAllocation(books: Books, link: Row): void {
  const sql = "UPDATE allocations SET voucher_id = ?, data = ? WHERE id = ?";
  books.db.run(sql, link.voucher_id, JSON.stringify(link), link.id);
  books.touch("payment", Number(link.payment_id));
}

/**
 * Shares a voucher's total out among the money that was meant for it, the earliest first. What it has no need of is an
 * advance of the party until it needs it again. So it does not matter in which order corrections, or the payments of
 * counters that were apart, arrive. Says whether anything has changed.
 */
function shareOut(books: Books, voucherId: number): boolean {
  const voucher = findLiveRecord(books.db, "voucher", voucherId)?.data;
  if (!voucher) return false;
  let open = Math.max(toNumber(voucher.grand_total), 0);
  let hasChanged = false;
  for (const link of allocationsOf(books.db, voucherId).toSorted((a, b) => toNumber(a.since) - toNumber(b.since))) {
    const payment = findLiveRecord(books.db, "payment", link.payment_id)?.data;
    if (!payment || isSetOff(payment)) continue;
    const amount = isWrongWay(payment, voucher) ? 0 : Math.min(open, meantOf(link));
    open = subtractMoney(open, amount);
    if (amount === toNumber(link.amount)) continue;
    changeAllocation(books, { ...link, amount, meant: meantOf(link) });
    hasChanged = true;
  }
  return hasChanged;
}

/** What follows from a new paid amount of a voucher. */
type Settle = (books: Books, voucherId: number) => void;

/** The total of a voucher may have changed, or payments may have arrived before it or while it was deleted. */
export const shareTotal =
  (settle: Settle): Effect =>
  (books, { id, state }) => {
    if (state === "live" && shareOut(books, id)) settle(books, id);
  };

/** Lets the payments of one voucher pay another instead. What was only set off stays. */
export function moveAllocations(books: Books, fromId: number, toId: number): void {
  for (const link of allocationsOf(books.db, fromId))
    if (!setOffOf(books.db, link)) changeAllocation(books, { ...link, voucher_id: toId });
  shareOut(books, toId);
}

/** No terminal allocates more than a payment's amount. What exceeds it is made up, and settles nothing. */
function withinAmount(links: Row[], amount: number): Row[] {
  let left = amount;
  return links.map((link) => {
    const part = Math.min(toNumber(link.amount), left);
    left = subtractMoney(left, part);
    return { ...link, amount: part };
  });
}

/**
 * A payment replaces its allocations; the vouchers that gain or lose one go out again with their new paid amount. What a
 * payment of 0 sets off is worked out from its vouchers.
 */
export function allocatePayment(settle: Settle, setOffLinks: (db: Database, links: Row[]) => Row[]): Effect {
  return (books, { id, before, state, data, payload }) => {
    const { db } = books;
    const paid = toNumber(data.amount);
    if (state === "live" && !payload.voucher_payment && paid === toNumber(before?.data.amount)) return;
    const sent = state === "live" ? recordsIn(payload.voucher_payment ?? meantLinks(db, id)) : [];
    const current = isSetOff(data) ? setOffLinks(db, sent) : withinAmount(sent, paid);
    const previous = new Map(allocationsBy(db, id).map((link) => [Number(link.voucher_id), link]));
    db.run("DELETE FROM allocations WHERE payment_id = ?", id);
    for (const link of current) {
      const earlier = previous.get(Number(link.voucher_id));
      const meant = toNumber(link.amount);
      // One that is raised steps behind the others.
      const since = earlier && meant <= meantOf(earlier) ? earlier.since : books.stamp;
      db.run(
        // Only another payment can still hold the id, and does not lose its own by that.
        "INSERT INTO allocations (id, payment_id, voucher_id, data) VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING",
        link.id,
        id,
        link.voucher_id,
        JSON.stringify({ ...without(link, ["voucher", "payment"]), payment_id: id, meant, since }),
      );
    }
    for (const voucherId of new Set([...previous.keys(), ...current.map(({ voucher_id }) => Number(voucher_id))])) {
      books.touch("voucher", voucherId);
      shareOut(books, voucherId);
      settle(books, voucherId);
    }
    for (const { voucher_id, amount, meant } of allocationsBy(db, id)) {
      const voucher = findLiveRecord(db, "voucher", voucher_id)?.data;
      const isShort = toNumber(amount) < toNumber(meant) && !previous.has(Number(voucher_id));
      if (voucher && isShort && !isWrongWay(data, voucher)) announceDoubled(books, voucher, "More paid than due");
    }
  };
}

/** Money taken on a voucher may reach the server only inside that voucher. */
export const unpackPayments: Effect = (books, { payload }) => {
  for (const links of Map.groupBy(recordsIn(payload.voucher_payments), (link) => link.payment_id).values()) {
    const payment = links[0]?.payment;
    // A set-off counts only as a whole, so it comes by itself.
    if (isRecord(payment) && toNumber(payment.amount) !== 0)
      books.saveIfUnknown("payment", { ...payment, voucher_payment: links });
  }
};

/** A deleted voucher keeps its allocations for the day it is restored, but its payments stop showing them. */
export const followVoucherState: Effect = (books, { id, before, state }) => {
  if (!before || before.state === state) return;
  for (const link of allocationsOf(books.db, id)) books.touch("payment", Number(link.payment_id));
  if (state === "purged") books.db.run("DELETE FROM allocations WHERE voucher_id = ?", id);
};

export function presentVoucherPayments(db: Database, voucher: RecordData): Row {
  const links = allocationsOf(db, voucher.id).filter(isNeeded);
  const paid = allocatedIn(links);
  return {
    paid_amount: paid,
    is_paid: Number(paymentStatus(toNumber(voucher.grand_total), paid) === "Paid"),
    voucher_payments: links.map((link) => {
      const payment = findLiveRecord(db, "payment", link.payment_id);
      return { ...link, payment: payment && withSyncColumns(payment) };
    }),
  };
}

/** A voucher as terminals pull it. */
export function presentVoucher(db: Database, voucher: StoredRecord): Row {
  return { ...withSyncColumns(voucher), ...presentVoucherPayments(db, voucher.data) };
}

export function presentPaymentAllocations(db: Database, payment: RecordData): Row {
  const voucherIsGone = "EXISTS (SELECT 1 FROM records WHERE type = 'voucher' AND id = voucher_id AND state <> 'live')";
  return {
    voucher_payment: selectAllocations(db, `payment_id = ? AND NOT ${voucherIsGone}`, payment.id).filter(isNeeded),
  };
}
