import { z } from "zod";
import { voucherRules } from "#shared/documents/voucherTypes.ts";
import type { PaymentMode } from "#shared/records/index.ts";
import { localDay, nowTimestamp } from "#shared/time/dates.ts";
import { subtractMoney, toFixed2 } from "#shared/values/money.ts";
import type { Books } from "../frame/books/books.ts";
import { Refusal } from "../frame/refusal.ts";
import { paidAmount } from "./allocations.ts";
import { serverSeries } from "./series.ts";
import { type Entry, requireVoucher, type StoredVoucher } from "./vouchers.ts";

export const paymentModeField = z.enum(["cash", "upi", "card"]);

export interface PaymentDraft extends Entry {
  voucherId: number;
  amount: number;
  mode: PaymentMode;
  reference?: string | null;
  /** YYYY-MM-DD; the day of `at` by default. */
  date?: string;
}

interface PaymentEntry extends Omit<PaymentDraft, "voucherId"> {
  parts: { voucher_id: number; amount: number }[];
}

/** Stores a payment of the voucher's party as it is given. */
export function enterPayment(books: Books, voucher: StoredVoucher, entry: PaymentEntry) {
  const { at = nowTimestamp(), series = serverSeries(books.db), amount, parts } = entry;
  const id = series.nextId();
  const type = voucherRules[voucher.type].settledBy;
  const stamps = { created_by: books.user.id, updated_by: books.user.id, created_at: at, updated_at: at };
  const payment = {
    id,
    type,
    // A day has no more than ten thousand numbers, but years of paid bills may be imported on it.
    payment_number: series.nextNumber(type, at),
    payment_date: entry.date ?? localDay(at),
    party_id: voucher.party_id,
    amount,
    mode: entry.mode,
    reference_number: entry.reference || null,
    balance: 0,
    status: "close",
    is_sample_data: voucher.is_sample_data,
    ...stamps,
    voucher_payment: parts.map((part) => ({ id: series.nextId(), ...part, payment_id: id, ...stamps })),
  };
  books.save("payment", payment);
  return payment;
}

/** The one way for the server to take or refund money on a voucher. Refuses an amount beyond its balance. */
export function writePayment(books: Books, draft: PaymentDraft) {
  const voucher = requireVoucher(books, draft.voucherId);
  const amount = toFixed2(draft.amount);
  if (amount <= 0) throw new Refusal(422, "payment.amount", "Amount must be greater than zero.");
  if (amount > subtractMoney(voucher.grand_total, paidAmount(books.db, voucher.id))) {
    throw new Refusal(422, "payment.amount", "Paid amount cannot exceed total.");
  }
  return enterPayment(books, voucher, { ...draft, amount, parts: [{ voucher_id: voucher.id, amount }] });
}
