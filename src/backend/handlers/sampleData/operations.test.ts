/*
 * Tests the deletion of sample data on a test backend: what goes, what stays, and that a failure
 * leaves all rows in place. The same set of rows is inserted under a sample id and a real id, so
 * the ids left in each table show the outcome. The keys of recordsWith name both the tables to
 * fill and the tables to check.
 */
import type { Knex } from "knex";
import { expect, test } from "vitest";
import { createTestBackend } from "#testing/backend.ts";

/**
 * Both ids must be above 1, because expectEveryTableToHold looks only at rows above that id.
 */
const SAMPLE = 10;
const REAL = 20;

/** A record of each kind under one id, with everything that hangs on it. */
function recordsWith(id: number): Record<string, object> {
  const record = { id, is_sample_data: id === SAMPLE };
  return {
    party: record,
    catalog_product: record,
    voucher: { ...record, party_id: id },
    payment: record,
    category: record,
    subscription: record,
    member: { ...record, member_name: "Ravi", mobile: "9", member_id: id },
    party_address: { id, party_id: id },
    catalog_product_inventory: { id, product_id: id },
    catalog_inventory_log: { id, product_id: id },
    catalog_product_image: { id, product_id: id, image: "x" },
    voucher_item: { id, voucher_id: id },
    voucher_charge: { id, voucher_id: id },
    voucher_address: { id, voucher_id: id },
    voucher_payment: { id, voucher_id: id, payment_id: id },
    subscription_item: { id, subscription_id: id },
    subscription_voucher: { id, subscription_id: id, voucher_id: id },
    bill_queue: { id, subscription_id: id },
    membership_member: { id, membership_id: id, member_id: id },
    sync_queue: { id, resource_type: "voucher", resource_id: id },
  };
}

async function businessWithSamples() {
  const terminal = await createTestBackend();
  // Rows go in one at a time in the order of the keys, which puts records before the rows that
  // link to them.
  for (const [table, row] of [SAMPLE, REAL].flatMap((id) => Object.entries(recordsWith(id))))
    await terminal.db(table).insert(row);
  return terminal;
}

async function expectEveryTableToHold(db: Knex, ids: number[]) {
  for (const table of Object.keys(recordsWith(REAL))) {
    // The table name is passed as the message, so a failing check tells which table it was.
    expect(await db(table).where("id", ">", 1).orderBy("id").pluck("id"), table).toEqual(ids);
  }
}

test("samples go with all that hangs on them, and so do their service invoices; real records stay", async () => {
  const { api, db, logger } = await businessWithSamples();
  // Neither invoice is marked as sample data. The first is found by its party; the second has a
  // real party and is found only by the product on its line.
  await db("voucher").insert([
    { id: 30, is_service: 1, party_id: SAMPLE },
    { id: 31, is_service: 1, party_id: REAL },
  ]);
  // This line must go with its invoice, or voucher_item would hold one id too many.
  await db("voucher_item").insert({ voucher_id: 31, product_id: SAMPLE });

  expect(await api.deleteLocalSampleData()).toEqual({ success: true });
  await expectEveryTableToHold(db, [REAL]);
  expect(logger.lines.info).toContain("Deleted 2 sample service invoice row(s)");
});

test("a failure in the last step removes nothing", async () => {
  const { api, db } = await businessWithSamples();
  // Category is the last table to be emptied, so the other deletions have already run when the
  // trigger aborts, and only a rollback can bring their rows back.
  await db.raw("create trigger refuse before delete on category begin select raise(abort, 'disk full'); end");

  expect(await api.deleteLocalSampleData()).toEqual({ success: false, error: expect.stringContaining("disk full") });
  await expectEveryTableToHold(db, [SAMPLE, REAL]);
});
