import type { Knex } from "knex";

export type Step = (db: Knex) => Promise<unknown>;

/** Steps by migration name. A database records the names it has applied, so a released migration never changes. */
export type Migrations = Record<string, Step>;

export const ID = "id integer not null primary key autoincrement";
export const STRING = "varchar(255)";
export const TIMES = "created_at datetime, updated_at datetime";
export const AUTHORS = "created_by integer, updated_by integer";
export const SAMPLE = "is_sample_data boolean default 0";
export const SOFT_DELETE = "queued_for_delete boolean default 0";
export const ORIGIN = `source ${STRING}, external_id integer`;
export const SYNC_STATES = "queued synced errored validation_failed";
export const SYNCED = `${oneOf("sync_status", SYNC_STATES)} default 'queued', last_synced_at datetime,
  sync_message text, syncstamp bigint, terminal_number ${STRING}`;

/** A text column that takes null or one of the blank-separated values. */
export function oneOf(column: string, values: string): string {
  const list = values.split(/\s+/).map((value) => `'${value}'`);
  return `${column} text check (${column} in (${list.join(", ")}))`;
}

export function inOrder(...steps: Step[]): Step {
  return async (db) => {
    for (const step of steps) await step(db);
  };
}

export function sql(statement: string): Step {
  return async (db) => db.raw(statement);
}

export function createTable(table: string, columns: string): Step {
  return sql(`create table ${table} (${columns})`);
}

export function addColumns(table: string, ...columns: string[]): Step {
  return inOrder(...columns.map((column) => sql(`alter table ${table} add column ${column}`)));
}

/** For columns that an older build may have added by itself. */
export function addMissingColumns(table: string, ...columns: string[]): Step {
  return async (db) => {
    const present = await db(table).columnInfo();
    const missing = columns.filter((column) => !(column.slice(0, column.indexOf(" ")) in present));
    await addColumns(table, ...missing)(db);
  };
}
