// What the server remembers of earlier pushes, so that it knows what comes a second time. Each memory answers a question:
// - `idempotency_keys`: did this very request come before, and only its answer was lost?
// - `last_pushes`: does a terminal repeat its last push of the record under a new key, and what was it answered?
// - `arrivals`: did this edit or deletion ever come, perhaps before the terminal was put back from a copy?
// - `voucher_versions`, in `resources/versions.ts`: was this once the voucher, so that only its payments are news?
// - `written`, a column of `records`: when did a user last change the record? Older copies of it are not taken back.

import type { Books } from "../../frame/books/books.ts";
import type { Database } from "../../frame/database.ts";
import { Refusal } from "../../frame/refusal.ts";
import type { Push } from "./messages.ts";

const KEY_LIFETIME_MS = 7 * 24 * 60 * 60_000;

export const pushTables = `
  CREATE TABLE idempotency_keys (key TEXT PRIMARY KEY, digest TEXT NOT NULL, used_at INTEGER NOT NULL) WITHOUT ROWID;
  CREATE INDEX idempotency_keys_age ON idempotency_keys (used_at);
  CREATE TABLE last_pushes (
    type TEXT NOT NULL,
    id INTEGER NOT NULL,
    terminal_id INTEGER NOT NULL,
    digest TEXT NOT NULL,
    PRIMARY KEY (type, id, terminal_id)
  ) WITHOUT ROWID;`;

export const arrivalTable = `
  CREATE TABLE arrivals (id INTEGER NOT NULL, change TEXT NOT NULL, PRIMARY KEY (id, change)) WITHOUT ROWID;`;

/** Notes the key, and says whether this very request came before. */
export function isKeyUsed(db: Database, key: string, digest: string): boolean {
  const used = db.get<{ digest: string }>("SELECT digest FROM idempotency_keys WHERE key = ?", key);
  if (used && used.digest !== digest) {
    throw new Refusal(409, "sync.key_reused", "This idempotency key was already used for a different request.");
  }
  db.run("DELETE FROM idempotency_keys WHERE used_at < ?", Date.now() - KEY_LIFETIME_MS);
  db.run("REPLACE INTO idempotency_keys (key, digest, used_at) VALUES (?, ?, ?)", key, digest, Date.now());
  return used !== undefined;
}

/**
 * A terminal that missed the answer sends the same content again under a new key. Taken for a fresh edit, it would undo
 * what others did to the record meanwhile. Notes the content, and says whether it is that of the terminal's last push.
 */
export function isReplay({ db, terminalId }: Books, { type, id }: Push, digest: string): boolean {
  const changed = db.run(
    `INSERT INTO last_pushes (type, id, terminal_id, digest) VALUES (?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET digest = excluded.digest WHERE digest <> excluded.digest`,
    type,
    id,
    terminalId,
    digest,
  );
  return changed === 0;
}

const THIS_PUSH = "type = :type AND id = :id AND terminal_id = :terminalId AND digest = :digest";

/** Keeps the stamp that the terminal's last push was answered, for when that answer is lost. */
export function noteAnswer({ db, terminalId }: Books, { type, id }: Push, digest: string, stamp?: number): void {
  const values = { type, id, terminalId, digest, stamp: stamp ?? null };
  db.run(`UPDATE last_pushes SET stamp = :stamp WHERE ${THIS_PUSH}`, values);
}

export function answeredStamp({ db, terminalId }: Books, { type, id }: Push, digest: string): number | undefined {
  const values = { type, id, terminalId, digest };
  return db.get<{ stamp: number }>(`SELECT stamp FROM last_pushes WHERE ${THIS_PUSH}`, values)?.stamp ?? undefined;
}

/** Notes an edit or a deletion, and says whether it never came before. */
export const isNewChange = (db: Database, id: number, change: string): boolean =>
  db.run("INSERT INTO arrivals (id, change) VALUES (?, ?) ON CONFLICT DO NOTHING", id, change) > 0;
