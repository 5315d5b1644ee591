/*
 * Checks the filters and the day groups against four entries placed a minute or less from a day's
 * edge, with 10 March 2026 passed in as today.
 */
import { expect, test } from "vitest";
import type { NotificationHistoryEntry } from "#shared/notifications/history.ts";
import { type Filters, filterEntries, groupByDay, noFilters } from "./filters.ts";

const TODAY = "2026-03-10";

/**
 * The times are written at +05:30 but stored as UTC, so the first entry becomes 18:31 on 9 March.
 * It counts as today only when days are cut at local midnight.
 */
const entries = [
  { type: "sales_invoice", created_at: "2026-03-10T00:01:00+05:30" },
  { type: "leave.approved", created_at: "2026-03-09T23:59:00+05:30" },
  { type: "lead", created_at: "2026-03-04T00:00:00+05:30" },
  { type: "leave", created_at: "2026-03-03T23:59:00+05:30" },
].map(({ type, created_at }) => ({ type, created_at: new Date(created_at).toISOString() }) as NotificationHistoryEntry);

// The week runs from 4 to 10 March, both included, so the entry of 3 March at 23:59 drops out.
test.each<[Partial<Filters>, string[]]>([
  [{ dateFilter: "today" }, ["sales_invoice"]],
  [{ dateFilter: "yesterday" }, ["leave.approved"]],
  [{ dateFilter: "week" }, ["sales_invoice", "leave.approved", "lead"]],
  [{ dateFilter: "custom", to: "2026-03-04" }, ["lead", "leave"]],
  [{ typeFilter: "new", newestFirst: false }, ["lead", "sales_invoice"]],
  [{ typeFilter: "leave" }, ["leave.approved", "leave"]],
  [{ typeFilter: "leave", tab: "leave.rejected" }, []],
])("%j shows %j", (filters, types) => {
  expect(filterEntries(entries, { ...noFilters, ...filters }, TODAY).map(({ type }) => type)).toEqual(types);
});

test("days part at local midnight, and their groups follow the list's order", () => {
  const groups = groupByDay(entries.toReversed(), TODAY);
  expect(groups.map((group) => `${group.title} ${group.entries.length}`)).toEqual([
    "Earlier 2",
    "Yesterday 1",
    "Today 1",
  ]);
});
