/*
 * Counts the records entered since the sample data came that would go with it, and sums their
 * amounts. It reads the marked records, leaves out those that ownAmongSamples keeps, adds the
 * service invoices found through their links, and totals each group in SQL. It only reads, so the
 * marks stay as they are.
 */
import type { Knex } from "knex";
import { isEnteredSince, ownAmongSamples } from "#shared/sampleData.ts";
import { listOf } from "../../db/bulkRows.ts";
import { readSamples, sampleServiceVoucherIds } from "./samples.ts";

interface Share {
  count: number;
  total: number;
}

/** How many records that were entered since go with the sample data, and for how much. */
export type SampleUse = Record<"bills" | "memberships" | "bookings" | "payments", Share>;

export async function enteredWithSamples(db: Knex): Promise<SampleUse> {
  const samples = await readSamples(db);
  const own = ownAmongSamples(samples);
  const going = (records: { id: number }[], kept: number[]) => {
    const keptIds = new Set(kept);
    return records.map(({ id }) => id).filter((id) => isEnteredSince(id) && !keptIds.has(id));
  };
  // total() gives 0 where no row matches; sum() would give null, and Share promises a number.
  const sum = async (query: Knex.QueryBuilder, amount: string) => {
    const [row] = await query.select(db.raw(`count(*) as count, total(${amount}) as total`));
    return row as Share;
  };
  const among = (table: string, ids: number[]) => db(table).whereIn("id", listOf(db, ids));
  const voucherIds = [...going(samples.vouchers, own.voucher), ...(await sampleServiceVoucherIds(db, own))];
  // A function, because a knex query is changed by each `where`: with one shared query, the
  // conditions for bills would also apply to bookings.
  const vouchers = () => among("voucher", voucherIds);
  return {
    bills: await sum(vouchers().where({ is_slot: 0, is_subscription: 0 }), "grand_total"),
    memberships: await sum(among("subscription", going(samples.memberships, own.subscription)), "grand_total"),
    bookings: await sum(vouchers().where("is_slot", 1), "grand_total"),
    payments: await sum(among("payment", going(samples.payments, own.payment)), "amount"),
  };
}
