import type { Knex } from "knex";
import { parseRecord, recordsIn, type UnknownRecord } from "#shared/values/json.ts";
import { listOf } from "../../db/bulkRows.ts";
import type { QueueRow } from "../../db/changeQueue.ts";
import { prepareResourceForRemoteSync } from "../metadata.ts";
import { type Resource, resourceOf } from "../resources.ts";

export interface Outgoing {
  row: QueueRow;
  payload: UnknownRecord;
}

async function getResourceData(db: Knex, { model, push }: Resource, ids: number[]) {
  const query = model.query(db).whereIn("id", listOf(db, ids));
  const found = await (push?.graph ? query.withGraphFetched(push.graph) : query);
  const records = found.map(prepareResourceForRemoteSync);
  return new Map(records.map((record) => [record.id, push?.shape?.(record) ?? record]));
}

/**
 * Builds the payloads of queue rows from the records as they are now. An `add` whose record is gone has nothing to
 * send and is an orphan; a `delete` needs only the id.
 */
export async function buildPayloads(
  db: Knex,
  rows: QueueRow[],
): Promise<{ outgoing: Outgoing[]; orphans: QueueRow[] }> {
  const records = new Map<string, Map<unknown, UnknownRecord>>();
  for (const [type, rowsOfType] of Map.groupBy(rows, (row) => row.resource_type)) {
    const ids = rowsOfType.map((row) => row.resource_id);
    records.set(type, await getResourceData(db, resourceOf(type), ids));
  }
  const outgoing: Outgoing[] = [];
  const orphans: QueueRow[] = [];
  for (const row of rows) {
    const record = records.get(row.resource_type)?.get(row.resource_id);
    const extra = parseRecord(row.extra_payload);
    if (!record && row.operation === "add") orphans.push(row);
    else outgoing.push({ row, payload: { id: row.resource_id, ...record, ...extra, sync_operation: row.operation } });
  }
  return { outgoing, orphans };
}

export const stockMovementsOf = ({ payload }: Outgoing) => recordsIn(payload.inventories_log);

/** Removes exactly the stock movements that were sent; one logged in the meantime waits for the next push. */
export async function deleteSyncedInventoryLogs(db: Knex, sent: Outgoing[]): Promise<void> {
  const ids = sent.flatMap(stockMovementsOf).map((movement) => movement.id);
  if (ids.length > 0) await db("catalog_inventory_log").whereIn("id", listOf(db, ids)).delete();
}
