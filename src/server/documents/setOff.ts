// An invoice that is taken back owes nothing more, and its credit note refunds no more than the invoice received. What
// never came in is set off between the two: one payment of 0, allocated to both, leaves neither with a balance.
import { isFlagOn } from "#shared/flags.ts";
import { recordsIn } from "#shared/json.ts";
import { subtractMoney, sumMoney, toNumber } from "#shared/money.ts";
import { terminalOfResourceId } from "#shared/resourceIds.ts";
import { SERVER_TERMINAL } from "#shared/terminals.ts";
import type { Books } from "../frame/books/books.ts";
import { findLiveRecord, readRecord, selectRecords } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { allocationsOf, presentPaymentAllocations } from "./allocations.ts";
import { enterPayment } from "./payments.ts";
import { requireVoucher, type StoredVoucher, writeCreditNote } from "./vouchers.ts";

function setOffOf(db: Database, { payment_id }: Row) {
  const payment = findLiveRecord(db, "payment", payment_id)?.data;
  return payment && toNumber(payment.amount) === 0 ? payment : undefined;
}

/** The payment that sets a voucher off against another. */
const setOffOn = (db: Database, voucherId: number) =>
  allocationsOf(db, voucherId).flatMap((part) => setOffOf(db, part) ?? [])[0];

/** A voucher's allocations, without what was only set off. */
export function moneyOn(db: Database, voucherId: number): Row[] {
  return allocationsOf(db, voucherId).filter((part) => !setOffOf(db, part));
}

/** The amount to set off: the lesser of what money has left open on an invoice and on its credit note. */
function unsettled(db: Database, vouchers: readonly StoredVoucher[]): number {
  const balances = vouchers.map(({ id, grand_total }) =>
    subtractMoney(grand_total, sumMoney(moneyOn(db, id).map(({ amount }) => toNumber(amount)))),
  );
  return Math.max(Math.min(...balances), 0);
}

/** The credit note that took an invoice back. A server that was put back from a backup may have it from a terminal. */
function noteOf(books: Books, invoice: StoredVoucher): StoredVoucher | undefined {
  const { id, voucher_number, grand_total } = invoice;
  const later = `type = 'voucher' AND id > ? AND state = 'live' AND data ->> 'type' = 'credit_note'
    AND data ->> 'reference' = ? AND data ->> 'grand_total' = ?`;
  const notes = selectRecords(books.db, later, id, voucher_number, grand_total);
  const own = notes.find((note) => terminalOfResourceId(note.id) === SERVER_TERMINAL);
  return own && requireVoucher(books, own.id);
}

/** Sets an invoice and its credit note off against each other, as far as no money has settled them. */
function setOff(books: Books, invoice: StoredVoucher, note: StoredVoucher): void {
  const amount = unsettled(books.db, [invoice, note]);
  if (amount === 0) return;
  const reference = `Set off: ${invoice.voucher_number}, ${note.voucher_number}`;
  const parts = [invoice.id, note.id].map((voucher_id) => ({ voucher_id, amount }));
  enterPayment(books, invoice, { amount: 0, mode: "cash", reference, parts });
}

/** Takes an invoice back by a credit note, unless it has one. */
export function takeBack(books: Books, invoice: StoredVoucher, columns: Partial<StoredVoucher> = {}): StoredVoucher {
  const existing = noteOf(books, invoice);
  if (existing) return existing;
  const note = writeCreditNote(books, invoice, columns);
  setOff(books, invoice, note);
  return note;
}

/** A cancelled booking that was paid needs a set-off only once its payment is deleted, since that never came in. */
function setOffBooking(books: Books, voucherId: number): void {
  const voucher = readRecord<StoredVoucher>(books.db, "voucher", voucherId, "live");
  if (!isFlagOn(voucher?.is_slot)) return;
  const number = voucher?.type === "credit_note" ? voucher.reference : voucher?.voucher_number;
  const issued = books.db.get<{ id: number }>("SELECT id FROM issued_numbers WHERE number = ?", number);
  const invoice = readRecord<StoredVoucher>(books.db, "voucher", issued?.id, "live");
  const note = invoice && noteOf(books, invoice);
  if (note && !setOffOn(books.db, invoice.id) && !setOffOn(books.db, note.id)) setOff(books, invoice, note);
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
  const vouchers = parts.flatMap((part) => readRecord<StoredVoucher>(db, "voucher", part.voucher_id, "live") ?? []);
  // After a restore, one of the two may still be missing.
  if (vouchers.length < 2) return;
  const amount = unsettled(db, vouchers);
  if (parts.every((part) => part.amount === amount)) return;
  books.save("payment", { ...payment, voucher_payment: parts.map((part) => ({ ...part, amount })) });
}
