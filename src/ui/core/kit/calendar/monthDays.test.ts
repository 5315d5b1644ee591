/*
 * Checks the calendar's date arithmetic at the edges of months.
 */
import { expect, test } from "vitest";
import { monthGridDays, shiftMonth } from "./monthDays.ts";

// February 2027 starts on a Monday and fills exactly 4 weeks; November 2026 starts on a Sunday, so
// its 30 days touch 6.
test.each([
  ["2027-02-14", "2027-02-01", "2027-02-28", 4],
  ["2026-11-30", "2026-10-26", "2026-12-06", 6],
  ["2026-12-01", "2026-11-30", "2027-01-03", 5],
])("the grid of %s runs from %s to %s", (day, first, last, weeks) => {
  const days = monthGridDays(day);
  expect([days[0], days.at(-1), days.length / 7]).toEqual([first, last, weeks]);
});

test("a step from the end of a long month never skips a short one", () => {
  expect([shiftMonth("2027-01-31", 1), shiftMonth("2027-03-31", -1)]).toEqual(["2027-02-01", "2027-02-01"]);
});
