import type { Knex } from "knex";
import type { PackedRows } from "#shared/bridge/packedRows.ts";

/** Runs a query for a long list. Its rows come from the driver as bare values and never become objects here. */
export async function selectPacked<Row>(query: Knex.QueryBuilder): Promise<PackedRows<Row>> {
  const rows: unknown = await query.options({ packed: true });
  return rows as PackedRows<Row>;
}
