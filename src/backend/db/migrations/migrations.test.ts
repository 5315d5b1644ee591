/*
 * Each test here builds an on-disk database as it stood just before one migration, puts in rows of
 * the old shape, runs the pending migrations and checks what became of the rows. The seeding has
 * to come between the two migration runs, since only then do the old columns exist and the
 * migration under test still lies ahead. Some tests also try a bad insert afterwards, to see that
 * the constraint holds on the migrated table.
 */
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { temporaryFolder } from "#testing/backend.ts";
import { connect } from "../connection.ts";
import { migrationSource } from "./index.ts";

/** A database as an older version left it: with every migration that sorts before `name`. */
async function databaseBefore(name: string) {
  const db = connect(join(temporaryFolder(), "old.vrn"));
  // Registered before any migration runs, so the connection is closed even when a later step
  // throws.
  onTestFinished(() => db.destroy());
  // Names begin with a timestamp of fixed width, so comparing them as strings compares them by
  // time. The comparison is strict: the migration called `name` is itself left for the test to
  // run.
  const earlier = (await migrationSource.getMigrations([])).filter(([other]) => other < name);
  // Only the list is replaced. The source's other functions stay the same, so the names recorded
  // here match those of the later full run, which then skips them.
  await db.migrate.latest({ migrationSource: { ...migrationSource, getMigrations: async () => earlier } });
  return db;
}

test("the oldest queue row of each record stays and gets a key", async () => {
  const db = await databaseBefore("20260714090000_sync_queue_integrity");
  // Rows 3 and 7 are both for party 5, so 7 has to go although its operation differs. Row 9 has
  // the same id under another type and must stay.
  await db("sync_queue").insert([
    { id: 3, resource_type: "party", resource_id: 5, operation: "add" },
    { id: 7, resource_type: "party", resource_id: 5, operation: "delete" },
    { id: 9, resource_type: "voucher", resource_id: 5, operation: "add" },
  ]);
  await db.migrate.latest();

  expect(await db("sync_queue").orderBy("id")).toMatchObject([
    { id: 3, idempotency_key: expect.stringMatching(/^direct-party-add-5-.{36}$/) },
    { id: 9, idempotency_key: expect.stringMatching(/^direct-voucher-add-5-.{36}$/) },
  ]);
  // Row 3 already stands for party 5, so a second row for it must be refused.
  await expect(db("sync_queue").insert({ resource_type: "party", resource_id: 5 })).rejects.toThrow("UNIQUE");
});

test("images move from the product to their own table", async () => {
  const db = await databaseBefore("20260918000000_catalog_product_image");
  // Only the first value is a usable list, and it yields "a", " b " untrimmed and "c" out of its
  // object, while the blank string, null, 4 and {} are dropped. Broken JSON, a bare object and
  // null yield no image.
  const lists = ['["a", " b ", {"image": "c"}, " ", null, 4, {}]', "not json", '{"image": "d"}', null];
  await db("catalog_product").insert(lists.map((product_images) => ({ product_images })));
  await db.migrate.latest();

  expect(await db("catalog_product_image").orderBy("id")).toMatchObject(
    ["a", " b ", "c"].map((image) => ({ product_id: 1, image })),
  );
});

test("leads survive the rebuilding of their table, and so does its check", async () => {
  const db = await databaseBefore("20250804073206_alter_enquiry_queued_for_delete");
  const lead = { name: "Ravi", status: 1, lead_status: "open", queued_for_delete: 1 };
  await db("enquiry").insert(lead);
  await db.migrate.latest();

  expect(await db("enquiry")).toMatchObject([lead]);
  // Only `lead_status` differs from the row that was accepted, so the refusal must come from the
  // check on that column.
  await expect(db("enquiry").insert({ ...lead, lead_status: "lost" })).rejects.toThrow("CHECK");
});

test("pull cursors are carried over, and columns that are there already do no harm", async () => {
  const db = await databaseBefore("20260714091000_sync_state_cursor_tuple");
  // No later migration has this kind pulled again.
  await db("sync_state").insert({ resource_type: "example", last_pulled_at: 42 });
  // Puts one of the columns there in advance; migrating must neither fail on it nor skip
  // `remote_batch_id`, which is still to be added.
  await db.raw("alter table import_queue add column server_error text");
  await db.migrate.latest();

  expect(await db("sync_state").where("cursor_syncstamp", 42).pluck("resource_type")).toEqual(["example"]);
  expect(await db("import_queue").columnInfo()).toHaveProperty("remote_batch_id");
});
