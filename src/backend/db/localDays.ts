import type { Knex } from "knex";
import { addDays } from "#shared/time/dates.ts";
import type { DayRange } from "#shared/time/periods.ts";

/** SQL for the local calendar day of a date column: a bare date is that day, a time stamp is converted. */
export function localDaySql(column: string): string {
  return `(case when length(${column}) = 10 then ${column} else date(${column}, 'localtime') end)`;
}

/**
 * A filter for `.modify()` that keeps the rows whose date column falls on the given local days; no range keeps all.
 * The text bounds, a day wider than any time zone needs, let the column's index do the work; only rows
 * near the edges are converted.
 */
export function onLocalDays(column: string, range: DayRange | null) {
  return (query: { whereRaw(sql: string, bindings: Knex.Value[]): unknown }): void => {
    if (!range) return;
    const { firstDay, lastDay } = range;
    query.whereRaw(
      `${column} >= ? and ${column} < ? and (${column} between ? and ? or ${localDaySql(column)} between ? and ?)`,
      [addDays(firstDay, -1), addDays(lastDay, 2), addDays(firstDay, 1), addDays(lastDay, -1), firstDay, lastDay],
    );
  };
}
