import type { Knex } from "knex";
import type { PaymentRow, SubscriptionRow, VoucherRow } from "#shared/records/index.ts";
import { ownAmongSamples, type SampleRecords } from "#shared/sampleData.ts";
import { listOf } from "../../db/bulkRows.ts";
import { rowsByOwner } from "../frame/queries/related.ts";

const sampleIds = (db: Knex, table: string) => db(table).where("is_sample_data", 1).select("id");

/** What is marked here as sample data, as the rule of the deletion sees it. */
export async function readSamples(db: Knex): Promise<SampleRecords> {
  const marked = async <Row>(table: string): Promise<Row[]> => await db(table).whereIn("id", sampleIds(db, table));
  const linked = async (table: string, owner: string, column: string, owners: string) => {
    const links = await rowsByOwner<Record<string, number>>(db, table, owner, sampleIds(db, owners));
    return (id: number) => (links.get(id) ?? []).map((link) => Number(link[column]));
  };
  const productsOfBill = await linked("voucher_item", "voucher_id", "product_id", "voucher");
  const membershipsOfBill = await linked("subscription_voucher", "voucher_id", "subscription_id", "voucher");
  const productsOfMembership = await linked("subscription_item", "subscription_id", "product_id", "subscription");
  const billsOfPayment = await linked("voucher_payment", "payment_id", "voucher_id", "payment");
  return {
    partyIds: new Set(await sampleIds(db, "party").pluck("id")),
    productIds: new Set(await sampleIds(db, "catalog_product").pluck("id")),
    memberships: (await marked<SubscriptionRow>("subscription")).map((row) => ({
      id: row.id,
      partyId: row.party_id,
      productIds: productsOfMembership(row.id),
    })),
    vouchers: (await marked<VoucherRow>("voucher")).map((row) => ({
      id: row.id,
      partyId: row.party_id,
      productIds: productsOfBill(row.id),
      membershipId: membershipsOfBill(row.id)[0] ?? null,
    })),
    payments: (await marked<PaymentRow>("payment")).map((row) => ({
      id: row.id,
      partyId: row.party_id,
      voucherIds: billsOfPayment(row.id),
    })),
  };
}

/** The server does the same with its copies. */
export async function keepOwnRecords(db: Knex): Promise<void> {
  for (const [table, ids] of Object.entries(ownAmongSamples(await readSamples(db))))
    await db(table).whereIn("id", listOf(db, ids)).update({ is_sample_data: 0 });
  const ofOwnProducts = (table: string) => `select detail.id from ${table} detail
    join catalog_product c on c.id = detail.product_id where c.is_sample_data is not 1`;
  const inUse = {
    plan: ofOwnProducts("plan"),
    addon: ofOwnProducts("addon"),
    member: `select member_id from subscription where is_sample_data is not 1 union all select g.member_id
      from membership_member g join subscription s on s.id = g.membership_id where s.is_sample_data is not 1`,
    category: `select category_id + 0 from catalog_product where is_sample_data is not 1 union all
      select category_id from party where is_sample_data is not 1`,
  };
  for (const [table, ids] of Object.entries(inUse))
    await db(table).whereRaw(`id in (${ids})`).update({ is_sample_data: 0 });
}

/** The service invoices of sample jobs carry no mark of their own. */
export function sampleServiceVoucherIds(db: Knex): PromiseLike<number[]> {
  const withSampleProduct = db("voucher_item")
    .whereIn("product_id", sampleIds(db, "catalog_product"))
    .select("voucher_id");
  return db("voucher")
    .where("is_service", 1)
    .where((voucher) => voucher.whereIn("party_id", sampleIds(db, "party")).orWhereIn("id", withSampleProduct))
    .pluck("id");
}
