/*
 * Runs the backend against real database files in temporary folders and checks how businesses are
 * created, opened, switched and closed. The tests call the api as a client would, then look at the
 * files, the log or the tables. Several break a file or a migration on purpose first, to see that
 * the next opening recovers.
 */
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { dirname, join } from "node:path";
import type { Knex } from "knex";
import { expect, test, vi } from "vitest";
import { createEmptyBackend, createTestBackend, dataOf, temporaryFolder } from "#testing/backend.ts";
import { openContext } from "../handlers/frame/operation.ts";
import { connect } from "./connection.ts";
import { dataFolderOf } from "./dataFolder.ts";
import { migrationSource } from "./migrations/index.ts";

const business = { businessId: "ZT1", userId: 1 };
/**
 * User 1's folder is `u1`, and the file is named after the business.
 */
const fileIn = (dataDir: string) => join(dataFolderOf(dataDir), "u1", "ZT1.vrn");

async function rowCounts(db: Knex) {
  const tables = ["document_sequence", "resource_sequence", "catalog_warehouse", "party", "tax", "sync_state"];
  return Promise.all(tables.map(async (table) => (await db(table)).length));
}
/**
 * In the order of the tables above: 13 document sequences, 17 resource sequences, one warehouse,
 * one party, 15 taxes and 13 sync states. `runSeeds` does not write the last.
 */
const SEEDED = [13, 17, 1, 1, 15, 13];

test("two simultaneous creations give one migrated, seeded and durable file", async () => {
  const { api, backend, logger, dataDir } = createEmptyBackend();
  expect(await api.hasCurrentTenant()).toBe(false);

  // Neither call is awaited before the other starts, so both ask for the same file while it is
  // being migrated. They have to share one handle, which the single "seeds ran" line below
  // confirms.
  expect(await Promise.all([api.createTenant(business), api.createTenant(business)])).toEqual([true, true]);

  const { db } = await openContext(backend);
  expect(await rowCounts(db)).toEqual(SEEDED);
  expect(logger.lines.info.filter((line) => line === "seeds ran")).toHaveLength(1);
  // Synchronous 2 is SQLite's FULL: in WAL mode the log is synced at each commit, so a committed
  // sale survives a power cut.
  expect(await db.raw("select * from pragma_journal_mode, pragma_synchronous")).toEqual([
    { journal_mode: "wal", synchronous: 2 },
  ]);
  expect(readFileSync(join(dataFolderOf(dataDir), "currentTenant.bmk"), "utf8")).toBe(fileIn(dataDir));
  expect(await api.hasCurrentTenant()).toBe(true);
});

test.each([
  { businessId: "../x", userId: 1 },
  { businessId: "..\\x", userId: 1 },
  { businessId: "..", userId: 1 },
  { businessId: "ZT1", userId: "/../../x" },
  { businessId: "ZT1", userId: 0 },
  { businessId: "", userId: 1 },
])("business $businessId of user $userId is refused and writes nothing", async (choice) => {
  const { api, dataDir } = createEmptyBackend();
  expect(await api.createTenant(choice)).toMatchObject({ success: false, data: { error: expect.any(String) } });
  expect(await api.setCurrentTenant(choice)).toMatchObject({ success: false });
  // An empty folder shows that the choice was refused before even the data directories were made.
  expect(readdirSync(dataDir)).toEqual([]);
});

test("each business keeps its own books across switches", async () => {
  const { api } = await createTestBackend();

  // Switching to a business that has no file creates one, hence the empty user details.
  expect(await api.setCurrentTenant({ businessId: 2, userId: 1 })).toBe(2);
  expect(dataOf(await api.getUserDetails())).toEqual([]);
  await api.setCurrentTenant(business);
  expect(dataOf(await api.getTerminalNumber())).toBe(7);
});

test("a failed creation leaves no file and the current business in use; the next try starts afresh", async () => {
  const { api, db, dataDir } = await createTestBackend();
  const other = { businessId: "ZT2", userId: 1 };
  // Fails once only, so the second `createTenant` below meets a working migration.
  vi.spyOn(migrationSource, "getMigration").mockRejectedValueOnce(new Error("disk full"));

  expect(await api.createTenant(other)).toMatchObject({ success: false, data: { error: "disk full" } });
  // The prefix also catches the `-wal` and `-shm` files that SQLite puts beside a database.
  expect(readdirSync(dirname(fileIn(dataDir))).filter((name) => name.startsWith("ZT2"))).toEqual([]);
  // This handle was opened before the failure. It still answers, so the business in use was not
  // closed.
  expect(await db("party")).toHaveLength(1);
  expect(await api.createTenant(other)).toBe(true);
});

test("a bookmark that names a missing file opens nothing and creates nothing", async () => {
  const { backend, api, dataDir, close } = await createTestBackend();
  await close();
  // The bookmark stays and now names a file that is gone.
  rmSync(fileIn(dataDir));

  expect(await backend.tenants.getKnexForCurrentTenant()).toBeNull();
  expect(await api.getUserDetails()).toMatchObject({ success: false });
  expect(existsSync(fileIn(dataDir))).toBe(false);
});

// Each function brings a bare file to the state that a crash would leave: no migration run, only
// the first one run, or all of them run but no seeds.
test.each([
  ["its first migration", (db: Knex) => db.raw("select 1")],
  ["its last migration", (db: Knex) => db.migrate.up()],
  ["its seeds", (db: Knex) => db.migrate.latest()],
])("a file left by a crash before %s is finished", async (_, crashAfter) => {
  const { api, backend, dataDir } = createEmptyBackend();
  // Opening a database does not create its folder.
  mkdirSync(dirname(fileIn(dataDir)), { recursive: true });
  const unfinished = connect(fileIn(dataDir));
  await crashAfter(unfinished);
  await unfinished.destroy();

  await api.setCurrentTenant(business);
  expect(await rowCounts((await openContext(backend)).db)).toEqual(SEEDED);
});

test("operations wait for pending migrations, and a failed one is tried again without loss", async () => {
  const old = await createTestBackend();
  await old.db.schema.dropTable("catalog_unit");
  // With its table dropped and its entry gone from Knex's own list, this migration counts as
  // pending again.
  await old.db("knex_migrations").whereLike("name", "%catalog_unit").delete();
  await old.close();

  const { api, backend, logger } = createEmptyBackend({ dataDir: old.dataDir });
  vi.spyOn(migrationSource, "getMigration").mockRejectedValueOnce(new Error("disk full"));
  // The rejected handle is forgotten, so the next call opens the file anew. As the file existed
  // before, the failure does not delete it.
  expect(await api.getTerminalNumber()).toMatchObject({ success: false });
  expect(logger.lines.error[0]).toMatch(/^Error while migrating:/);

  expect(dataOf(await api.getTerminalNumber())).toBe(7);
  expect(await (await openContext(backend)).db("catalog_unit")).toEqual([]);
});

test("a copied data folder works on its own database", async () => {
  const original = await createTestBackend();
  await original.close();
  const dataDir = temporaryFolder();
  // The copied bookmark still holds the original's full path, of which only the user folder and
  // the file name are used.
  cpSync(original.dataDir, dataDir, { recursive: true });

  dataOf(await createEmptyBackend({ dataDir }).api.createCategory({ category: { name: "Tea", type: "product" } }));
  // The category was queued in the copy. An entry here would mean that the copy had written to the
  // original's database.
  expect(dataOf(await original.api.getSyncQueue())).toEqual([]);
});

test("a new business that got the id of an old one does not open its file", async () => {
  const { api } = await createTestBackend();
  const old = { ...business, foundedAt: "2026-01-05T04:00:00.000Z" };
  await api.setCurrentTenant(old);

  await api.createTenant({ ...business, foundedAt: "2026-09-01T04:00:00.000Z" });
  expect(dataOf(await api.getUserDetails())).toEqual([]);
  // Going back with the old founding date finds terminal 7 again, so the newer business has not
  // overwritten the old file.
  await api.setCurrentTenant(old);
  expect(dataOf(await api.getTerminalNumber())).toBe(7);
});

test("closing lets the saves that wait for the connection finish", async () => {
  const { backend, write } = await createTestBackend();
  // The saves are started but not awaited, so they are still under way when closing begins.
  const saves = [5, 6, 7].map((id) => write((tx) => tx.queue("voucher", id, "add")));
  await Promise.all([...saves, backend.tenants.destroyCurrentTenantInstance()]);
  // Closing dropped the handle, so this opens the file again and reads what was really stored.
  expect(await (await openContext(backend)).db("sync_queue").pluck("resource_id")).toEqual([5, 6, 7]);
});
