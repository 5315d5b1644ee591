/*
 * Times report operations on the large business, each beside hand-written SQL for the same work. A
 * span sets the period, from which come both the operation's arguments and the values bound into
 * the SQL, so the two must cover the same time. Both end as a JSON string, and each figure is the
 * median of three runs.
 */
import dayjs from "dayjs";
import { reportPeriodRange } from "#shared/time/periods.ts";
import { withBackend } from "../support/backend.ts";
import type { Row } from "../support/figures.ts";
import { medianTime } from "../support/timing.ts";
import { monthCases, periodCases, timelessCases } from "./reportCases.ts";

const RUNS = 3;

/** The last whole month and the last whole year. What has no period is held to the goal of a year. */
const spans = [
  { label: "a month", unit: "month", goal: 300, cases: [...periodCases, ...monthCases] },
  { label: "a year", unit: "year", goal: 1000, cases: periodCases },
  { label: "all", unit: "year", goal: 1000, cases: timelessCases },
] as const;

export const reports: Row = (report) =>
  withBackend("large", async ({ sqlite, call }) => {
    const lastId = (table: string) => Number(sqlite.prepare(`select max(id) from ${table}`).pluck().get());
    const ids = { partyId: lastId("party"), productId: lastId("catalog_product") };

    for (const { label, unit, goal, cases } of spans) {
      const period = `previous-${unit}`;
      const choices = { ...ids, period, bounds: reportPeriodRange({ reportPeriod: period }) };
      // In May, by month, `before`, `from` and `to` are the starts of March, April and May: the
      // last whole period runs from `from` to `to`.
      const start = (back: number) => dayjs().startOf(unit).subtract(back, unit).toISOString();
      const values = { ...ids, before: start(2), from: start(1), to: start(0) };

      for (const { name, argument, sql } of cases) {
        const statement = sqlite.prepare(sql);
        const value = await medianTime(RUNS, () => call(name, argument(choices)));
        const bySql = await medianTime(RUNS, () => JSON.stringify(statement.all(values)));
        report({ name: `${name}, ${label}`, value, goal, bySql });
      }
    }
  });
