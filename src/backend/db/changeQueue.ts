import { randomUUID } from "node:crypto";
import type { Knex } from "knex";
import { nowTimestamp } from "#shared/dates.ts";
import type { SyncOperation, SyncResourceType } from "#shared/syncResources.ts";

export interface QueuedChange {
  type: SyncResourceType;
  id: number;
  operation: SyncOperation;
  /** Fields that travel with the record but are not stored on it, such as reward points. */
  extra?: Record<string, unknown>;
}

/** The extra field of a change to a voucher itself, as opposed to its payments. It never leaves the terminal. */
export const VOUCHER_EDIT = { is_edit: true };

export interface QueueRow {
  id: number;
  resource_id: number;
  resource_type: SyncResourceType;
  operation: SyncOperation;
  is_batch: number;
  idempotency_key: string;
  extra_payload: string | null;
}

function buildDirectSyncIdempotencyKey({ type, operation, id }: QueuedChange): string {
  return `direct-${type}-${operation}-${id}-${randomUUID()}`;
}

export function changeOf(row: QueueRow): QueuedChange {
  return { type: row.resource_type, id: row.resource_id, operation: row.operation };
}

function insertRow(db: Knex, change: QueuedChange) {
  return db("sync_queue")
    .insert({
      resource_id: change.id,
      resource_type: change.type,
      operation: change.operation,
      is_batch: false,
      idempotency_key: buildDirectSyncIdempotencyKey(change),
      extra_payload: change.extra ? JSON.stringify(change.extra) : null,
    })
    .onConflict(["resource_id", "resource_type"]);
}

/** A record that has changed since it was queued is no longer the mere copy that `lost_stamp` declares it to be. */
function mergedExtra(db: Knex, older: string, newer: string) {
  const kept = `json_remove(${older}, '$.lost_stamp')`;
  return db.raw(`coalesce(json_patch(${kept}, ${newer}), ${kept}, ${newer})`);
}

/** Records a change for the server. A record has one queue row, which keeps its place and its extra fields. */
export async function dumpToSyncQueue(db: Knex, change: QueuedChange): Promise<void> {
  await insertRow(db, change).merge({
    operation: change.operation,
    is_batch: false,
    idempotency_key: db.raw("excluded.idempotency_key"),
    extra_payload: mergedExtra(db, "extra_payload", "excluded.extra_payload"),
    updated_at: nowTimestamp(),
  });
}

/** Queues an earlier change again. A row that is there already is newer, and only gains the extra fields it lacks. */
export async function requeue(db: Knex, change: QueuedChange): Promise<void> {
  await insertRow(db, change).merge({ extra_payload: mergedExtra(db, "excluded.extra_payload", "extra_payload") });
}

/** Adds extra fields to a record's queue row, if it has one, and tells whether it has. */
export async function addExtra(db: Knex, { type, id, extra }: Omit<QueuedChange, "operation">): Promise<boolean> {
  const extra_payload = db.raw("json_patch(coalesce(extra_payload, '{}'), ?)", [JSON.stringify(extra)]);
  return (await db("sync_queue").where({ resource_type: type, resource_id: id }).update({ extra_payload })) > 0;
}

export function readQueue(db: Knex): Promise<QueueRow[]> {
  return db("sync_queue").orderBy("id");
}

export function findQueueRow(db: Knex, { type, id }: QueuedChange): Promise<QueueRow | undefined> {
  return db("sync_queue").where({ resource_type: type, resource_id: id }).first();
}

/** Matches a row only while no newer change has rewritten it. */
function unchangedRow(db: Knex, { id, idempotency_key }: QueueRow) {
  return db("sync_queue").where({ id, idempotency_key });
}

/** The server refuses a changed payload under a key it has seen, so every new attempt takes a new key. */
export async function renewKey(db: Knex, row: QueueRow): Promise<QueueRow | undefined> {
  const idempotency_key = buildDirectSyncIdempotencyKey(changeOf(row));
  const changed = await unchangedRow(db, row).update({ idempotency_key, updated_at: nowTimestamp() });
  return changed ? { ...row, idempotency_key } : undefined;
}

/** Removes the row that was sent. A change made in the meantime stays queued. */
export function retireRow(db: Knex, row: QueueRow): Promise<number> {
  return unchangedRow(db, row).delete();
}

/** The ids of a type's records with a change that the server has not confirmed: queued, or in an unchecked batch. */
export function pendingIdsOf(db: Knex, type: SyncResourceType): Knex.QueryBuilder {
  return db("sync_queue")
    .select("resource_id")
    .where("resource_type", type)
    .unionAll(
      db("sync_batch_item")
        .select("resource_id")
        .where({ type, status: "queued" })
        .whereIn("batch_id", db("sync_batch").select("id").where("is_checked", false)),
    );
}
