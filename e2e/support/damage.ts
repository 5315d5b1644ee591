import { readFileSync, writeFileSync } from "node:fs";
import Database from "better-sqlite3";

/**
 * Fills a database with zeros, and answers what it held. Its program has stopped, but on Windows, where it cannot be asked
 * to quit, SQLite's log is left. The log would heal the damage, and so is first written into the file.
 */
export function damage(file: string): Buffer {
  const database = new Database(file);
  database.pragma("wal_checkpoint(TRUNCATE)");
  database.close();
  const whole = readFileSync(file);
  writeFileSync(file, Buffer.alloc(50_000));
  return whole;
}
