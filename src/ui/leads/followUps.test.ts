/*
 * Runs the month grouping and the period filter over one fixed list of leads, in which a lead's id
 * is its index, so that expected results are lists of positions.
 */
import { expect, test } from "vitest";
import type { LightLead } from "#shared/records/index.ts";
import { followUpsOfMonth, followUpsWithin } from "./followUps.ts";

const leads = [
  ["2026-03-05", "new"],
  ["2026-03-05T23:30:00Z", "closed"],
  ["2026-03-06", " Converted "],
  ["2026-03-07", "not_interested"],
  ["March 9, 2026", "open"],
  ["2026-04-01", "interested"],
  ["soon", "new"],
  [null, "new"],
].map(([followup_date, lead_status], id) => ({ id, followup_date, lead_status }) as LightLead);

const idsOf = (rows: readonly LightLead[]) => rows.map(({ id }) => id);

// Leads 2 and 3 have days in March and drop out by status alone; " Converted " counts as converted
// despite its capital and spaces.
test("the calendar holds a month's open leads on the day that their date begins with", () => {
  const days = [...followUpsOfMonth(leads, "2026-03-20")].map(([day, rows]) => [day, idsOf(rows)]);
  expect(days).toEqual([
    ["2026-03-05", [0, 1]],
    ["2026-03-09", [4]],
  ]);
});

// Without bounds even leads 6 and 7, which have no day, stay in. A single bound drops them.
test.each([
  [{}, [0, 1, 2, 3, 4, 5, 6, 7]],
  [{ startDate: "2026-03-07" }, [3, 4, 5]],
  [{ endDate: "2026-03-05" }, [0, 1]],
  [{ startDate: "2026-03-06 00:00:00", endDate: "2026-03-07 23:59:59" }, [2, 3]],
])("the period %j", (bounds, ids) => {
  expect(idsOf(followUpsWithin(leads, bounds))).toEqual(ids);
});
