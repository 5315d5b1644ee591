import type { SyncOperation } from "#shared/syncResources.ts";
import { type Member, requireRight, sha256 } from "../frame/access.ts";
import type { Database, Row } from "../frame/database.ts";
import { Refusal } from "../frame/refusal.ts";
import type { Books } from "./books.ts";
import { findRecord, type RecordType, stampTime } from "./records.ts";
import { resources } from "./resources/index.ts";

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

export interface Push {
  type: RecordType;
  id: number;
  operation: SyncOperation;
  payload: Row;
  idempotencyKey?: string;
}

/** What a terminal writes back onto its row. */
export interface PushResult {
  id: number;
  resource_id: number;
  status: "synced" | "errored" | "validation_failed";
  log: string | null;
  synced_at?: string;
  syncstamp?: number;
}

/** Notes the key, and says whether this very request came before. */
function isKeyUsed(db: Database, key: string, digest: string): boolean {
  const used = db.get<{ digest: string }>("SELECT digest FROM idempotency_keys WHERE key = ?", key);
  if (used && used.digest !== digest) {
    throw new Refusal(409, "sync.key_reused", "This idempotency key was already used for a different request.");
  }
  db.run("DELETE FROM idempotency_keys WHERE used_at < ?", Date.now() - KEY_LIFETIME_MS);
  db.run("REPLACE INTO idempotency_keys VALUES (?, ?, ?)", key, digest, Date.now());
  return used !== undefined;
}

/**
 * A terminal that missed the answer sends the same content again under a new key. Taken for a fresh edit, it would undo
 * what others did to the record meanwhile. Notes the content, and says whether it is that of the terminal's last push.
 */
function isReplay({ db, terminalId }: Books, { type, id }: Push, digest: string): boolean {
  const changed = db.run(
    `INSERT INTO last_pushes VALUES (?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET digest = excluded.digest WHERE digest <> excluded.digest`,
    type,
    id,
    terminalId,
    digest,
  );
  return changed === 0;
}

/** The last write wins, unless it is an unedited copy: that neither replaces the record nor brings it back. */
function store(books: Books, { type, id, operation, payload }: Push): void {
  const { isUnedited, transient = [] } = resources[type];
  const stored = isUnedited?.(books.db, payload) ? findRecord(books.db, type, id) : undefined;
  const state = operation === "delete" ? "deleted" : (stored?.state ?? "live");
  if (state === "purged") {
    books.touch(type, id);
    return;
  }
  const carried = Object.fromEntries(Object.entries(payload).filter(([field]) => transient.includes(field)));
  books.save(type, stored ? { ...stored.data, ...carried } : payload, state);
}

/** A deletion carries the record's last state, which may hold changes that were never sent by themselves. */
function applyDeletion(books: Books, push: Push): void {
  const { type, id, payload } = push;
  const carriesRecord = resources[type].schema.safeParse(payload).data?.id === id;
  if (carriesRecord && findRecord(books.db, type, id)?.state !== "purged") store(books, push);
  else books.remove(type, id);
}

/**
 * Whatever its outcome, a push gives the record a new stamp: while the change was pending the terminal passed over this
 * record in its pulls, and it must now get the server's version.
 */
export function applyPush(books: Books, member: Member, push: Push): PushResult {
  const { type, id, operation, payload, idempotencyKey } = push;
  const { needs, editNeeds, deleteNeeds, staffMayNotDelete } = resources[type];
  requireRight(member, (operation === "delete" && deleteNeeds) || needs);

  if (operation === "delete" && staffMayNotDelete && member.role === "staff") {
    books.touch(type, id);
    return { id, resource_id: id, status: "validation_failed", log: "Staff may not delete this record." };
  }

  const digest = sha256(JSON.stringify([type, id, operation, payload]));
  const isRepeat = (idempotencyKey && isKeyUsed(books.db, idempotencyKey, digest)) || isReplay(books, push, digest);
  const stored = editNeeds && !isRepeat && findRecord(books.db, type, id);
  if (stored) requireRight(member, editNeeds(stored.data));
  if (isRepeat) books.touch(type, id);
  else if (operation === "delete") applyDeletion(books, push);
  else store(books, push);

  return {
    id,
    resource_id: id,
    status: "synced",
    log: null,
    synced_at: stampTime(books.stamp),
    syncstamp: books.stamp,
  };
}
