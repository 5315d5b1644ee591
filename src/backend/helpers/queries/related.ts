import type { Knex } from "knex";

/**
 * The child rows of all that a query selects, by the id of their owner. One query serves any number of owners:
 * it repeats their selection instead of binding their ids.
 */
export async function rowsByOwner<Row extends object>(
  db: Knex,
  table: string,
  ownerColumn: keyof Row & string,
  ownerIds: Knex.QueryBuilder,
): Promise<Map<unknown, Row[]>> {
  const rows: Row[] = await db(table).whereIn(ownerColumn, ownerIds).orderBy("id");
  return Map.groupBy(rows, (row) => row[ownerColumn]);
}
