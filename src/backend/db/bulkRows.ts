import type { Knex } from "knex";
import type { UnknownRecord } from "#shared/values/json.ts";
import { columnsOf } from "./columns.ts";

/** The JSON text of more rows is too large for the young heap, and takes half as long again for each row. */
const ROWS_PER_STATEMENT = 200;

/** A list as a sub-query with a single parameter, however long the list is. */
export function listOf(db: Knex, values: readonly unknown[]): Knex.QueryBuilder {
  return db.select("value").from(db.raw("json_each(?)", [JSON.stringify(values)]));
}

/** Splits rows into short runs that carry the same columns, keeping their order. */
function runsOfLikeRows(rows: UnknownRecord[], tableColumns: string[]) {
  const runs: { columns: string[]; values: unknown[][] }[] = [];
  for (const row of rows) {
    const columns = tableColumns.filter((column) => row[column] !== undefined);
    const values = columns.map((column) => row[column]);
    const run = runs.at(-1);
    const isLike = run?.columns.length === columns.length && run.columns.every((name, at) => name === columns[at]);
    if (isLike && run.values.length < ROWS_PER_STATEMENT) run.values.push(values);
    else if (columns.length > 0) runs.push({ columns, values: [values] });
  }
  return runs;
}

/**
 * Inserts rows or overwrites those with the same id, many in one statement. A column that a row does not carry keeps
 * its value, a field that names no column is left out, and lists and objects are stored as JSON text. A row that
 * would stay as it is is not written: a pull brings every payment twice.
 */
export async function upsertRows(db: Knex, table: string, rows: UnknownRecord[]): Promise<void> {
  if (rows.length === 0) return;
  const tableColumns = [...(await columnsOf(db, table))];
  for (const { columns, values } of runsOfLikeRows(rows, tableColumns)) {
    const names = columns.map((column) => `"${column}"`);
    const incoming = names.map((name) => `excluded.${name}`);
    await db.raw(
      `insert into "${table}" (${names})
       select ${names.map((_, at) => `value ->> ${at}`)} from jsonb_each(?) where true
       on conflict (id) do update set (${names}) = (${incoming}) where (${names}) is not (${incoming})`,
      [JSON.stringify(values)],
    );
  }
}
