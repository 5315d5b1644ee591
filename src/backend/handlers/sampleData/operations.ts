import type { Knex } from "knex";
import type { SyncResourceType } from "#shared/sync/syncResources.ts";
import { guardedOperation, openContext, operation } from "../frame/operation.ts";
import { enteredWithSamples, type SampleUse } from "./enteredWithSamples.ts";
import { keepOwnRecords, sampleServiceVoucherIds } from "./samples.ts";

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

/** Answers how many records went. */
async function removeRecords(db: Knex, table: TableName, ids: number[]): Promise<number> {
  const { dependants = {}, queuedAs = [] }: SampleTable = sampleTables[table];
  for (const [dependant, link] of Object.entries(dependants)) await db(dependant).whereIn(link, ids).delete();
  await db("sync_queue").whereIn("resource_type", queuedAs).whereIn("resource_id", ids).delete();
  return db(table).whereIn("id", ids).delete();
}

/** Answers what it did, to be logged once it is committed. */
async function removeSampleRows(db: Knex): Promise<string[]> {
  await keepOwnRecords(db);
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

/**
 * What would go with the sample data, for the question before. Server and terminal exchange their changes first: one that
 * had not heard of an edit would delete what the business has made its own, with the bills that are still unsent.
 */
export const getSampleDataUse = operation<void, SampleUse>({
  success: "Successfully retrieved the use of the sample data",
  failure: "Error while reading the use of the sample data",
  async run(_, { backend, db }) {
    await backend.sync.reconcile("sample-data");
    // Where a run was in progress already, the one asked for follows it.
    await backend.sync.whenIdle();
    return enteredWithSamples(db);
  },
});
