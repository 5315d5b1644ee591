/*
 * Fills a migrated database with the rows it starts from: number sequences, a warehouse, the
 * walk-in party and the taxes. `runSeeds` can run again over a database that has them, and
 * `isSeeded` looks for a tax to tell whether it has to.
 */
import type { Knex } from "knex";
import { documentPrefixes } from "#shared/documents/prefixes.ts";
import { taxes } from "#shared/gst/taxes.ts";

/** The prefixes of the older record numbering. */
const resourcePrefixes = {
  catalog_product: "1",
  category: "2",
  payment: "3",
  party: "4",
  voucher: "5",
  voucher_item: "9",
  voucher_payment: "10",
  voucher_address: "11",
  party_address: "12",
  member: "13",
  subscription: "14",
  subscription_product: "15",
  training_plans: "16",
  enquiry: "17",
  enquiry_notes: "18",
  member_progress: "19",
  party_notes: "20",
};

/**
 * The position gives the id: catalog_product gets 1 and party_notes 17. A prefix put in the middle
 * would shift later ids onto rows that exist already.
 */
function sequenceRows(prefixes: Record<string, string>) {
  return Object.entries(prefixes).map(([resource_name, prefix], index) => ({
    id: index + 1,
    resource_name,
    prefix,
    sequence: 0,
  }));
}

const seedRows = {
  document_sequence: sequenceRows(documentPrefixes),
  resource_sequence: sequenceRows(resourcePrefixes),
  catalog_warehouse: [{ id: 1, name: "wh1" }],
  party: [{ id: 1, name: "Walk-in", type: "customer", created_by: 1 }],
};

/** Taxes are seeded last and never deleted, so a database without them was left unfinished. */
export async function isSeeded(db: Knex): Promise<boolean> {
  return (await db("tax").first("code")) !== undefined;
}

export async function runSeeds(db: Knex): Promise<void> {
  await db.transaction(async (trx) => {
    // Rows whose id exists are left alone, so sequences that have counted on keep their numbers.
    for (const [table, rows] of Object.entries(seedRows)) await trx(table).insert(rows).onConflict("id").ignore();
    await trx("tax").delete();
    await trx("tax").insert(taxes);
  });
}
