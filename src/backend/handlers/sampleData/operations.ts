import type { Knex } from "knex";
import type { SyncResourceType } from "#shared/syncResources.ts";
import { guardedOperation, openContext } from "../frame/operation.ts";

interface SampleTable {
  /** The rows that go with a record, by table and link column. */
  dependants?: Record<string, string>;
  queuedAs?: SyncResourceType[];
}

const sampleTables = {
  party: { dependants: { party_address: "party_id" }, queuedAs: ["party"] },
  catalog_product: {
    dependants: {
      catalog_product_inventory: "product_id",
      catalog_inventory_log: "product_id",
      catalog_product_image: "product_id",
    },
    queuedAs: ["catalog_product", "subscription_product"],
  },
  voucher: {
    dependants: {
      voucher_item: "voucher_id",
      voucher_charge: "voucher_id",
      voucher_address: "voucher_id",
      voucher_payment: "voucher_id",
      subscription_voucher: "voucher_id",
    },
    queuedAs: ["voucher"],
  },
  subscription: {
    dependants: {
      subscription_item: "subscription_id",
      subscription_voucher: "subscription_id",
      bill_queue: "subscription_id",
      membership_member: "membership_id",
    },
    queuedAs: ["subscription"],
  },
  plan: {},
  addon: {},
  member: { dependants: { membership_member: "member_id" }, queuedAs: ["member"] },
  payment: { queuedAs: ["payment"] },
  category: { queuedAs: ["category"] },
} satisfies Record<string, SampleTable>;

type TableName = keyof typeof sampleTables;

const sampleIds = (db: Knex, table: TableName) => db(table).where("is_sample_data", 1).select("id");

/** Answers how many records went. */
async function removeRecords(db: Knex, table: TableName, ids: number[]): Promise<number> {
  const { dependants = {}, queuedAs = [] }: SampleTable = sampleTables[table];
  for (const [dependant, link] of Object.entries(dependants)) await db(dependant).whereIn(link, ids).delete();
  await db("sync_queue").whereIn("resource_type", queuedAs).whereIn("resource_id", ids).delete();
  return db(table).whereIn("id", ids).delete();
}

/** The service invoices of sample jobs carry no mark of their own. */
function sampleServiceVoucherIds(db: Knex): PromiseLike<number[]> {
  const withSampleProduct = db("voucher_item")
    .whereIn("product_id", sampleIds(db, "catalog_product"))
    .select("voucher_id");
  return db("voucher")
    .where("is_service", 1)
    .where((voucher) => voucher.whereIn("party_id", sampleIds(db, "party")).orWhereIn("id", withSampleProduct))
    .pluck("id");
}

/** Answers what it did, to be logged once it is committed. */
async function removeSampleRows(db: Knex): Promise<string[]> {
  const serviceInvoices = await removeRecords(db, "voucher", await sampleServiceVoucherIds(db));
  const report = serviceInvoices > 0 ? [`Deleted ${serviceInvoices} sample service invoice row(s)`] : [];
  for (const table of Object.keys(sampleTables) as TableName[]) {
    const removed = await removeRecords(db, table, await db(table).where("is_sample_data", 1).pluck("id"));
    report.push(`Deleted ${removed} rows from ${table}`);
  }
  return report;
}

/** Nothing is queued: the page has already removed the server's copies. */
export const deleteLocalSampleData = guardedOperation({
  async run(_, backend) {
    const { write } = await openContext(backend);
    for (const line of await write((tx) => removeSampleRows(tx.db))) backend.logger.info(line);
    backend.logger.info("✅ Local sample data deleted successfully.");
    return { success: true as const };
  },
  logAs: "❌ Error deleting local sample data:",
  failed: (error) => ({ success: false as const, error }),
});
