/*
 * Follows a terminal from sign-in through signing out to clearing, against real files in a data
 * folder. The tests look at what lies on disk as well as at the answers: which files remain,
 * whether a token can be read in them, and whether the device id holds. Several tests open a
 * second back end on the same folder to stand for another run of the program.
 */
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import nodeMachineId from "node-machine-id";
import { expect, test, vi } from "vitest";
import { bridgeTo, createEmptyBackend, createTestBackend, dataOf } from "#testing/backend.ts";
import { dataFolderOf } from "../../db/dataFolder.ts";
import { hasValidSession } from "../../session/sessionState.ts";
import { openContext } from "../frame/operation.ts";
import { confirmClearData } from "./clearData.ts";

test("a sign-in is saved and read back, with the token in clear in no file", async () => {
  const { api, backend, dataDir, logger } = createEmptyBackend();
  const row = { id: 1, terminal_id: 3, terminal_code: "3", token: "secret-1", tenant_id: 9, is_installed: 1, user: 4 };
  await api.createTenant({ businessId: "ZT9", userId: 4 });
  await api.saveUserDetail(row);
  await api.saveSettingsConfig({ id: 1, settings: { gst_enable: 1 } });

  // Settings go in as an object and come back as JSON text; the token comes back in clear.
  expect(dataOf(await api.getSettingsConfig())).toMatchObject([{ ...row, settings: '{"gst_enable":1}' }]);
  expect(await hasValidSession(backend)).toMatchObject({ valid: true });
  expect(dataOf(await api.saveUserLogin({ data: { user: 4, token: "secret-2" } }))?.token).toBe("secret-2");

  const files = readdirSync(dataDir, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  // Proves that the search below covers the write-ahead log too, where fresh rows can sit before
  // they reach the database file.
  expect(files.map(({ name }) => name)).toContain("ZT9.vrn-wal");
  for (const { parentPath, name } of files)
    expect(readFileSync(join(parentPath, name)).includes("secret-"), name).toBe(false);
  expect(JSON.stringify(logger.lines)).not.toContain("secret-");
});

test("a token sealed on another machine asks for a new sign-in", async () => {
  const { backend, db } = await createTestBackend();
  // Text that this machine did not seal cannot be opened, so the sign-in counts as missing.
  await db("app_config").update({ token: "foreign" });
  expect(await hasValidSession(backend)).toEqual({ valid: false, reason: "missing_app_config" });
});

test("a saved sign-in that a power cut has damaged still holds", async () => {
  const { backend, dataDir } = await createTestBackend();
  // The file keeps a length but holds only zero bytes, so it is no JSON.
  writeFileSync(join(dataFolderOf(dataDir), "session.json"), "\0".repeat(100));
  const sessionState = { userId: 1, tenantId: 1, terminalId: 7 };
  // The first call must recover the state despite the damaged file; the second must find it again.
  for (const _ of ["mended", "read"]) expect(await hasValidSession(backend)).toMatchObject({ sessionState });
});

test("signing out, even twice, ends the sign-in and keeps the books", async () => {
  const { api, backend, logger, dataDir } = await createTestBackend();
  await api.logout();
  await api.logout();

  expect(logger.lines.info.filter((line) => line === "Logged out")).toHaveLength(2);
  expect(await hasValidSession(backend)).toMatchObject({ reason: "missing_session" });
  // `session.json` is gone, while the bookmark and the user's folder remain.
  expect(readdirSync(dataFolderOf(dataDir)).sort()).toEqual(["currentTenant.bmk", "u1"]);
});

test("the question before clearing counts what every user's books would lose", async () => {
  const { backend, shell, write, dataDir } = await createTestBackend();
  const ask = vi.spyOn(shell, "showMessageBox");
  async function question() {
    await confirmClearData(undefined, backend);
    // Reads the text from the latest call of the spied message box.
    return ask.mock.lastCall?.[0].message;
  }
  expect(await question()).toBe("Are you sure you want to clear all data?");

  await write((tx) => tx.queue("voucher", 5, "add"));
  // Makes another user's business the current one, so the next change is queued in a second
  // database. One change in each gives the 2 expected below.
  await backend.tenants.createDbForTenant("ZT2", "9");
  await (await openContext(backend)).write((tx) => tx.queue("party", 6, "add"));
  expect(await question()).toMatch(/will be lost: 2\.$/);
  // One unreadable database makes the whole count unknown, rather than leaving a sum that is too
  // low.
  writeFileSync(join(dataFolderOf(dataDir), "u9", "ZT3.vrn"), "damaged");
  expect(await question()).toMatch(/will be lost: their number is unknown\.$/);
});

test("copies of one computer are different terminals, and each stays the same one, also after clearing", async () => {
  // A new back end for each call, so the id has to come from the folder and not from memory.
  const idIn = async (dataDir: string) => dataOf(await createEmptyBackend({ dataDir }).api.getDeviceId());
  const { dataDir } = createEmptyBackend();
  // An update may be noted there before anybody has signed in.
  mkdirSync(dataFolderOf(dataDir), { recursive: true });
  // Two requests at once and one after them: a mark made during the first must not differ for the
  // second.
  const [id, ...again] = [...(await Promise.all([idIn(dataDir), idIn(dataDir)])), await idIn(dataDir)];
  expect(again).toEqual([id, id]);

  // As on the other computer, where the program has not run yet.
  rmSync(join(dataDir, "vorn"), { recursive: true });
  const { api, backend } = createEmptyBackend({ dataDir });
  // Same machine and same path, but the folder's mark went with the files, so this is a new
  // terminal.
  expect(dataOf(await api.getDeviceId())).not.toBe(id);

  // As installed before there were marks.
  rmSync(join(dataDir, "vorn"), { recursive: true });
  await api.createTenant({ businessId: "ZT1", userId: 1 });
  await bridgeTo(backend, "config").clearAllData();
  // The id without a mark: a hash of machine id and folder alone. A terminal with books but no
  // mark has this id and must keep it once the books are cleared.
  const unmarked = createHash("sha256").update(`${await nodeMachineId.machineId()}:${dataDir}`);
  expect(await idIn(dataDir)).toBe(unmarked.digest("hex"));
});

test("clearing empties the data folder, but not the logs, which note a loss, and allows a fresh installation", async () => {
  const { api, backend, dataDir, logger, write } = await createTestBackend();
  await write((tx) => tx.queue("voucher", 5, "add"));
  const logs = join(dataDir, "vorn", "logs");
  mkdirSync(logs);

  // A request made while clearing runs must not make it fail or leave a file behind.
  const [cleared] = await Promise.all([bridgeTo(backend, "config").clearAllData(), api.getUserDetails()]);
  expect(cleared).toMatchObject({ success: true });
  expect(readdirSync(dataFolderOf(dataDir))).toEqual([]);
  expect(existsSync(logs)).toBe(true);
  expect(logger.lines.error).toContain("Clearing unsent changes: 1");

  // The same business can be set up again and starts without a saved sign-in.
  await api.createTenant({ businessId: "ZT1", userId: 1 });
  expect(dataOf(await api.getUserDetails())).toEqual([]);
  // Clearing also succeeds where there has been no sign-in and the folder may not exist yet.
  expect(await bridgeTo(createEmptyBackend().backend, "config").clearAllData()).toMatchObject({ success: true });
});
