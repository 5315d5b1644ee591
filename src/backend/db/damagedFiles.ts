import { existsSync, readdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import Database from "better-sqlite3";

const MARK = ".damaged-";
const SUSPICION = ".suspect";

/** For damage that a query meets in a database that did open. The file stays in use, and is checked before its next use. */
export const suspect = (dbPath: string) => writeFileSync(dbPath + SUSPICION, "");

/** Throws SQLite's error when a suspected file is damaged indeed. */
export function checkSuspected(dbPath: string): void {
  if (!existsSync(dbPath + SUSPICION)) return;
  const db = new Database(dbPath, { fileMustExist: true });
  try {
    const verdict = String(db.pragma("quick_check(1)", { simple: true }));
    if (verdict !== "ok") throw new Database.SqliteError(verdict, "SQLITE_CORRUPT");
  } finally {
    db.close();
  }
  rmSync(dbPath + SUSPICION);
}

/** Renames a database and what belongs to it, and answers its new path. It no longer counts as a business's database. */
export function setAside(dbPath: string): string {
  // Such as ZT1.vrn.damaged-2026-12-24T10-15-30-000Z
  const newPath = `${dbPath}${MARK}${new Date().toISOString().replace(/\W/g, "-")}`;
  // The database goes last: a log that a crash left alone would be played into the new one.
  for (const suffix of [SUSPICION, "-wal", "-shm", ""]) {
    if (existsSync(dbPath + suffix)) renameSync(dbPath + suffix, newPath + suffix);
  }
  return newPath;
}

/** The databases that were set aside and stood at this path. */
export function damagedFilesOf(dbPath: string): string[] {
  const folder = dirname(dbPath);
  const names = readdirSync(folder).filter((name) => name.startsWith(basename(dbPath) + MARK) && name.endsWith("Z"));
  return names.map((name) => join(folder, name));
}

export const holdsDamagedFile = (folder: string) => readdirSync(folder).some((name) => name.includes(MARK));
