import type { Knex } from "knex";
import { listOf } from "../../../db/bulkRows.ts";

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

export const idsOf = (rows: { id: number }[]) => rows.map(({ id }) => id);

/** The rows of a table that belong to the given owners, oldest first. */
export function rowsOf<Row>(db: Knex, table: string, column: keyof Row & string, ids: unknown[]): Promise<Row[]> {
  return db(table).whereIn(column, listOf(db, ids)).orderBy("id");
}

/** Reads the rows that the ids name in one query, and answers a function that looks one up. */
export async function lookUp<Row extends { id: number }>(db: Knex, table: string, ids: (number | null)[]) {
  const rows = await rowsOf<Row>(db, table, "id", ids);
  const byId = new Map<number | null, Row>(rows.map((row) => [row.id, row]));
  return (id: number | null) => byId.get(id) ?? null;
}

/** A function that answers the rows whose column holds a given id. */
export function groupedBy<Row>(rows: Row[], column: keyof Row): (id: number) => Row[] {
  const groups = Map.groupBy<unknown, Row>(rows, (row) => row[column]);
  return (id) => groups.get(id) ?? [];
}
