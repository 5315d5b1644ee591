// Deletions and stock adjustments leave no record that could be sent again, so a terminal keeps a trace of each.
import type { Knex } from "knex";
import { recordsIn, type UnknownRecord } from "#shared/values/json.ts";
import { listOf, upsertRows } from "../../db/bulkRows.ts";
import type { Resource } from "../resources.ts";

/**
 * Call it while the rows are still there. A party is kept whole, because a late bill may bring it back, and a product
 * because the profit on its past sales goes by its cost.
 */
export async function keepDeletions(db: Knex, { type, model }: Resource, deletions: UnknownRecord[]): Promise<void> {
  const ids = deletions.map(({ id }) => id);
  const isKept = type === "party" || type === "catalog_product";
  const records: { id: number }[] = isKept ? await db(model.tableName).whereIn("id", listOf(db, ids)) : [];
  const wholeRecords = new Map(records.map((record) => [record.id, record]));
  const rows = deletions.map(({ id, syncstamp }) => [id, syncstamp ?? 0, wholeRecords.get(Number(id))]);
  await db.raw(
    `insert into sync_deletion (resource_type, resource_id, syncstamp, record)
     select ?, value ->> 0, value ->> 1, value ->> 2 from json_each(?) where true
     on conflict do update set syncstamp = excluded.syncstamp, record = coalesce(excluded.record, record)`,
    [type, JSON.stringify(rows)],
  );
}

/** The server lists a product's adjustments, whoever made them, in its pull and in the answer to its push. */
export function keepAdjustments(db: Knex, products: UnknownRecord[]): Promise<void> {
  const adjustments = products.flatMap((product) => recordsIn(product.stock_adjustments));
  const rows = adjustments.map(({ key, ...adjustment }) => ({ ...adjustment, id: key }));
  return upsertRows(db, "sync_stock_adjustment", rows);
}
