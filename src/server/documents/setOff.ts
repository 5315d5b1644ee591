// An invoice that is taken back owes nothing more, and its credit notes refund no more than the invoice received. What
// never came in is set off between them: one payment of 0, allocated to all, leaves none with a balance.

import { voucherRules } from "#shared/documents/voucherTypes.ts";
import { terminalOfResourceId } from "#shared/sync/resourceIds.ts";
import { SERVER_TERMINAL } from "#shared/sync/terminals.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { recordsIn, without } from "#shared/values/json.ts";
import { subtractMoney, sumMoney, toNumber } from "#shared/values/money.ts";
import type { Books, Effect } from "../frame/books/books.ts";
import { isIdFromBeforeLoss } from "../frame/books/lostHistory.ts";
import { matching } from "../frame/books/matching.ts";
import { findLiveRecord, readRecord, selectRecords } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { announceDoubled } from "../notifications/notices.ts";
import { allocationsOf, moneyOn, openOn, paidAmount, presentPaymentAllocations, setOffOf } from "./allocations.ts";
import { enterPayment } from "./payments.ts";
import { type StoredVoucher, writeCreditNote } from "./vouchers.ts";

/** The payment that sets a voucher off against another. */
const setOffOn = (db: Database, voucherId: number) =>
  allocationsOf(db, voucherId).flatMap((part) => setOffOf(db, part) ?? [])[0];

/** Two invoices, or the vouchers of two parties, do not settle each other. */
function isNoteFor(invoice: StoredVoucher, note: StoredVoucher): boolean {
  const isOpposite = voucherRules[invoice.type].balance * voucherRules[note.type].balance < 0;
  return isOpposite && toNumber(note.party_id) === toNumber(invoice.party_id);
}

/** How an invoice and its credit notes settle each other, as far as no money has settled them. */
function setOffParts(db: Database, invoice: StoredVoucher, notes: readonly StoredVoucher[]) {
  let left = Math.max(openOn(db, invoice), 0);
  const parts = notes.map((note) => {
    const amount = isNoteFor(invoice, note) ? Math.min(left, Math.max(openOn(db, note), 0)) : 0;
    left = subtractMoney(left, amount);
    return { voucher_id: note.id, amount };
  });
  return [{ voucher_id: invoice.id, amount: sumMoney(parts.map(({ amount }) => amount)) }, ...parts];
}

/** Whether a set-off can be the server's own, which a terminal returns after a restore. */
const canBeLost = (db: Database, links: readonly Row[]) =>
  links.every(({ voucher_id }) => isIdFromBeforeLoss(db, voucher_id));

/**
 * The allocations of a set-off, as the balances of its vouchers stand now. The server works them out itself, or a payment
 * of 0 could settle anything.
 */
export function setOffLinks(db: Database, links: Row[]): Row[] {
  const [invoice, ...notes] = links.flatMap(
    (link) => readRecord<StoredVoucher>(db, "voucher", link.voucher_id, "live") ?? [],
  );
  // After a restore, one of them may still be missing.
  if (!invoice || notes.length < links.length - 1) return canBeLost(db, links) ? links : [];
  const settled = setOffParts(db, invoice, notes);
  return links.map((link, index) => ({ ...link, ...settled[index] }));
}

const CREDIT_NOTES = "type IS 'voucher' AND data ->> 'type' IN ('credit_note', 'sales_return')";
// The field takes several lines, and a copied number can end in a tab or a hard blank.
const NAMED_INVOICE = "lower(trim(data ->> 'reference', char(9, 10, 13, 32, 160)))";

export const creditNoteIndex = `CREATE INDEX records_credit_notes ON records (${NAMED_INVOICE}) WHERE ${CREDIT_NOTES}`;

/** The credit notes that name an invoice as their reference: the server's own, and those that were made by hand. */
function notesOf({ db }: Books, { id, voucher_number, party_id }: StoredVoucher): StoredVoucher[] {
  const naming = `SELECT seq FROM records INDEXED BY records_credit_notes WHERE ${CREDIT_NOTES} AND ${NAMED_INVOICE} = lower(?)`;
  const later = `seq IN (${naming}) AND id > ? AND state = 'live' AND data ->> 'party_id' = ? ORDER BY id`;
  return selectRecords(db, later, voucher_number, id, party_id).map(({ data }) => data as unknown as StoredVoucher);
}

/** How much of an invoice no credit note has taken back. */
const restOf = (invoice: StoredVoucher, notes: readonly StoredVoucher[]) =>
  subtractMoney(invoice.grand_total, sumMoney(notes.map(({ grand_total }) => grand_total)));

/**
 * What credit notes take off an invoice, each part with the time from which it counts, and the rest that none has taken
 * back. What was refunded of a note, or set off, is used up.
 */
export function creditsOn(books: Books, invoice: StoredVoucher) {
  const notes = notesOf(books, invoice);
  const credits = notes.map(({ id, grand_total, created_at, updated_at }) => ({
    created_at: updated_at ?? created_at,
    amount: subtractMoney(grand_total, paidAmount(books.db, id)),
  }));
  return { credits, rest: restOf(invoice, notes) };
}

/** Whether money went out on a credit note of an invoice. */
export const isRefunded = (books: Books, invoice: StoredVoucher) =>
  notesOf(books, invoice).some(({ id }) => moneyOn(books.db, id).length > 0);

/** While one desk is offline, another may credit or take back the same invoice. */
export const announceCreditedTwice: Effect = (books, { id, before, state, data }) => {
  if (before || state !== "live" || !data.reference) return;
  for (const invoice of matching<StoredVoucher>(books.db, "voucherNumber", String(data.reference))) {
    const notes = notesOf(books, invoice);
    const others = notes.filter((note) => note.id !== id);
    if (others.length > 0 && others.length < notes.length && restOf(invoice, others) <= 0)
      announceDoubled(books, { ...invoice }, "Credited twice");
  }
};

/** Sets an invoice and its credit notes off against each other, once: when all of it has been taken back. */
function setOff(books: Books, invoice: StoredVoucher, notes: StoredVoucher[]): void {
  const vouchers = [invoice, ...notes];
  const parts = setOffParts(books.db, invoice, notes);
  if (parts[0]?.amount === 0 || vouchers.some(({ id }) => setOffOn(books.db, id))) return;
  const reference = `Set off: ${vouchers.map(({ voucher_number }) => voucher_number).join(", ")}`;
  enterPayment(books, invoice, { amount: 0, mode: "cash", reference, parts });
}

/**
 * Takes back by a credit note what no other has taken back, and answers the last note. A server that was put back from a
 * backup may have its own from a terminal.
 */
export function takeBack(books: Books, invoice: StoredVoucher, columns: Partial<StoredVoucher> = {}): StoredVoucher {
  const notes = notesOf(books, invoice);
  const own = notes.find(({ id }) => terminalOfResourceId(id) === SERVER_TERMINAL);
  if (own) return own;
  const rest = restOf(invoice, notes);
  const note = (rest <= 0 && notes.at(-1)) || writeCreditNote(books, invoice, columns, rest);
  setOff(books, invoice, [...new Set([...notes, note])]);
  return note;
}

/** A cancelled booking that was paid needs a set-off only once its payment is deleted, since that never came in. */
function setOffBooking(books: Books, voucherId: number): void {
  const voucher = readRecord<StoredVoucher>(books.db, "voucher", voucherId, "live");
  if (!isFlagOn(voucher?.is_slot)) return;
  const number = voucher?.type === "credit_note" ? voucher.reference : voucher?.voucher_number;
  const issued = books.db.get<{ id: number }>("SELECT id FROM issued_numbers WHERE number = ?", number);
  const invoice = readRecord<StoredVoucher>(books.db, "voucher", issued?.id, "live");
  const notes = invoice ? notesOf(books, invoice) : [];
  if (invoice && restOf(invoice, notes) <= 0) setOff(books, invoice, notes);
}

/**
 * Brings a set-off in step with the money on its vouchers. What a terminal took on the invoice before it heard of the
 * credit note can then be refunded too.
 */
export function followSetOff(books: Books, voucherId: number): void {
  const { db } = books;
  const payment = setOffOn(db, voucherId);
  if (!payment) {
    setOffBooking(books, voucherId);
    return;
  }
  const parts = recordsIn(presentPaymentAllocations(db, payment).voucher_payment);
  const settled = setOffLinks(db, parts);
  if (settled.length === parts.length && parts.every((part, index) => part.amount === settled[index]?.amount)) return;
  books.save("payment", { ...payment, voucher_payment: settled });
}

/**
 * Whether a push would change a payment of 0, or make one of another. Only the server does that: the invoice would be owed
 * again and its note could be refunded, or a bill would be settled without money.
 */
export function changesSetOff(db: Database, { id, amount }: Row): boolean {
  const stored = findLiveRecord(db, "payment", id);
  return toNumber(amount) === 0 || (stored !== undefined && toNumber(stored.data.amount) === 0);
}

/** A new payment of 0 settles nothing either, unless the server gets its own again. */
export const withoutSetOff = (payment: Row, db: Database): Row =>
  toNumber(payment.amount) === 0 && !canBeLost(db, recordsIn(payment.voucher_payment))
    ? without(payment, ["voucher_payment"])
    : payment;
