import { voucherRules } from "#shared/documents/voucherTypes.ts";
import type { VoucherRow } from "#shared/records/index.ts";
import { localDay, nowTimestamp, today } from "#shared/time/dates.ts";
import { type Amount, toFixed2 } from "#shared/values/money.ts";
import { addAllocation, recalcVouchers } from "../../db/allocations.ts";
import { formColumns } from "../../db/columns.ts";
import { getNextDocNumber } from "../../db/documentNumbers.ts";
import { step, type Transaction } from "../../db/transaction.ts";

interface MoneyTaken {
  amount: Amount;
  mode?: string | null;
  reference_number?: string | null;
  /** One that the screen has reserved; the next by default. */
  reservedNumber?: string | null;
  userId: number | null;
  /** Now by default. */
  takenAt?: string | null;
}

const paymentStep = {
  logAs: "Unable to create payment for order",
  failure: "Error! Unable to process payment for order !",
};

/**
 * Turns the money taken with a voucher, if any, into a payment that is allocated to it in full, and brings the
 * voucher's paid amount up to date. The payment is queued itself, so it reaches the server even when the voucher
 * is deleted before its push. Resolves to the payment's id.
 */
export async function paymentFromVoucher(tx: Transaction, voucher: VoucherRow, taken: MoneyTaken) {
  const amount = toFixed2(taken.amount);
  if (amount <= 0) return void (await recalcVouchers(tx.db, [voucher.id]));

  const type = voucherRules[voucher.type].settledBy;
  const at = taken.takenAt || nowTimestamp();
  const stamps = { created_by: taken.userId, updated_by: taken.userId, created_at: at, updated_at: at };
  return step(tx, paymentStep, async () => {
    const id = await tx.nextId();
    const payment = {
      id,
      type,
      payment_number: taken.reservedNumber || (await getNextDocNumber(tx.db, type)),
      party_id: voucher.party_id,
      amount,
      mode: taken.mode || "cash",
      status: "close",
      reference_number: taken.reference_number,
      custom_attributes: voucher.custom_attributes || "{}",
      is_sample_data: voucher.is_sample_data,
      payment_date: localDay(at) || today(),
      ...stamps,
    };
    await tx.db("payment").insert(await formColumns(tx.db, "payment", payment));
    await addAllocation(tx, { voucher_id: voucher.id, payment_id: id, amount, ...stamps });
    await tx.queue("payment", id, "add", []);
    return id;
  });
}
