/*
 * Takes a test terminal through the whole update: the check of the feed, the wait for unsent
 * changes, the download, the backup with the installation, and the clean-up at the next launch.
 * The updater is replaced or watched by spies, while the database, the update files and, in one
 * test, the server do real work. Results are read from the events sent to the shell and from what
 * is left in the data folder.
 */
import { readdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import Database from "better-sqlite3";
import { expect, test, vi } from "vitest";
import { bridgeTo, createEmptyBackend, createTestBackend, dataOf } from "#testing/backend.ts";
import { at, offline, startNetwork } from "#testing/network.ts";
import { pulled } from "#testing/server.ts";
import { startBusiness } from "#testing/terminal.ts";

const RELEASE = { version: "2.0.0", releaseDate: "2026-01-05" };
/**
 * What a found but not yet downloaded `RELEASE` looks like, both in the event and in the stored
 * state.
 */
const REQUIRED = { required: true, downloaded: false, releaseName: null, ...RELEASE };

async function packagedTerminal(options: Parameters<typeof createTestBackend>[0] = {}) {
  const terminal = await createTestBackend({
    ...options,
    config: { updateFeedUrl: "https://feed.example/", track: "beta", ...options.config },
  });
  const { backend, shell } = terminal;
  // An unpackaged program does not check for updates, so without this the tests would see no
  // events.
  Object.assign(shell, { isPackaged: true });
  // `check` finds `RELEASE` from the start. `download` and `install` keep the test updater's
  // behaviour until a test replaces it.
  return {
    ...terminal,
    updates: backend.updates,
    config: bridgeTo(backend, "config"),
    check: vi.spyOn(shell.updater, "check").mockResolvedValue(RELEASE),
    download: vi.spyOn(shell.updater, "download"),
    install: vi.spyOn(shell.updater, "install"),
    lastEvent: () => shell.sent.at(-1),
  };
}

test("an unpackaged program never checks", async () => {
  const { backend, shell, logger } = createEmptyBackend({ config: { updateFeedUrl: "https://feed.example/" } });
  await backend.updates.startUpdate();
  // Not even a log line may appear, so the call has to return before it does anything.
  expect([shell.sent, logger.lines.info]).toEqual([[], []]);
});

test("a found update is required, through failed checks, until the feed withdraws it", async () => {
  const { backend, updates, config, check, download, lastEvent } = await packagedTerminal();
  const stopSync = vi.spyOn(backend.sync, "killSyncProcesses");
  const startSync = vi.spyOn(backend.sync, "spawnSyncProcesses").mockResolvedValue(true);
  // The second call comes while the first is still running and must join it: the feed is asked
  // once.
  await Promise.all([updates.startUpdate(), updates.startUpdate()]);
  expect(check.mock.calls).toEqual([
    [{ url: `https://feed.example/updates/beta/${process.platform}`, channel: "zt-beta" }],
  ]);
  expect(stopSync).toHaveBeenCalled();
  expect(lastEvent()).toEqual({ channel: "update-available", payload: REQUIRED });

  // A failed check says nothing about the update, so the stored state stays and sync is not
  // started again.
  check.mockRejectedValue(new Error("Offline"));
  await updates.startUpdate();
  expect(lastEvent()).toEqual({ channel: "update-error", payload: { message: "Offline" } });
  expect(await config.getPendingUpdateState()).toEqual(REQUIRED);
  expect(startSync).not.toHaveBeenCalled();

  // The feed offers nothing any more, yet the first call still ends with the download's error. Two
  // further calls see the update withdrawn, and sync is started once, not once for each call.
  check.mockResolvedValue(null);
  download.mockRejectedValue(new Error("Not found"));
  await updates.flushAndDownload();
  expect(lastEvent()).toEqual({ channel: "update-error", payload: { message: "Not found" } });
  for (let times = 0; times < 2; times++) await updates.flushAndDownload();
  expect(lastEvent()?.channel).toBe("update-not-available");
  expect(updates.hasPendingMandatoryUpdate()).toBe(false);
  expect(startSync).toHaveBeenCalledOnce();
});

test("a program that has no feed any more forgets the update that waits", async () => {
  const { backend, updates, lastEvent } = await packagedTerminal();
  const startSync = vi.spyOn(backend.sync, "spawnSyncProcesses").mockResolvedValue(true);
  await updates.startUpdate();
  // The feed goes while an update waits. The stored state has to go with it and sync has to start
  // again, or the terminal would wait for an update that cannot come.
  backend.config.updateFeedUrl = undefined;
  await updates.startUpdate();
  expect([lastEvent()?.channel, updates.readPendingUpdateState()]).toEqual(["update-not-available", null]);
  expect(startSync).toHaveBeenCalledOnce();
});

test("nothing is downloaded until the server, put back from a backup or not, has all that it does not refuse", async () => {
  const server = await startBusiness();
  const network = await startNetwork(server.url);
  const { config: appConfig } = await server.installTerminal();
  const { api, backend, db, shell, logger, updates, download, lastEvent } = await packagedTerminal({
    appConfig,
    config: { apiUrl: network.url },
  });
  const addCategory = async (name: string) => dataOf(await api.createCategory({ category: { name, type: "product" } }));
  await backend.sync.reconcile("startup");
  // Taken before "Grains" is sent, so putting it back makes the server lose a record that the
  // terminal has delivered already.
  const restore = server.backUp();
  await addCategory("Grains");
  await backend.sync.whenIdle();

  // The server refuses the plan for good, so the plan stays in the queue to the end of the test.
  const refuse = at("POST training-plans", () => ({ status: 413, body: "Too large" }));
  network.interfere = refuse;
  dataOf(await api.createTrainingPlan({ trainer_id: 1, title: "Lean", type: "diet" }));
  await backend.sync.whenIdle();
  network.interfere = offline;
  await addCategory("Spices");
  await updates.flushAndDownload();
  // "Grains" has left the queue, so the two are the refused plan and "Spices", which cannot be
  // sent offline.
  expect(lastEvent()).toEqual({ channel: "update-sync-blocked", payload: { pendingCount: 2 } });
  expect(download).not.toHaveBeenCalled();

  await restore();
  // The network is back but the plan is still refused. Only "Spices" and the lost "Grains" can be
  // delivered, and the plan must not hold up the download.
  network.interfere = refuse;
  download.mockImplementation(async (report) => {
    // The event cuts 37.96 down to 37, while the log rounds it to one decimal, 38.0.
    report({ percent: 37.96, bytesPerSecond: 10, transferred: 38, total: 100 });
    return RELEASE;
  });
  // Two calls at once must share one download.
  await Promise.all([updates.flushAndDownload(), updates.flushAndDownload()]);
  expect(download).toHaveBeenCalledOnce();
  expect(shell.sent.slice(-3)).toMatchObject([
    { channel: "update-download-started" },
    { channel: "download-progress", payload: { percent: 37 } },
    { channel: "update-downloaded", payload: { version: "2.0.0" } },
  ]);
  expect(logger.lines.info).toContain("[updater] Download speed: 10 | 38.0% (38/100)");
  expect(updates.readPendingUpdateState()).toEqual({ ...REQUIRED, downloaded: true });
  // "Grains" is there again although the restored server had lost it, so the terminal sent it a
  // second time.
  expect((await pulled(server, "categories")).map(({ name }) => name).toSorted()).toEqual(["Grains", "Spices"]);
  expect(await db("sync_queue").pluck("resource_type")).toEqual(["training_plan"]);
});

test("the installation leaves a whole backup, and the next launch clears its traces", async () => {
  const { updates, dataDir, install, close } = await packagedTerminal();
  await updates.startUpdate();
  await updates.backUpAndInstall();
  expect([install.mock.calls.length, updates.isInstalling()]).toEqual([1, true]);

  const backups = join(dataDir, "vorn", "data", "backups", "updates");
  // The main file's name is the beginning of its companions' names, so it sorts first.
  const [main = ""] = readdirSync(backups).sort();
  expect(main).toMatch(/^ZT1\.vrn\.1\.0\.0\.\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{3}Z\.backup$/);
  const copy = new Database(join(backups, main));
  // Reading a row shows that the copy opens as a database and holds the terminal's data.
  expect(copy.prepare("select terminal_id from app_config").pluck().get()).toBe(7);
  copy.close();

  await close();
  // A second back end on the same folder plays the next launch.
  const next = createEmptyBackend({ dataDir }).backend.updates;
  const migrated = next.maybeRunPostUpdateMigration();
  // Checked before the promise is awaited: the pending state has to be gone as soon as the call
  // returns, the marker only when the promise resolves.
  expect(next.readPendingUpdateState()).toBeNull();
  await migrated;
  expect(next.isInstalling()).toBe(false);
});

test("a failed installation or backup is reported and leaves no marker", async () => {
  const refused = await packagedTerminal();
  refused.install.mockRejectedValue(new Error("No permission"));
  const unsaved = await packagedTerminal();
  // A file in the place of the `backups` folder makes creating that folder fail, and the backup
  // with it.
  writeFileSync(join(unsaved.dataDir, "vorn", "data", "backups"), "in the way");

  for (const { updates, lastEvent } of [refused, unsaved]) {
    await updates.backUpAndInstall();
    expect([lastEvent()?.channel, updates.isInstalling()]).toEqual(["update-error", false]);
  }
  // Without a backup the installation must not even begin.
  expect(unsaved.install).not.toHaveBeenCalled();
});
