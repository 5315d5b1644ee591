import type { Knex } from "knex";

/** Column names by table, per database. A transaction shares its database's settings object, which is the key. */
const knownColumns = new WeakMap<object, Map<string, ReadonlySet<string>>>();

export async function columnsOf(db: Knex, table: string): Promise<ReadonlySet<string>> {
  const tables = knownColumns.get(db.client.config) ?? new Map<string, ReadonlySet<string>>();
  knownColumns.set(db.client.config, tables);
  const columns = tables.get(table) ?? new Set(Object.keys(await db(table).columnInfo()));
  tables.set(table, columns);
  return columns;
}

function storable(value: unknown): unknown {
  if (value instanceof Date) return value.toISOString();
  return typeof value === "object" && value !== null ? JSON.stringify(value) : value;
}

/**
 * What a table can store of a record: its defined fields that are columns, with lists and objects as JSON text.
 * Name the table's row type to hand the result to a model: `pickColumns<PartyRow>(db, "party", party)`.
 */
export async function pickColumns<Row = Record<string, unknown>>(
  db: Knex,
  table: string,
  record: object,
): Promise<Partial<Row>> {
  const columns = await columnsOf(db, table);
  const fields = Object.entries(record).filter(([name, value]) => columns.has(name) && value !== undefined);
  return Object.fromEntries(fields.map(([name, value]) => [name, storable(value)])) as Partial<Row>;
}

/** What a table stores of a form's record. A field left empty is null: no number, date or choice can be empty text. */
export async function formColumns(db: Knex, table: string, record: object): Promise<Record<string, unknown>> {
  const columns = await pickColumns(db, table, record);
  return Object.fromEntries(Object.entries(columns).map(([name, value]) => [name, value === "" ? null : value]));
}
