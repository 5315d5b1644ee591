import { existsSync, readdirSync, renameSync } from "node:fs";

const MARK = ".damaged-";

/** Whether SQLite calls the file itself damaged. One that is only locked, or on a full disk, is not. */
export const isDamage = (error: unknown) => /^SQLITE_(NOTADB|CORRUPT)/.test(String(Object(error).code));

/** Renames a database and what belongs to it, and answers its new path. It no longer counts as a business's database. */
export function setAside(dbPath: string): string {
  const newPath = `${dbPath}${MARK}${new Date().toISOString().replace(/\W/g, "-")}`;
  // The database goes last: a log that a crash left alone would be played into the new one.
  for (const suffix of ["-wal", "-shm", ""]) {
    if (existsSync(dbPath + suffix)) renameSync(dbPath + suffix, newPath + suffix);
  }
  return newPath;
}

export const holdsDamagedFile = (folder: string) => readdirSync(folder).some((name) => name.includes(MARK));
