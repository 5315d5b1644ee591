import type { Knex } from "knex";
import type { UnknownRecord } from "#shared/values/json.ts";
import { listOf } from "../../db/bulkRows.ts";
import { pendingIdsOf } from "../../db/changeQueue.ts";
import type { Resource } from "../resources.ts";

/** Those of some records that have a change which the server has not confirmed. */
export async function pendingAmong(db: Knex, { type }: Resource, ids: number[]): Promise<Set<number>> {
  const rows: { resource_id: number }[] = await pendingIdsOf(db, type, listOf(db, ids));
  return new Set(rows.map((row) => row.resource_id));
}

interface Sorted {
  writable: UnknownRecord[];
  /** The local record has a change that the server has not confirmed. */
  contested: UnknownRecord[];
}

/**
 * The one test of whether something pulled may replace the local record. What is older than the local record is in
 * neither list: a page can be overtaken by a push while it is on its way.
 */
export async function sortByLocalState(db: Knex, resource: Resource, records: UnknownRecord[]): Promise<Sorted> {
  const sorted: Sorted = { writable: [], contested: [] };
  if (records.length === 0) return sorted;
  const byId = new Map(records.map((record) => [Number(record.id), record]));
  const pending = await pendingAmong(db, resource, [...byId.keys()]);
  const local: { id: number; syncstamp: number | null }[] = await db(resource.model.tableName)
    .select("id", "syncstamp")
    .whereIn("id", listOf(db, [...byId.keys()]));
  const localStamps = new Map(local.map(({ id, syncstamp }) => [id, syncstamp]));

  for (const [id, record] of byId) {
    if (!Number.isSafeInteger(id) || id <= 0) throw new Error(`A pulled ${resource.type} has no id`);
    const isOvertaken = Number(record.syncstamp) > 0 && Number(record.syncstamp) < (localStamps.get(id) ?? 0);
    if (pending.has(id)) sorted.contested.push({ ...record, id });
    else if (!isOvertaken) sorted.writable.push({ ...record, id });
  }
  return sorted;
}
