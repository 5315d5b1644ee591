/*
 * Stores each setting as JSON text under its key, so that numbers, booleans and null come back
 * with their type.
 */
import type { Database } from "../frame/database.ts";

export type Settings = Record<string, string | number | boolean | null>;

export function readSettings(db: Database): Settings {
  const rows = db.all<{ key: string; value: string }>("SELECT key, value FROM settings");
  return Object.fromEntries(rows.map(({ key, value }) => [key, JSON.parse(value)]));
}

/** One value, without reading the logo and the signature along with it. */
export function readSetting(db: Database, key: string): Settings[string] {
  // A key that was never written reads as null, just like a stored null.
  return JSON.parse(db.get<{ value: string }>("SELECT value FROM settings WHERE key = ?", key)?.value ?? "null");
}

/**
 * Keys that are not passed keep their value.
 */
export function writeSettings(db: Database, settings: Settings): void {
  for (const [key, value] of Object.entries(settings)) {
    db.run("REPLACE INTO settings (key, value) VALUES (?, ?)", key, JSON.stringify(value));
  }
}
