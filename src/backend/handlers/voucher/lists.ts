import type { Knex } from "knex";
import type { ListFilter } from "#shared/records/index.ts";

/** What a list's filter asks of a query, be it a model's or a plain one. */
export interface Query {
  whereRaw(sql: string, bindings: Knex.Value[]): unknown;
  orderByRaw(sql: string): unknown;
  limit(count: number): unknown;
  offset(count: number): unknown;
}

/** Keeps the rows whose column is among the values, however many they are. */
export function among(column: string, values: readonly unknown[]): [sql: string, bindings: Knex.Value[]] {
  return [`${column} in (select value from json_each(?))`, [JSON.stringify(values)]];
}

export function newestFirst(table: string, page: ListFilter["page"]) {
  return (query: Query): void => {
    query.orderByRaw(`${table}.created_at desc, ${table}.id desc`);
    if (!page) return;
    query.limit(page.limit);
    query.offset(page.offset);
  };
}

/** The given columns of a list's rows, with their party's name and what the sync mark needs. */
export function readLightRows<Row>(
  db: Knex,
  table: "voucher" | "payment",
  filter: (query: Query) => void,
  columns: (string | Knex.Raw)[],
): PromiseLike<Row[]> {
  return db(table)
    .modify(filter)
    .select([
      ...["id", "created_at", "sync_status", "syncstamp", "sync_message"],
      db.raw(`(select name from party where party.id = ${table}.party_id) as party`),
      ...columns,
    ]) as PromiseLike<Row[]>;
}
