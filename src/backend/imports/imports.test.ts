/*
 * Runs CSV imports through a test server and one or two connected terminals, from the upload to
 * the notice that tells the result. Each test starts a job through the terminal's API, or inserts
 * its row directly, then ends the batch, bends the network's answers or moves the clock. It then
 * checks the notices, the job rows and what a running job blocks. Server and terminal are shared
 * variables, made anew before each test.
 */
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { serverAwayMessage } from "#shared/errors.ts";
import { bridgeTo, dataOf } from "#testing/backend.ts";
import { batchEnded, csvOf } from "#testing/imports.ts";
import { at, offline, undisturbed } from "#testing/network.ts";
import type { TestServer } from "#testing/server.ts";
import { type ConnectedTerminal, connectTerminal, startBusiness } from "#testing/terminal.ts";
import { parseNotification } from "../sync/realtime/notifications.ts";

let server: TestServer;
/**
 * The helpers below take this as a default argument, which is evaluated at each call, so they see
 * the terminal of the current test.
 */
let terminal: ConnectedTerminal;
beforeEach(async () => {
  // The server has to be up before a terminal can connect to it.
  server = await startBusiness();
  terminal = await connectTerminal(server);
});
// Some tests move the clock with setSystemTime; without this reset the shifted time would leak
// into the next test.
afterEach(() => void vi.useRealTimers());

/**
 * The importType is "lead" in every upload, yet the tests expect product and party jobs from it:
 * the API method that is called settles the kind.
 */
const fileOf = (content: string) => ({
  csvUpload: { fileName: "May list.csv", base64: Buffer.from(content).toString("base64"), importType: "lead" },
});
const goods = (...rows: string[]) => fileOf(csvOf("product", rows));
const people = fileOf(csvOf("party", ["Anil,9000000001"]));
const notices = ({ shell } = terminal) => shell.notices.map(({ title, body }) => `${title}: ${body}`);
const jobs = () => terminal.db("import_queue").orderBy("id");

/** What the real-time channel would bring once the batch has ended. */
async function hearOf(batchId: string | null, { backend } = terminal): Promise<void> {
  // The batch must have ended first, since its pending notification is fetched from the server
  // next and handed to the terminal as a socket hint.
  await batchEnded(server.owner, batchId);
  const [event] = (
    await server.owner.call<{ data: { payload: unknown }[] }>(
      `GET import/pending-notifications?import_batch_id=${batchId}`,
    )
  ).data;
  await backend.sync.reconcile("socket-hint", parseNotification(event?.payload, server.tenantId, "") ?? undefined);
}

test("a result is told once on each terminal, after its records, and its notice opens the list", async () => {
  // Connected before the import, this terminal uploads nothing itself but must still get the
  // records and the notice.
  const other = await connectTerminal(server);
  // The third row has an x where the others have a 1, so two rows succeed and one fails.
  const { remote_batch_id } = dataOf(
    await terminal.api.importProduct(goods("Rice,R,1,2,5", "Soap,S,1,2,5", "Bad,B,x,2,5")),
  );
  // Each terminal hears of the batch twice and the first one reconciles once more, yet one notice
  // each is expected.
  for (const each of [terminal, terminal, other, other]) await hearOf(remote_batch_id, each);
  await terminal.reconcile();

  for (const each of [terminal, other]) {
    expect(notices(each)).toEqual([
      "Product import success: 2 product records were successfully imported. 1 failed. Tap to view.",
    ]);
    expect(await each.db("catalog_product").orderBy("id").pluck("name")).toEqual(["Rice", "Soap"]);
  }
  expect(await terminal.api.getImportProductStatus()).toEqual({
    success: true,
    message: "No product import found",
    data: null,
  });
  // The archived file outlasts its job. Its name is the job's id, 1, and the file name with the
  // space replaced by an underscore.
  expect(readdirSync(join(terminal.dataDir, "vorn", "imports", String(server.tenantId)))).toEqual(["1__May_list.csv"]);

  const ele = bridgeTo(terminal.backend, "ele");
  expect(dataOf(await ele.getPastImports({ type: "product" }))).toMatchObject([{ type: "product", failed_count: 1 }]);
  // A click both sends the route to the window and keeps it for a later peek, which finds nothing
  // once a minute has passed.
  terminal.shell.notices[0]?.onClick?.();
  expect(terminal.shell.sent.at(-1)).toEqual({ channel: "import-navigate", payload: { route: "/catalog/products" } });
  expect(await ele.peekImportNavigation()).toMatchObject({ source: "notification-click" });
  vi.setSystemTime(Date.now() + 60_000);
  expect(await ele.peekImportNavigation()).toBeNull();
  expect(await ele.openImportNotificationRoute({ type: "subscription" })).toEqual({
    success: true,
    route: "/subscription/index",
  });
});

test("a result that was missed while the program was closed is told at its next run, and a failure never again", async () => {
  // The only row is bad, so the import as a whole fails instead of succeeding in part.
  const { remote_batch_id } = dataOf(await terminal.api.importProduct(goods("Bad,B,x,2,5")));
  // Restarted before the batch ends, so the terminal can learn the result only in its next run.
  await terminal.restart();
  await batchEnded(server.owner, remote_batch_id);
  const kept = await terminal.backend.imports.fetchStartupEvents(terminal.db, new AbortController().signal);
  expect(kept).toMatchObject([{ type: "import.failed", import_batch_id: remote_batch_id }]);
  await terminal.reconcile();
  expect(notices()).toEqual(["Product import failed: 1 product record failed to import. Tap to view details."]);

  // The notices start out empty after a restart, so an empty list here proves that hearing of the
  // same failure again adds none.
  await terminal.restart();
  await hearOf(remote_batch_id);
  expect(notices()).toEqual([]);
  expect(await terminal.backend.sync.isImportPending()).toBe(false);
});

test("a result that overtakes the upload's answer still ends its job", async () => {
  terminal.network.interfere = at("POST import-sync", async (_, forward) => {
    const answer = await forward();
    // The notification arrives while the upload's answer is still held back, so the terminal has
    // not yet been given the batch id by that answer.
    await hearOf((answer.body as { data: { import_batch_id: string } }).data.import_batch_id);
    return answer;
  });
  dataOf(await terminal.api.importParty(people));
  await terminal.pushed();
  expect([notices().length, await jobs()]).toEqual([1, []]);
});

test("another server may nest the new batch, and announce its failure as a completed import", async () => {
  terminal.network.interfere = at("POST import-sync", async (_, forward) => {
    const { status, body } = await forward();
    // Leaves the id in the outer data and moves the remaining fields one level down, into
    // data.data.
    const { import_batch_id, ...batch } = (body as { data: { import_batch_id: string } }).data;
    return { status, body: { data: { import_batch_id, data: batch } } };
  });
  const { remote_batch_id: import_batch_id } = dataOf(await terminal.api.importProduct(goods("Rice,R,1,2,5")));
  // The type says complete and the status says failed; the status must win. The event carries no
  // counts, hence the general wording of the notice.
  const event = { type: "import.complete", import_status: "failed", import_type: "product", import_batch_id };
  await terminal.backend.sync.reconcile("socket-hint", parseNotification(event, server.tenantId, "") ?? undefined);
  expect(notices()).toEqual(["Product import failed: Your product import failed. Tap to view details."]);
});

test("a running job blocks other kinds and the sign-out, unless its upload failed or the server has lost it", async () => {
  const { api, network, backend } = terminal;
  // This upload never reaches the server. Its job is marked failed and must not hold back the
  // sign-out.
  network.interfere = offline;
  expect(await api.importParty(people)).toMatchObject({
    success: false,
    message: serverAwayMessage,
  });
  expect(await backend.sync.isImportPending()).toBe(false);

  network.interfere = undisturbed;
  const running = dataOf(await api.importParty(people));
  const answering = (status: number, body: object = {}) => {
    network.interfere = at(`GET import-sync/${running.remote_batch_id}`, () => ({ status, body }));
  };
  answering(200, { data: { status: "working", success_count: 4 } });
  // Forgets the earlier requests, so the count below covers just the two status calls. One request
  // for both means the second was answered without asking the server again.
  network.requests.length = 0;
  for (const answer of [await api.getImportPartyStatus(), await api.getImportPartyStatus()]) {
    expect(dataOf(answer)).toMatchObject({
      id: running.id,
      status: "processing",
      completed: 4,
      is_process_running: true,
    });
  }
  expect(network.requests).toHaveLength(1);
  expect((await api.importProduct(goods())).message).toBe(
    "Party import is already in progress. Please wait until it completes.",
  );

  // The same job meets the three answers in turn: a server error leaves the sign-out blocked,
  // while 401 and 404 release it.
  for (const [status, holdsSignOut] of [
    [500, true],
    [401, false],
    [404, false],
  ] as const) {
    answering(status);
    expect(await backend.sync.isImportPending(), `after ${status}`).toBe(holdsSignOut);
  }
  // The first row is the upload that failed offline, the second the job whose batch the server no
  // longer knows.
  expect(await jobs()).toMatchObject([{ status: "failed" }, { server_sync_status: "failed" }]);
});

test("a job whose upload was cut off expires after ten minutes", async () => {
  // A row without a remote batch id is what an interrupted upload leaves behind.
  await terminal
    .db("import_queue")
    .insert({ type: "lead", file_name: "leads.csv", updated_at: new Date().toISOString() });
  // Nine minutes is below the limit of ten, so the lead job still blocks a party import.
  vi.setSystemTime(Date.now() + 9 * 60_000);
  expect((await terminal.api.importParty(people)).message).toMatch(/^Lead import is already/);
  // Date.now() is already shifted, so this adds a tenth minute to the nine. A job counts as
  // running only while its age is below ten minutes, so it expires now.
  vi.setSystemTime(Date.now() + 60_000);
  expect(dataOf(await terminal.api.getImportLeadStatus())).toMatchObject({
    status: "failed",
    error: "Import queue expired before remote batch creation",
  });
});
