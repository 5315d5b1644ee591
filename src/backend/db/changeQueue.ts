import { randomUUID } from "node:crypto";
import type { Knex } from "knex";
import type { SyncOperation, SyncResourceType } from "#shared/sync/syncResources.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import type { UnknownRecord } from "#shared/values/json.ts";
import { changedFieldsIn, pushedNames } from "./changedFields.ts";

export interface QueuedChange {
  type: SyncResourceType;
  id: number;
  operation: SyncOperation;
  /** The fields that it edits: none for a new record, a deletion, or booked stock. Without them it edits all. */
  fields?: readonly string[];
  /** Fields that travel with the record but are not stored on it, such as reward points. */
  extra?: Record<string, unknown>;
}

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

function insertRow(db: Knex, change: QueuedChange, waiting?: UnknownRecord) {
  const { type, fields } = change;
  const extra = fields ? { ...change.extra, changed_fields: pushedNames(type, fields, waiting) } : change.extra;
  return db("sync_queue")
    .insert({
      resource_id: change.id,
      resource_type: change.type,
      operation: change.operation,
      is_batch: false,
      idempotency_key: buildDirectSyncIdempotencyKey(change),
      extra_payload: extra ? JSON.stringify(extra) : null,
    })
    .onConflict(["resource_id", "resource_type"]);
}

/**
 * The extra fields of two changes that share a queue row. `changed_fields`, with the `lost_stamp` of the version that was
 * changed, stays only when both have it, since a change without it stands for the whole record.
 */
function mergedExtra(db: Knex, older: string, newer: string) {
  const joined = `json_patch(coalesce(${older}, '{}'), coalesce(${newer}, '{}'))`;
  const editsAll = [older, newer].map((extra) => `json_type(${extra}, '$.changed_fields') is null`).join(" or ");
  return db.raw(
    `case when ${editsAll} then json_remove(${joined}, '$.changed_fields', '$.lost_stamp') else ${joined} end`,
  );
}

/** Records a change for the server. A record has one queue row, which keeps its place and its extra fields. */
export async function dumpToSyncQueue(db: Knex, change: QueuedChange): Promise<void> {
  const row = change.fields?.length ? await findQueueRow(db, change) : undefined;
  await insertRow(db, change, changedFieldsIn(row?.extra_payload)).merge({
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

/**
 * A change made while its row was being sent stays queued, but no longer names the fields that have arrived: sent again,
 * they would undo what others do to them from now on.
 */
async function forgetArrivedFields(db: Knex, row: QueueRow): Promise<void> {
  const newer: QueueRow | undefined = await findQueueRow(db, changeOf(row));
  const [arrived, named] = [changedFieldsIn(row.extra_payload), changedFieldsIn(newer?.extra_payload)];
  if (!newer || !arrived || !named) return;
  const left = Object.entries(named).filter(([name, edit]) => edit !== arrived[name]);
  const extra_payload = db.raw("json_set(extra_payload, '$.changed_fields', json(?))", [
    JSON.stringify(Object.fromEntries(left)),
  ]);
  await unchangedRow(db, newer).update({ extra_payload });
}

/** Takes rows that were sent off the queue, and answers how many had not changed in the meantime. */
export async function retireRows(db: Knex, rows: QueueRow[]): Promise<number> {
  const sent = JSON.stringify(rows.map(({ id, idempotency_key }) => [id, idempotency_key]));
  const unchanged = db.raw("(id, idempotency_key) in (select value ->> 0, value ->> 1 from json_each(?))", [sent]);
  const removed = await db("sync_queue").where(unchanged).delete();
  if (removed < rows.length) for (const row of rows) await forgetArrivedFields(db, row);
  return removed;
}

export const retireRow = (db: Knex, row: QueueRow): Promise<number> => retireRows(db, [row]);

/**
 * The ids of a type's records with a change that the server has not confirmed: queued, or in an unchecked batch. Name
 * the records in question where there are few, since a queue can be long.
 */
export function pendingIdsOf(db: Knex, type: SyncResourceType, among?: Knex.QueryBuilder): Knex.QueryBuilder {
  const inQuestion = (rows: Knex.QueryBuilder) => (among ? rows.whereIn("resource_id", among) : rows);
  const batched = db("sync_batch_item")
    .select("resource_id")
    .where({ type, status: "queued" })
    .whereIn("batch_id", db("sync_batch").select("id").where("is_checked", false));
  return inQuestion(db("sync_queue").select("resource_id").where("resource_type", type)).unionAll(inQuestion(batched));
}
