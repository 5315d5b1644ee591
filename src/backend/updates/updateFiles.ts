/*
 * Keeps the traces of an update on disk: a JSON file, a marker that counts by its mere existence,
 * and time-stamped copies of the current database. The small files can be written before their
 * folder exists and cleared when they are absent. The backup first moves what it can into the main
 * database file and then copies that file together with its companions.
 */
import { copyFileSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { basename, join } from "node:path";
import type { PendingUpdate } from "#shared/bridge/events.ts";
import { errorMessage } from "#shared/errors.ts";
import type { BackendCore } from "../core.ts";
import { dataFolderOf } from "../db/dataFolder.ts";
import { getCurrentTenantDbPath } from "../db/tenants.ts";

/** What an update leaves in the data folder: its pending state, the installation marker and the backup. */
export function updateFiles({ shell, logger, tenants }: BackendCore) {
  const folder = dataFolderOf(shell.dataDir);
  const stateFile = join(folder, "pendingUpdate.json");
  const markerFile = join(folder, "isUpdate.bmk");

  function write(file: string, text: string): void {
    mkdirSync(folder, { recursive: true });
    // `flush` forces the text to the disk before the call returns, so it is there even if the
    // program ends right afterwards.
    writeFileSync(file, text, { flush: true });
  }

  // A damaged file gives null just like a missing one, so it counts as no pending update; only the
  // damage is logged.
  function readPendingUpdateState(): PendingUpdate | null {
    if (!existsSync(stateFile)) return null;
    try {
      return JSON.parse(readFileSync(stateFile, "utf8"));
    } catch (error) {
      logger.warn(`[updater] Unable to read pending update state: ${errorMessage(error)}`);
      return null;
    }
  }

  async function backUpDatabase(): Promise<void> {
    const dbPath = getCurrentTenantDbPath(shell.dataDir);
    // No current business, or one whose file is gone, is no failure: the backup is skipped and the
    // caller can go on.
    if (!dbPath || !existsSync(dbPath)) {
      logger.info("[updater] No current tenant DB found; skipping pre-update backup");
      return;
    }
    // A database that does not open is still worth its copy: the update may be what mends it.
    const db = await tenants.getKnexForCurrentTenant().catch(() => null);
    // Moves the write-ahead log into the main file, so that the main copy is as complete as it can
    // be. Without a connection this is skipped, and the copied log holds the remainder.
    await db?.raw("PRAGMA wal_checkpoint(FULL)");

    const backups = join(folder, "backups", "updates");
    // Windows allows no colon in a file name, so a time such as `10:01:00.000Z` becomes
    // `10-01-00-000Z`.
    const name = `${basename(dbPath)}.${shell.version}.${new Date().toISOString().replace(/[:.]/g, "-")}.backup`;
    // The suffix also ends the name of the copy, because SQLite looks for the log under the
    // database's full name plus `-wal`. The copies thus open together as they are.
    const suffixes = ["", "-wal", "-shm"].filter((suffix) => existsSync(dbPath + suffix));
    mkdirSync(backups, { recursive: true });
    // Synchronous, so that no write can fall between the copies.
    for (const suffix of suffixes) copyFileSync(dbPath + suffix, join(backups, name + suffix));
    const files = suffixes.map((suffix) => name + suffix).join(", ");
    logger.info(`[updater] SQLite backup created before update install: ${backups} files=${files}`);
  }

  return {
    readPendingUpdateState,
    // Replaces the whole file; a partial state is not merged with the stored one.
    writePendingUpdateState: (state: Partial<PendingUpdate>) => write(stateFile, JSON.stringify(state, null, 2)),
    clearPendingUpdateState: () => rmSync(stateFile, { force: true }),
    hasMarker: () => existsSync(markerFile),
    writeMarker: () => write(markerFile, "1"),
    clearMarker: () => rmSync(markerFile, { force: true }),
    backUpDatabase,
  };
}
