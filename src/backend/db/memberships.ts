import type { Knex } from "knex";
import { activatesOnPayment, statusColumns } from "#shared/memberships/status.ts";
import type { BillQueueRow, SubscriptionRow } from "#shared/records/index.ts";
import { listOf } from "./bulkRows.ts";
import { localDaySql } from "./localDays.ts";
import { setOffSql } from "./setOff.ts";

/** SQL for the id of a membership's latest row in `bill_queue`. */
export const latestCycleIdSql = (membershipId: string) =>
  `(select id from bill_queue where subscription_id = ${membershipId} order by cycle_end_date desc, id desc limit 1)`;

const wasPaid = `exists (select 1 from subscription_voucher link join voucher bill on bill.id = link.voucher_id
  where link.subscription_id = s.id and bill.is_paid = 1)`;

/** Leaves the memberships `s` that were active on some day from the first to the last one; without a bound, at any time. */
export function ranBetween(
  firstDay?: string | null,
  lastDay?: string | null,
): (memberships: Knex.QueryBuilder) => void {
  return (memberships) => {
    // The server deactivates a membership in the first minute after its last day.
    const ended = `coalesce(date(${localDaySql("s.deactivated_at")}, '-1 day'), ${localDaySql("s.cancelled_at")})`;
    memberships.whereRaw(
      `(s.is_active = 1 or (${ended} >= ? and ${wasPaid} and s.metadata ->> 'credit_note_id' is null))`,
      [firstDay || ""],
    );
    if (lastDay) memberships.whereRaw(`${localDaySql("s.start_date")} <= ?`, [lastDay]);
  };
}

export function latestCycle(db: Knex, membershipId: number): Promise<BillQueueRow | undefined> {
  return db("bill_queue")
    .whereRaw(`id = ${latestCycleIdSql("?")}`, [membershipId])
    .first();
}

/**
 * Lets memberships follow the payments of these vouchers, where they are their bills. Those that have been `paidOff` turn
 * them active. The paid amount is that of the bill paid last. Nothing is queued: the server draws the same conclusions
 * from the payments.
 */
export async function settleMemberships(db: Knex, voucherIds: number[], paidOff: number[]): Promise<void> {
  const bills: { id: number; status: SubscriptionRow["status"]; voucher_id: number; is_paid: number }[] = await db(
    "subscription_voucher as link",
  )
    .join("subscription", "subscription.id", "link.subscription_id")
    .join("voucher", "voucher.id", "link.voucher_id")
    .whereIn("link.voucher_id", listOf(db, voucherIds))
    .select("subscription.id", "subscription.status", "link.voucher_id", "voucher.is_paid");

  for (const { id, status, voucher_id, is_paid } of bills) {
    const last = await db("subscription_voucher as link")
      .join("voucher", "voucher.id", "link.voucher_id")
      .join("voucher_payment as part", "part.voucher_id", "voucher.id")
      .join("payment", "payment.id", "part.payment_id")
      .whereNot("payment.amount", 0)
      .where("link.subscription_id", id)
      .orderByRaw("part.created_at desc, voucher.id desc")
      .first("part.created_at", db.raw(`round(voucher.paid_amount - ${setOffSql("voucher.id")}, 2) as paid_amount`));
    const activates = paidOff.includes(voucher_id) && activatesOnPayment(status, await latestCycle(db, id));
    const figures = { paid_amount: last?.paid_amount ?? 0, last_paid_date: last?.created_at ?? null };
    await db("subscription")
      .where({ id })
      .update({ ...figures, ...(activates ? statusColumns("active") : {}) });
    if (is_paid) await db("voucher").where("id", voucher_id).update({ payment_info_link: null });
  }
}
