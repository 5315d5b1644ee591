// An invoice that is taken back owes nothing more, and its credit note refunds no more than the invoice received. What
// never came in is set off between the two: one payment of 0, allocated to both, leaves neither with a balance.
import { isRecord } from "#shared/json.ts";
import { subtractMoney, sumMoney, toNumber } from "#shared/money.ts";
import type { Books } from "../frame/books/books.ts";
import { findLiveRecord } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { allocationsOf, presentPaymentAllocations } from "./allocations.ts";
import { enterPayment } from "./payments.ts";
import { requireVoucher, type StoredVoucher, writeCreditNote } from "./vouchers.ts";

function setOffOf(db: Database, { payment_id }: Row) {
  const payment = findLiveRecord(db, "payment", payment_id)?.data;
  return payment && toNumber(payment.amount) === 0 ? payment : undefined;
}

/** A voucher's allocations, without what was only set off. */
export function moneyOn(db: Database, voucherId: number): Row[] {
  return allocationsOf(db, voucherId).filter((part) => !setOffOf(db, part));
}

/** What of two vouchers no money has settled, on whichever side that is less. */
function unsettled(books: Books, voucherIds: readonly number[]): number {
  const balances = voucherIds.map((id) => {
    const money = sumMoney(moneyOn(books.db, id).map(({ amount }) => toNumber(amount)));
    return subtractMoney(requireVoucher(books, id).grand_total, money);
  });
  return Math.max(Math.min(...balances), 0);
}

/** Takes an invoice back by a credit note of today. */
export function takeBack(books: Books, invoice: StoredVoucher, columns: Partial<StoredVoucher> = {}): StoredVoucher {
  const note = writeCreditNote(books, invoice, columns);
  const amount = unsettled(books, [invoice.id, note.id]);
  if (amount > 0) {
    const reference = `Set off: ${invoice.voucher_number}, ${note.voucher_number}`;
    const parts = [invoice.id, note.id].map((voucher_id) => ({ voucher_id, amount }));
    enterPayment(books, invoice, { amount: 0, mode: "cash", reference, parts });
  }
  return note;
}

/** Money that a terminal took before it heard of the credit note can be refunded too. */
export function followSetOff(books: Books, voucherId: number): void {
  const { db } = books;
  const payment = allocationsOf(db, voucherId).flatMap((part) => setOffOf(db, part) ?? [])[0];
  const parts = payment ? [presentPaymentAllocations(db, payment).voucher_payment].flat().filter(isRecord) : [];
  if (!payment || parts.length < 2) return;
  const amount = unsettled(
    books,
    parts.map((part) => Number(part.voucher_id)),
  );
  if (parts.every((part) => part.amount === amount)) return;
  books.save("payment", { ...payment, voucher_payment: parts.map((part) => ({ ...part, amount })) });
}
