import { z } from "zod";
import { localDay, nowTimestamp } from "#shared/dates.ts";
import { subtractMoney, toFixed2 } from "#shared/money.ts";
import type { PaymentMode } from "#shared/records/index.ts";
import { voucherRules } from "#shared/voucherTypes.ts";
import type { Books } from "../frame/books/books.ts";
import { Refusal } from "../frame/refusal.ts";
import { paidAmount } from "./allocations.ts";
import { serverSeries } from "./series.ts";
import { type Entry, requireVoucher } from "./vouchers.ts";

export const paymentModeField = z.enum(["cash", "upi", "card"]);

export interface PaymentDraft extends Entry {
  voucherId: number;
  amount: number;
  mode: PaymentMode;
  reference?: string | null;
  /** YYYY-MM-DD; the day of `at` by default. */
  date?: string;
}

/** The one way for the server to take or refund money on a voucher. Refuses an amount beyond its balance. */
export function writePayment(books: Books, draft: PaymentDraft) {
  const { at = nowTimestamp(), series = serverSeries(books.db) } = draft;
  const voucher = requireVoucher(books, draft.voucherId);
  const amount = toFixed2(draft.amount);
  if (amount <= 0) throw new Refusal(422, "payment.amount", "Amount must be greater than zero.");
  if (amount > subtractMoney(voucher.grand_total, paidAmount(books.db, voucher.id))) {
    throw new Refusal(422, "payment.amount", "Paid amount cannot exceed total.");
  }

  const id = series.nextId();
  const type = voucherRules[voucher.type].settledBy;
  const stamps = { created_by: books.user.id, updated_by: books.user.id, created_at: at, updated_at: at };
  const payment = {
    id,
    type,
    payment_number: series.nextNumber(type),
    payment_date: draft.date ?? localDay(at),
    party_id: voucher.party_id,
    amount,
    mode: draft.mode,
    reference_number: draft.reference || null,
    balance: 0,
    status: "close",
    is_sample_data: voucher.is_sample_data,
    ...stamps,
    voucher_payment: [{ id: series.nextId(), voucher_id: voucher.id, payment_id: id, amount, ...stamps }],
  };
  books.save("payment", payment);
  return payment;
}
