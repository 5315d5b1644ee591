import { mkdirSync, readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import Database from "better-sqlite3";
import type { Logger } from "../logging/logger.ts";

const DATABASE_EXTENSION = ".vrn";

/** The folder of the databases, the bookmarks and the saved sign-in. It may not exist yet. */
export function dataFolderOf(appPath: string): string {
  return join(appPath, "vorn", "data");
}

/** The data folder, or a user's folder in it, created when missing; null when that fails. */
export function initDataDirectories(appPath: string, userId?: string | null, logger?: Logger): string | null {
  const folder = join(dataFolderOf(appPath), userId ? `u${userId}` : "");
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    return folder;
  } catch (error) {
    logger?.error(`Unable to create ${folder}`, error);
    return null;
  }
}

function isPlainName(id: string): boolean {
  return id !== "." && id !== ".." && /^[^/\\:\0]+$/.test(id);
}

export function getTenantDbFilePath(appPath: string, tenantId: string, userId: string, logger: Logger): string {
  const folder = isPlainName(tenantId) && isPlainName(userId) && initDataDirectories(appPath, userId, logger);
  if (!folder) throw new Error("Filesys ERR - Unable to create directory");
  return join(folder, tenantId + DATABASE_EXTENSION);
}

function hasUnsentChanges(dbPath: string): boolean {
  const db = new Database(dbPath, { fileMustExist: true });
  try {
    const hasRow = (query: string) => db.prepare(query).get() !== undefined;
    const holds = (table: string, condition = "true") =>
      hasRow(`select 1 from sqlite_master where name = '${table}'`) &&
      hasRow(`select 1 from ${table} where ${condition}`);
    // What the server refused of a batch is known only once the batch has been checked.
    return holds("sync_queue") || holds("sync_batch", "not is_checked");
  } finally {
    db.close();
  }
}

function removeUserFolder(folder: string, logger: Logger): void {
  const databases = readdirSync(folder).filter((name) => name.endsWith(DATABASE_EXTENSION));
  if (databases.some((name) => hasUnsentChanges(join(folder, name)))) {
    logger.warn(`Kept ${folder}: it holds changes that have not reached the server`);
  } else {
    rmSync(folder, { recursive: true, force: true });
  }
}

/** Removes the other users' databases, except where one holds unsent work or cannot be examined. Never fails. */
export function deleteOtherUserDirs(appPath: string, userId: string, logger: Logger): void {
  const dataFolder = dataFolderOf(appPath);
  try {
    for (const entry of readdirSync(dataFolder, { withFileTypes: true })) {
      if (!entry.isDirectory() || !entry.name.startsWith("u") || entry.name === `u${userId}`) continue;
      try {
        removeUserFolder(join(dataFolder, entry.name), logger);
      } catch (error) {
        logger.error(`Unable to remove the user folder ${entry.name}`, error);
      }
    }
  } catch (error) {
    logger.error("Unable to list the data folder", error);
  }
}
