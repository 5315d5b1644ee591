import type { Knex } from "knex";
import { paymentStatus } from "#shared/documents/voucherTypes.ts";
import type { Authors, Timestamps, VoucherPaymentRow } from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { subtractMoney, sumMoney, toFixed2 } from "#shared/values/money.ts";
import { listOf, upsertRows } from "./bulkRows.ts";
import { settleMemberships } from "./memberships.ts";
import type { Transaction } from "./transaction.ts";

/** SQL for the sum allocated to the `voucher` row in scope; null when it has no allocation. */
const ALLOCATED_SQL = "(select round(sum(amount), 2) from voucher_payment where voucher_id = voucher.id)";

/**
 * The one place that sets `paid_amount` and `is_paid`: both follow from a voucher's allocations. Answers which vouchers
 * have been paid off by that.
 */
export async function recalcVouchers(db: Knex, voucherIds: Iterable<number>): Promise<number[]> {
  const ids = [...voucherIds];
  if (ids.length === 0) return [];
  const vouchers: { id: number; grand_total: number; is_paid: number; paid: number | null }[] = await db("voucher")
    .select("id", "grand_total", "is_paid", db.raw(`${ALLOCATED_SQL} as paid`))
    .whereIn("id", listOf(db, ids));
  const amounts = vouchers.map(({ id, grand_total, paid }) => ({
    id,
    paid_amount: paid ?? 0,
    is_paid: paymentStatus(grand_total, paid) === "Paid",
  }));
  await upsertRows(db, "voucher", amounts);
  return vouchers.flatMap((before, index) => (!before.is_paid && amounts[index]?.is_paid ? before.id : []));
}

/** After this terminal has changed the vouchers' allocations. */
async function followAllocations(db: Knex, voucherIds: number[]): Promise<void> {
  await settleMemberships(db, voucherIds, await recalcVouchers(db, voucherIds));
}

type NewAllocation = Pick<VoucherPaymentRow, "voucher_id" | "payment_id" | "amount"> & Partial<Authors & Timestamps>;

export async function addAllocation(tx: Transaction, allocation: NewAllocation): Promise<void> {
  const now = nowTimestamp();
  await tx.db("voucher_payment").insert({ created_at: now, updated_at: now, ...allocation, id: await tx.nextId() });
  await followAllocations(tx.db, [allocation.voucher_id]);
}

/** Corrects an allocation. Its payment moves by the difference, since it may settle other vouchers too. */
export async function changeAllocation(db: Knex, allocation: VoucherPaymentRow, amount: number): Promise<void> {
  const updated_at = nowTimestamp();
  const payment = () => db("payment").where("id", allocation.payment_id);
  const before = await payment().first<{ amount: number }>("amount");
  await payment().update({ amount: sumMoney([before.amount, subtractMoney(amount, allocation.amount)]), updated_at });
  await db("voucher_payment")
    .where("id", allocation.id)
    .update({ amount: toFixed2(amount), updated_at });
  await followAllocations(db, [allocation.voucher_id]);
}

/** Takes a payment off the vouchers that it settled, but for some, and answers their ids in the order of allocation. */
export async function removeAllocations(db: Knex, paymentId: number, staying: number[] = []): Promise<number[]> {
  const allocations = () => db("voucher_payment").where("payment_id", paymentId).whereNotIn("voucher_id", staying);
  const voucherIds = new Set<number>(await allocations().orderBy("id").pluck("voucher_id"));
  await allocations().delete();
  await followAllocations(db, [...voucherIds]);
  return [...voucherIds];
}

/**
 * A voucher that changes its party takes along the payments that paid nothing else. One that also holds other money
 * stays with its party, and no longer settles this voucher.
 */
export async function movePaymentsWithVoucher(tx: Transaction, voucherId: number, party_id: number): Promise<void> {
  const payments: { id: number; amount: number; allocated: number }[] = await tx
    .db("voucher_payment")
    .join("payment", "payment.id", "payment_id")
    .where({ voucher_id: voucherId, queued_for_delete: 0 })
    .whereNot({ party_id })
    .groupBy("payment.id")
    .select("payment.id", "payment.amount", tx.db.raw("total(voucher_payment.amount) as allocated"));
  for (const { id, amount, allocated } of payments) {
    const isWhole = subtractMoney(amount, allocated) <= 0;
    if (!isWhole) await tx.db("voucher_payment").where({ voucher_id: voucherId, payment_id: id }).delete();
    const change = isWhole ? { party_id } : { status: "open" };
    await tx
      .db("payment")
      .where({ id })
      .update({ ...change, updated_at: nowTimestamp() });
    // The server sees to this too. Named as an edit, it would revive a deleted payment, or undo a correction of it.
    await tx.queue("payment", id, "add", []);
  }
  await recalcVouchers(tx.db, [voucherId]);
}
