/*
 * Drives the process manager through starts, stops, crashes, refusals and damaged files, with
 * workers that merely record what they are sent. A test plays the worker by calling the listeners
 * kept in `workers`, and the server through `network.interfere`. Results are read from the app
 * status, the recorded messages and the files on disk. Many of the tests separate what ends a
 * session from trouble that must leave it alone.
 */
import {
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmdirSync,
  statSync,
  truncateSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { createEmptyBackend, createTestBackend, dataOf } from "#testing/backend.ts";
import { at, type Interference, startNetwork } from "#testing/network.ts";
import { saleOrder } from "#testing/vouchers.ts";
import { countUnsentChanges, dataFolderOf } from "../db/dataFolder.ts";
import { openContext } from "../handlers/frame/operation.ts";
import { hasValidSession } from "../session/sessionState.ts";
import { createProcessManager } from "./processManager.ts";
import type { ToWorker } from "./worker/messages.ts";
import type { WorkerListeners } from "./worker/workerProcess.ts";

/** A manager whose workers are only records, in front of a server that is reachable and otherwise as `server` says. */
async function setUp(server: Interference = () => null, beforeStart = () => {}) {
  const network = await startNetwork("http://127.0.0.1:1");
  // The bare address is what `isConnected` asks for. It is answered before `server` is consulted,
  // so a test can refuse all other requests and still have a reachable server.
  network.interfere = (request, forward) =>
    request.address === "GET " ? { status: 200, body: {} } : server(request, forward);
  const terminal = await createTestBackend({ config: { apiUrl: network.url } });
  const workers: (WorkerListeners & { received: ToWorker[] })[] = [];
  const manager = createProcessManager(terminal.backend, (_, listeners) => {
    // This runs before the worker is recorded, so a start that throws here leaves no entry in
    // `workers`.
    beforeStart();
    const received: ToWorker[] = [];
    workers.push({ ...listeners, received });
    return { send: (message) => received.push(message), stop: async () => {} };
  });
  // API calls such as `logout` have to act on this manager, not on the one the backend came with.
  terminal.backend.sync = manager;
  const signedOutWith = (message: string) =>
    expect.poll(manager.getAppStatus).toEqual({ status: "session-expired", message });
  return { ...terminal, network, manager, workers, signedOutWith };
}

test("two starts make one worker, and a start that a stop overtakes makes none", async () => {
  const { manager, workers } = await setUp();
  await Promise.all([manager.spawnSyncProcesses(10), manager.killSyncProcesses()]);
  expect(workers).toHaveLength(0);
  await Promise.all([manager.spawnSyncProcesses(), manager.spawnSyncProcesses()]);
  expect(workers).toHaveLength(1);
});

test("a worker that keeps crashing is restarted ever more slowly", async () => {
  const { manager, workers, logger } = await setUp();
  await manager.spawnSyncProcesses();
  onTestFinished(() => void vi.useRealTimers());
  for (let crashes = 1; crashes <= 7; crashes++) {
    // Time is faked just around the crash, to skip the wait before the restart. The start itself
    // then runs on real timers.
    vi.useFakeTimers({ toFake: ["setTimeout"] });
    workers.at(-1)?.onExit(1);
    vi.runOnlyPendingTimers();
    vi.useRealTimers();
    await expect.poll(() => workers).toHaveLength(crashes + 1);
  }
  // The first number in each warning doubles from 2 to 32, then stays at 60 where 64 would be
  // next.
  expect(logger.lines.warn.map((line) => Number(/\d+/.exec(line)))).toEqual([2, 4, 8, 16, 32, 60, 60]);
});

test("a worker that cannot be started is started later", async () => {
  const beforeStart = vi.fn().mockImplementationOnce(() => {
    throw new Error("spawn ENOMEM");
  });
  const { manager, workers } = await setUp(undefined, beforeStart);
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  // A failed start resolves to false instead of rejecting, and leaves a timer that tries again.
  expect(await manager.spawnSyncProcesses()).toBe(false);
  vi.runOnlyPendingTimers();
  await vi.waitFor(() => expect(workers).toHaveLength(1));
});

test("a saved sign-in of another terminal starts nothing and is removed", async () => {
  const { manager, backend, db, signedOutWith } = await setUp();
  // The session file still names the old terminal, so the check ends in "session_mismatch".
  await db("app_config").update({ terminal_id: 8 });
  expect(await manager.spawnSyncProcesses()).toBe(false);
  await signedOutWith("Please log in again.");
  // This reason is given when no session file exists, so it proves the removal.
  expect((await hasValidSession(backend)).reason).toBe("missing_session");
});

test.each(["a locked database", "a saved sign-in that cannot be opened"])("%s signs nobody out", async (trouble) => {
  const { manager, backend, dataDir, workers } = await setUp();
  const session = join(dataFolderOf(dataDir), "session.json");
  onTestFinished(() => void vi.useRealTimers());
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  if (trouble === "a locked database") {
    const locked = Object.assign(new Error("database is locked"), { code: "SQLITE_BUSY" });
    vi.spyOn(backend.tenants, "getKnexForCurrentTenant").mockRejectedValueOnce(locked);
  } else {
    renameSync(session, `${session}.kept`);
    // A folder in the file's place exists but cannot be read as a file, so the check reports a
    // "validation_error". Unreadable JSON would not do: it counts as "damaged" and is written anew
    // from the configuration row.
    mkdirSync(session);
  }

  // Not awaited, because the start stays pending until the faked timer below lets it try again.
  // The obstacle must be gone by then.
  const started = manager.spawnSyncProcesses();
  await vi.waitFor(() => expect(manager.getAppStatus()?.message).toMatch(/^(Another program|Your books cannot)/));
  expect(workers).toHaveLength(0);
  if (existsSync(`${session}.kept`)) {
    rmdirSync(session);
    renameSync(`${session}.kept`, session);
  }
  vi.runOnlyPendingTimers();
  expect(await started).toBe(true);
  expect(workers).toHaveLength(1);
});

test.each([
  ["filled with zeros", (file: string) => writeFileSync(file, Buffer.alloc(statSync(file).size))],
  ["cut short", (file: string) => truncateSync(file, 9000)],
])("a database %s is set aside by name, and signs nobody out", async (_, damage) => {
  const { dataDir, close } = await createTestBackend();
  await close();
  const file = join(dataFolderOf(dataDir), "u1", "ZT1.vrn");
  damage(file);
  const damaged = readFileSync(file);

  const { backend, shell } = createEmptyBackend({ dataDir });
  const box = vi.spyOn(shell, "showMessageBox");
  expect(await backend.sync.spawnSyncProcesses()).toBe(false);
  // No status means that no expired session was announced, although nothing could start.
  expect(backend.sync.getAppStatus()).toBeNull();
  const kept = /kept as (.*)\.$/.exec(String(box.mock.lastCall?.[0].message))?.[1];
  expect(readFileSync(String(kept))).toEqual(damaged);
  expect(countUnsentChanges(dataDir)).toBeNull();
});

test("damage that only a query meets has the file replaced at the next start; its numbers go on", async () => {
  const first = await createTestBackend();
  await first.db("document_sequence").update({ sequence: 50 });
  const { rootpage } = await first.db("sqlite_schema").where({ name: "sync_queue" }).first();
  await first.close();
  const file = join(dataFolderOf(first.dataDir), "u1", "ZT1.vrn");
  // SQLite counts pages from 1, so with pages of 4096 bytes a root page of 5 blanks bytes 16384 to
  // 20479. The rest stays intact, so the file still opens and `app_config` can be read; the sale
  // is what meets the damage.
  writeFileSync(file, readFileSync(file).fill(0, (rootpage - 1) * 4096, rootpage * 4096));

  const second = createEmptyBackend({ dataDir: first.dataDir });
  const { db } = await openContext(second.backend);
  expect(await db("app_config")).toHaveLength(1);
  expect(await second.api.saveSalesOrder({ saleOrder: saleOrder() })).toMatchObject({
    data: "Your books on this computer are damaged. Please restart the app.",
  });
  await second.close();
  const third = createEmptyBackend({ dataDir: first.dataDir });
  expect(dataOf(await third.api.getUserDetails())).toEqual([]);
  expect(third.backend.tenants.takeSetAside()).toHaveLength(1);
  await third.api.setCurrentTenant({ businessId: "ZT1", userId: 1 });
  const { db: replaced } = await openContext(third.backend);
  // The replacement carries on from the old file's 50, so numbers already used are not given out
  // again.
  expect(await replaced("document_sequence").first()).toMatchObject({ sequence: 50 });
});

test("a strange program that refuses everybody at the server's address signs nobody out", async () => {
  // The time check gets this 401 too, so `isServerItself` is false and the refusal does not count
  // as the server's own.
  const { manager, workers, network } = await setUp(() => ({ status: 401, body: { message: "Unauthorized" } }));
  await manager.spawnSyncProcesses();
  await manager.reconcile("startup");
  // Without this, the test would also pass if the run had never asked the server anything.
  expect(network.sentTo("GET sync/parties")).not.toEqual([]);
  await workers[0]?.onMessage({ type: "socket-config-request" });
  await workers[0]?.onMessage({ type: "socket-session-invalid" });
  expect(workers[0]?.received).toEqual([{ type: "socket-config-updated" }, { type: "socket-config-updated" }]);
  expect(manager.getAppStatus()?.status).toBe("sync-starting");
});

/**
 * The time check succeeds, which makes `isServerItself` true. Whether the 403 counts as the
 * server's own then depends on `body`: a record does, a page of text does not.
 */
const refusingWith =
  (body: unknown): Interference =>
  ({ address }) =>
    address === "POST config/check-system-time" ? { status: 200, body: { data: true } } : { status: 403, body };

test("a web filter's page signs nobody out", async () => {
  const { manager, network } = await setUp(refusingWith("<html>Blocked</html>"));
  await manager.spawnSyncProcesses();
  await manager.reconcile("startup");
  expect(network.sentTo("GET sync/parties")).not.toEqual([]);
  expect(manager.getAppStatus()?.status).toBe("sync-starting");
});

test("a 403 signs out in a run but not on the channel", async () => {
  const { manager, workers, signedOutWith } = await setUp(refusingWith({ message: "No access" }));
  await manager.spawnSyncProcesses();
  await workers[0]?.onMessage({ type: "socket-config-request" });
  expect(workers[0]?.received).toEqual([{ type: "socket-config-updated" }]);

  await manager.reconcile("startup");
  await signedOutWith("Please log in again.");
  expect(manager.hasRunningSyncProcesses()).toBe(false);
});

test("a stop completes a sign-out that waits for an import, and a new sign-in can start", async () => {
  const { manager, workers, db, api, signedOutWith } = await setUp();
  await manager.spawnSyncProcesses();
  // A row still being processed holds up the sign-out.
  await db("import_queue").insert({ type: "party", status: "processing" });
  // This message supplies the reason that the user reads once the sign-out completes; the next one
  // reports the session as invalid.
  workers[0]?.onMessage({ type: "socket-auth-notification", trigger: "auth.deactive" });
  workers[0]?.onMessage({ type: "socket-session-invalid" });
  await manager.whenIdle();
  expect(manager.getAppStatus()?.status).toBe("sync-starting");

  await manager.killSyncProcesses();
  await signedOutWith("The user has been deactivated.");
  await api.saveUserDetail({ id: 1, user: 1, tenant_id: 1, terminal_id: 7, token: "new-token" });
  expect(await manager.spawnSyncProcesses()).toBe(true);
});

test("signing out cancels the request of a run and waits for the run's end", async () => {
  // The answer never comes, so the run can end only by being cancelled.
  const { manager, network, api } = await setUp(at("GET sync/parties", () => new Promise(() => {})));
  void manager.reconcile("startup");
  await expect.poll(() => network.sentTo("GET sync/parties")).toHaveLength(1);
  const idle = vi.fn();
  void manager.whenIdle().then(idle);
  await api.logout();
  // No polling here: the run must already be over when `logout` resolves.
  expect(idle).toHaveBeenCalled();
});
