import type { Knex } from "knex";
import { type Amount, toFixed2 } from "#shared/money.ts";
import type { PaymentRow, VoucherGraph } from "#shared/records/index.ts";
import { removeAllocations } from "../../db/allocations.ts";
import { deleteRecord } from "../../db/records.ts";
import type { Transaction } from "../../db/transaction.ts";
import { livePayments, liveVouchers, readVoucherGraph } from "../vouchers/voucherGraph.ts";

/** An amount of money that changes hands, in whole paise. */
export function positiveAmount(value: Amount): number {
  const amount = typeof value === "number" || typeof value === "string" ? toFixed2(value) : 0;
  if (amount <= 0) throw new Error("The amount must be a number above zero");
  return amount;
}

export async function requirePayment(db: Knex, id: number): Promise<PaymentRow> {
  const payment = await livePayments(db).where("id", id).first();
  if (!payment) throw new Error(`Payment ${id} was not found`);
  return payment;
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
  for (const voucherId of voucherIds) await tx.queue("voucher", voucherId, "add");

  const answeredId = shownVoucherId ?? voucherIds[0];
  return answeredId === undefined ? null : readVoucherGraph(tx.db, answeredId);
}
