import type { Knex } from "knex";

declare const yields: unique symbol;

/** An SQL expression with the type of its value. Expressions are written in code; arguments travel as bindings. */
export type Sql<Value> = string & { readonly [yields]: Value };

export type Columns = Record<string, Sql<unknown>>;

export type RowOf<Fields extends Columns> = { [Name in keyof Fields]: Fields[Name][typeof yields] };

export const sql = <Value>(expression: string) => expression as Sql<Value>;

export const text = sql<string | null>;

/** Columns can hold null or the empty text; both count as 0. */
export const number = (expression: string) => sql<number>(`coalesce((${expression}) + 0, 0)`);

export const money = (expression: string) => sql<number>(`round(${number(expression)}, 2)`);

export const moneySum = (expression: string) => sql<number>(`round(total(${expression}), 2)`);

/** Null when there is nothing to add. */
export const moneySumOrNull = (expression: string) => sql<number | null>(`round(sum(${expression}), 2)`);

/** The sum as text with two decimals. */
export const moneySumText = (expression: string) => sql<string>(`printf('%.2f', ${moneySum(expression)})`);

/** Rounded only far enough to drop the dust of binary fractions. */
export const quantitySum = (expression: string) => sql<number>(`round(total(${expression}), 6)`);

export const count = sql<number>("count(*)");

export const countWhere = (test: string) => sql<number>(`count(*) filter (where ${test})`);

export const countDistinct = (expression: string) => sql<number>(`count(distinct ${expression})`);

/** The value on rows that pass the test, else null, which aggregates pass over. */
export const when = (test: string, value: string) => `case when ${test} then ${value} end`;

/** For names known in code, never for an argument. */
export const isOneOf = (column: string, names: readonly string[]) =>
  `${column} in (${names.map((name) => `'${name}'`).join(", ")})`;

/** Runs a query for the given fields; the type of its rows follows from them. */
export async function selectRows<Fields extends Columns>(
  query: Knex.QueryBuilder,
  fields: Fields,
): Promise<RowOf<Fields>[]> {
  const list = Object.entries(fields).map(([name, expression]) => `${expression} as "${name}"`);
  const rows: unknown = await query.select(query.client.raw(list.join(", ")));
  return rows as RowOf<Fields>[];
}

/** The one row of a query that aggregates without groups. */
export async function selectTotals<Fields extends Columns>(
  query: Knex.QueryBuilder,
  fields: Fields,
): Promise<RowOf<Fields>> {
  const [row] = await selectRows(query, fields);
  if (!row) throw new Error("An aggregate query answered no row");
  return row;
}

export async function selectTotal<Value>(query: Knex.QueryBuilder, total: Sql<Value>): Promise<Value> {
  return (await selectTotals(query, { total })).total;
}

/** A filter for `.modify()` that applies only when a value was chosen. */
export function whereChosen(column: string, value: string | number | null | undefined) {
  return (query: Knex.QueryBuilder): void => {
    if (value !== undefined && value !== null && value !== "") query.where(column, value);
  };
}
