import type { Knex } from "knex";
import type { PaymentRow, VoucherGraph, VoucherRow } from "#shared/records/index.ts";
import { type Amount, subtractMoney, toFixed2, toNumber, toPaise } from "#shared/values/money.ts";
import { removeAllocations } from "../../db/allocations.ts";
import { deleteRecord } from "../../db/records.ts";
import type { Transaction } from "../../db/transaction.ts";
import { Refusal } from "../frame/operation.ts";
import { livePayments, liveVouchers, readVoucherGraph } from "../vouchers/voucherGraph.ts";

/** An amount of money that changes hands, in whole paise. */
export function positiveAmount(value: Amount): number {
  const amount = typeof value === "number" || typeof value === "string" ? toFixed2(value) : 0;
  if (amount <= 0) throw new Error("The amount must be a number above zero");
  if (!Number.isSafeInteger(toPaise(amount))) throw new Error("The amount is too large");
  return amount;
}

/** Money taken on a voucher goes to that voucher alone, so it cannot be more than the voucher has open. */
export function requireWithinBalance({ grand_total, paid_amount }: VoucherRow, amount: number): void {
  if (amount > 0 && subtractMoney(toNumber(grand_total), toNumber(paid_amount)) < amount) {
    throw new Error("The amount is more than the balance of the voucher");
  }
}

/**
 * A payment that may be changed or deleted. One that sets an invoice off against its credit note may not: the invoice
 * would be owed again, although it was taken back, and the note could be refunded.
 */
export async function requirePayment(db: Knex, id: number): Promise<PaymentRow> {
  const payment = await livePayments(db).where("id", id).first();
  if (!payment) throw new Error(`Payment ${id} was not found`);
  const setOff = payment.amount === 0 && db("voucher_payment").where("payment_id", id).where("amount", ">", 0);
  if (setOff && (await setOff.first("id"))) {
    throw new Refusal("This entry sets a credit note off against its invoice, so it cannot be changed.");
  }
  return payment;
}

/** An invoice that was paid at once has no due date. It gets one when it is owed again, or it would never be overdue. */
export async function dateOpenInvoices(tx: Transaction, voucherIds: number[]): Promise<void> {
  const ids: number[] = await liveVouchers(tx.db)
    .whereIn("id", voucherIds)
    .whereIn("type", ["sales_invoice", "purchase_invoice"])
    .where("is_paid", 0)
    .whereNull("due_date")
    .pluck("id");
  await tx
    .db("voucher")
    .whereIn("id", ids)
    .update({ due_date: tx.db.raw("voucher_date") });
  for (const id of ids) await tx.queue("voucher", id, "add", ["due_date"]);
}

/**
 * Marks a payment for deletion and takes it off every voucher that it settled. Answers the voucher
 * that the screen shows, else the first of those, else null.
 */
export async function removePayment(
  tx: Transaction,
  id: number,
  shownVoucherId?: number,
): Promise<VoucherGraph | null> {
  await requirePayment(tx.db, id);
  await deleteRecord(tx, "payment", id);

  const settledIds = await removeAllocations(tx.db, id);
  // Queueing a deleted voucher as changed would overwrite its deletion.
  const liveIds = new Set(await liveVouchers(tx.db).whereIn("id", settledIds).pluck("id"));
  const voucherIds = settledIds.filter((voucherId) => liveIds.has(voucherId));
  for (const voucherId of voucherIds) await tx.queue("voucher", voucherId, "add", []);
  await dateOpenInvoices(tx, voucherIds);

  const answeredId = shownVoucherId ?? voucherIds[0];
  return answeredId === undefined ? null : readVoucherGraph(tx.db, answeredId);
}
