import { randomUUID } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import Database from "better-sqlite3";
import type { BooksMark } from "#shared/sync/booksMark.ts";
import type { Logger } from "../logging/logger.ts";
import { holdsDamagedFile } from "./damagedFiles.ts";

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

/**
 * Another server may give a new business the id of one whose books lie here. So a file is tied to the time at which its
 * business was founded, where the server tells it, and the namesake gets a file of its own.
 */
export function fileOfBusiness(dbPath: string, foundedAt: string | undefined): string {
  const founded = foundedAt?.replace(/\D/g, "");
  if (!founded) return dbPath;
  const note = `${dbPath}.founded`;
  if (!existsSync(note)) writeFileSync(note, founded, { flush: true });
  if (readFileSync(note, "utf8") === founded) return dbPath;
  return `${dbPath.slice(0, -DATABASE_EXTENSION.length)}-${founded}${DATABASE_EXTENSION}`;
}

/** How far a closed database has got with its server. Throws when it cannot be read. */
export function readSyncPosition(dbPath: string) {
  const db = new Database(dbPath, { fileMustExist: true });
  try {
    const first = <Row>(query: string) => db.prepare<[], Row>(query).get();
    return {
      tenant_id: first<{ tenant_id: number }>("select tenant_id from app_config")?.tenant_id,
      mark: first<BooksMark>("select epoch, stamp from sync_mark order by id desc"),
      hasUnsentBills: Boolean(
        first("select 1 from sync_queue where resource_type in ('voucher', 'payment', 'subscription')"),
      ),
      // What the server refused of a batch is known only once the batch has been checked. A draft is nowhere else.
      hasUnsentChanges: Boolean(
        first(`select 1 from sync_queue union all select 1 from voucher_draft
               union all select 1 from sync_batch where not is_checked`),
      ),
    };
  } finally {
    db.close();
  }
}

function countQueue(dbPath: string): number {
  const db = new Database(dbPath, { fileMustExist: true });
  try {
    return Number(db.prepare("select count(*) from sync_queue").pluck().get());
  } finally {
    db.close();
  }
}

export function databasesIn(userFolder: string): string[] {
  return readdirSync(userFolder)
    .filter((name) => name.endsWith(DATABASE_EXTENSION))
    .map((name) => join(userFolder, name));
}

function userFolders(appPath: string): string[] {
  const folder = dataFolderOf(appPath);
  if (!existsSync(folder)) return [];
  return readdirSync(folder, { withFileTypes: true })
    .filter((entry) => entry.isDirectory() && entry.name.startsWith("u"))
    .map((entry) => join(entry.parentPath, entry.name));
}

/**
 * Tells apart computers whose disks were copied from one image, and the machine's id with them. A terminal that had books
 * before there were marks has an empty one, and keeps its id. Two calls at once get the same, since neither waits.
 */
export function deviceMark(appPath: string): string {
  const file = join(appPath, "vorn", "device.mark");
  if (!existsSync(file)) {
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(`${file}.new`, userFolders(appPath).length > 0 ? "" : randomUUID(), { flush: true });
    renameSync(`${file}.new`, file);
  }
  return readFileSync(file, "utf8");
}

/** Never fails. */
export function otherUserFolders(appPath: string, userId: string, logger: Logger): string[] {
  try {
    return userFolders(appPath).filter((folder) => basename(folder) !== `u${userId}`);
  } catch (error) {
    logger.error("Unable to list the data folder", error);
    return [];
  }
}

/** How many changes in all the databases have not reached a server; null when one of them cannot tell. */
export function countUnsentChanges(appPath: string): number | null {
  try {
    const folders = userFolders(appPath);
    if (folders.some(holdsDamagedFile)) return null;
    const counts = folders.flatMap(databasesIn).map(countQueue);
    return counts.reduce((sum, count) => sum + count, 0);
  } catch {
    return null;
  }
}
