/*
 * Finds the records marked as sample data and settles which of them the business has made its own.
 * readSamples collects the marked records and the ids that unmarked records refer to,
 * ownAmongSamples applies the rule, and keepOwnRecords clears the mark on what is kept. Service
 * invoices are found through their party or products instead. After keepOwnRecords that search
 * needs no list of kept records; before it, the caller has to pass one.
 */
import type { Knex } from "knex";
import type { PaymentRow, SubscriptionRow, VoucherRow } from "#shared/records/index.ts";
import { ownAmongSamples, type SampleRecords } from "#shared/sampleData.ts";
import { listOf } from "../../db/bulkRows.ts";
import { rowsByOwner } from "../frame/queries/related.ts";

/**
 * Gives a query rather than a list, so it can be nested in another query or awaited by itself.
 */
const sampleIds = (db: Knex, table: string) => db(table).where("is_sample_data", 1).select("id");

/** The links from records of one table that are no sample data, as SQL. */
const linksOfOwn = (table: string, links = table, owner = "id") =>
  `${links} link join ${table} own on own.id = link.${owner} and own.is_sample_data is not 1`;

/** What the business's own records name. The service invoices of sample jobs carry no mark, and are not among them. */
async function namedByOwn(db: Knex): Promise<SampleRecords["inUse"]> {
  // In a union the first query names the column, so only that one needs `as id`. The union also
  // drops ids that occur twice.
  const idsIn = async (...queries: string[]) => {
    const rows: { id: number }[] = await db.raw(queries.join(" union "));
    return new Set(rows.map(({ id }) => Number(id)));
  };
  // `is not 1` holds for null as well as 0, so a voucher without a value still counts; `<> 1`
  // would drop it.
  const ofVouchers = "and own.is_service is not 1";
  return {
    partyIds: await idsIn(
      `select link.party_id as id from ${linksOfOwn("voucher")} ${ofVouchers}`,
      `select link.party_id from ${linksOfOwn("subscription")}`,
      `select link.party_id from ${linksOfOwn("payment")}`,
    ),
    productIds: await idsIn(
      `select product_id as id from ${linksOfOwn("voucher", "voucher_item", "voucher_id")} ${ofVouchers}`,
      `select link.product_id from ${linksOfOwn("subscription")}`,
      `select link.product_id from ${linksOfOwn("subscription", "subscription_item", "subscription_id")}`,
    ),
    voucherIds: await idsIn(
      `select voucher_id as id from ${linksOfOwn("subscription", "subscription_voucher", "subscription_id")}`,
      `select voucher_id from ${linksOfOwn("payment", "voucher_payment", "payment_id")}`,
    ),
  };
}

/** What is marked here as sample data, as the rule of the deletion sees it. */
export async function readSamples(db: Knex): Promise<SampleRecords> {
  const marked = async <Row>(table: string): Promise<Row[]> => await db(table).whereIn("id", sampleIds(db, table));
  // Loads the links of the marked owners up front and gives back a lookup by owner id, so the
  // mapping below needs no query per record. An owner without links gets an empty list.
  const linked = async (table: string, owner: string, column: string, owners: string) => {
    const links = await rowsByOwner<Record<string, number>>(db, table, owner, sampleIds(db, owners));
    return (id: number) => (links.get(id) ?? []).map((link) => Number(link[column]));
  };
  const productsOfBill = await linked("voucher_item", "voucher_id", "product_id", "voucher");
  // Only the first membership of a bill is used below, and a bill without one gets null.
  const membershipsOfBill = await linked("subscription_voucher", "voucher_id", "subscription_id", "voucher");
  const productsOfMembership = await linked("subscription_item", "subscription_id", "product_id", "subscription");
  const billsOfPayment = await linked("voucher_payment", "payment_id", "voucher_id", "payment");
  return {
    partyIds: new Set(await sampleIds(db, "party").pluck("id")),
    products: await sampleIds(db, "catalog_product").select("parent_product as packageId"),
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
    inUse: await namedByOwn(db),
  };
}

/** The server does the same with its copies. */
export async function keepOwnRecords(db: Knex): Promise<void> {
  // The keys of the answer are table names. This loop must finish before the queries below run,
  // because they read the mark: a product that has just lost it brings its plan, addons and
  // category along.
  for (const [table, ids] of Object.entries(ownAmongSamples(await readSamples(db))))
    await db(table).whereIn("id", listOf(db, ids)).update({ is_sample_data: 0 });
  // A plan or addon has no say of its own here; it is kept when its product is not sample data.
  const ofOwnProducts = (table: string) => `select detail.id from ${table} detail
    join catalog_product c on c.id = detail.product_id where c.is_sample_data is not 1`;
  // `union all` may repeat an id, which makes no difference inside `in`, and a null among the ids
  // does not stop the others from matching. `+ 0` turns a category id held as text into a number.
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
export function sampleServiceVoucherIds(
  db: Knex,
  kept: Record<"party" | "catalog_product", number[]> = { party: [], catalog_product: [] },
): PromiseLike<number[]> {
  // With sample parties 1, 2 and 3 of which 2 is kept, 1 and 3 are going. The empty default keeps
  // none.
  const going = (table: keyof typeof kept) => sampleIds(db, table).whereNotIn("id", listOf(db, kept[table]));
  // One line with such a product is enough to select the whole invoice.
  const withSampleProduct = db("voucher_item").whereIn("product_id", going("catalog_product")).select("voucher_id");
  // The inner function puts the two conditions in brackets. Without them the `or` would also let
  // in vouchers that are no service invoices.
  return db("voucher")
    .where("is_service", 1)
    .where((voucher) => voucher.whereIn("party_id", going("party")).orWhereIn("id", withSampleProduct))
    .pluck("id");
}
