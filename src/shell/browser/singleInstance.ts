import { watchFile, writeFileSync } from "node:fs";
import Database from "better-sqlite3";
import { hostFile } from "../hostFiles.ts";

const WATCH_INTERVAL_MS = 250;

/**
 * Takes the data folder for this process. The lock is SQLite's lock on an empty file, which works on every
 * system and ends with the process, however that ends. A later start knocks by writing to a watched file.
 */
export function lockDataFolder(dataDir: string, onSecondStart: () => void): boolean {
  const knocker = hostFile(dataDir, "second-start");
  const lock = new Database(hostFile(dataDir, "instance.lock"), { timeout: 0 });
  try {
    lock.exec("PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE");
  } catch (error) {
    lock.close();
    if (!(error instanceof Database.SqliteError && error.code === "SQLITE_BUSY")) throw error;
    writeFileSync(knocker, String(process.pid));
    return false;
  }
  // Also keeps the connection, and with it the lock, from being collected.
  process.once("exit", () => lock.close());
  writeFileSync(knocker, "");
  watchFile(knocker, { interval: WATCH_INTERVAL_MS, persistent: false }, onSecondStart);
  return true;
}
