import { isRecord, recordsIn, without } from "#shared/json.ts";
import { subtractMoney, sumMoney, toNumber } from "#shared/money.ts";
import { paymentStatus, voucherRules } from "#shared/voucherTypes.ts";
import type { Books, Effect } from "../frame/books/books.ts";
import { findLiveRecord, type RecordData, type StoredRecord, withSyncColumns } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { announceDoubled } from "../notifications/notices.ts";

// An allocation travels inside both its voucher and its payment, but it belongs to the payment. A voucher that was
// edited on a terminal which had not yet heard of a payment therefore cannot take that payment away.
//
// Its `amount` is what the voucher needs of it. Where the payment was meant to settle more, `meant` keeps that figure for
// the day on which the voucher needs it.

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

/** What a payment was meant to settle, whatever its vouchers have needed of it. */
export const meantLinks = (db: Database, paymentId: number) =>
  allocationsBy(db, paymentId).map((link) => ({ ...link, amount: link.meant ?? link.amount }));

/** Lets a payment settle what it was meant for as its vouchers stand now. */
function allocateAgain(books: Books, paymentId: number, change = (link: Row) => link): void {
  const voucher_payment = meantLinks(books.db, paymentId).map(change);
  books.save("payment", { ...findLiveRecord(books.db, "payment", paymentId)?.data, voucher_payment });
}

/** Lets the payments of one voucher pay another instead. */
export function moveAllocations(books: Books, fromId: number, toId: number): void {
  const move = (link: Row) => (Number(link.voucher_id) === fromId ? { ...link, voucher_id: toId } : link);
  const paymentIds = new Set(allocationsOf(books.db, fromId).map((link) => Number(link.payment_id)));
  for (const paymentId of paymentIds) allocateAgain(books, paymentId, move);
}

/** The payment of an allocation that only sets its voucher off against another. */
export function setOffOf(db: Database, { payment_id }: Row) {
  const payment = findLiveRecord(db, "payment", payment_id)?.data;
  return payment && toNumber(payment.amount) === 0 ? payment : undefined;
}

/** Whether an allocation settles anything, as opposed to one whose voucher has no need of it yet. */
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
function isWrongWay(db: Database, { payment_id, voucher_id }: Row): boolean {
  const payment = findLiveRecord(db, "payment", payment_id)?.data;
  const type = findLiveRecord(db, "voucher", voucher_id)?.data.type;
  const isInvoice = type === "sales_invoice" || type === "purchase_invoice";
  return payment !== undefined && isInvoice && voucherRules[type].settledBy !== payment.type;
}

/**
 * The part of an allocation that its voucher still needs. Two counters that were apart may both have
 * taken the balance: the rest of the second payment is then an advance of its party.
 */
function neededPart(books: Books, link: Row, previous: readonly Row[]): number {
  const amount = toNumber(link.amount);
  const voucher = findLiveRecord(books.db, "voucher", link.voucher_id)?.data;
  if (!voucher) return amount;
  const needed = Math.max(openOn(books.db, voucher), 0);
  const isNew = previous.every(({ id }) => id !== link.id);
  if (needed < amount && isNew) announceDoubled(books, voucher, "More paid than due");
  return Math.min(amount, needed);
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
 * A voucher that needs money again, since a payment of it was lowered or deleted, takes it from a payment that was meant
 * for it. So it does not matter in which order the corrections of its payments arrive.
 */
function takeWhatWasMeant(books: Books, voucherId: number): void {
  const waiting = allocationsOf(books.db, voucherId).find(({ meant }) => meant);
  const voucher = findLiveRecord(books.db, "voucher", voucherId)?.data;
  if (waiting && voucher && openOn(books.db, voucher) > 0) allocateAgain(books, Number(waiting.payment_id));
}

/**
 * A voucher whose total is lowered may have been paid on another terminal meanwhile, and so may one that arrives or is
 * restored after its payments: the latest payments give way.
 */
export const returnExcess: Effect = (books, { id, state, data }) => {
  if (state !== "live") return;
  for (const link of moneyOn(books.db, id).toReversed())
    if (openOn(books.db, data) < 0 || isWrongWay(books.db, link)) allocateAgain(books, Number(link.payment_id));
  takeWhatWasMeant(books, id);
};

/**
 * A payment replaces its allocations; the vouchers that gain or lose one go out again with their new paid amount. What a
 * payment of 0 sets off is worked out from its vouchers.
 */
export function allocatePayment(
  settle: (books: Books, voucherId: number) => void,
  setOffLinks: (db: Database, links: Row[]) => Row[],
): Effect {
  return (books, { id, before, state, data, payload }) => {
    const { db } = books;
    const paid = toNumber(data.amount);
    if (state === "live" && !payload.voucher_payment && paid === toNumber(before?.data.amount)) return;
    const sent = state === "live" ? recordsIn(payload.voucher_payment ?? meantLinks(db, id)) : [];
    const settling = () => sent.filter(({ voucher_id }) => !isWrongWay(db, { payment_id: id, voucher_id }));
    const current = paid === 0 ? setOffLinks(db, sent) : withinAmount(settling(), paid);
    const previous = allocationsBy(db, id);
    db.run("DELETE FROM allocations WHERE payment_id = ?", id);
    for (const link of current) {
      const amount = paid === 0 ? link.amount : neededPart(books, link, previous);
      const meant = toNumber(amount) < toNumber(link.amount) ? link.amount : undefined;
      db.run(
        // Only another payment can still hold the id, and does not lose its own by that.
        "INSERT INTO allocations (id, payment_id, voucher_id, data) VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING",
        link.id,
        id,
        link.voucher_id,
        JSON.stringify({ ...without(link, ["voucher", "payment"]), payment_id: id, amount, meant }),
      );
    }
    for (const voucherId of new Set([...previous, ...current].map(({ voucher_id }) => Number(voucher_id)))) {
      books.touch("voucher", voucherId);
      takeWhatWasMeant(books, voucherId);
      settle(books, voucherId);
    }
  };
}

/** Money taken on a voucher may reach the server only inside that voucher. */
export const unpackPayments: Effect = (books, { payload }) => {
  for (const links of Map.groupBy(recordsIn(payload.voucher_payments), (link) => link.payment_id).values()) {
    const payment = links[0]?.payment;
    if (isRecord(payment)) books.saveIfUnknown("payment", { ...payment, voucher_payment: links });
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
