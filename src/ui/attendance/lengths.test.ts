/*
 * Checks how the lengths of visits are written, singly by two formatters with different wording
 * and then as a total and an average.
 */
import { expect, test } from "vitest";
import { formatDuration, formatSessionLength, summariseVisits } from "./lengths.ts";

// Two rows reach or pass midnight: 23:40 to 00:10 must count as 30 minutes, not as a negative
// length.
test.each([
  ["09:30:00", "10:35:00", "1 hr 5 mins", "1 h 5 min"],
  ["09:30:00", "09:30:45", "0 mins", "45 s"],
  ["23:40:00", "00:10:00", "30 mins", "30 min"],
  ["23:00:00", "00:00:00", "1 hr 0 mins", "1 h 0 min"],
  ["09:30:00", null, "0 mins", "-"],
])("a visit from %s to %s", (time_in, time_out, ...written) => {
  expect([formatSessionLength({ time_in, time_out }), formatDuration({ time_in, time_out })]).toEqual(written);
});

test("the average is rounded to minutes", () => {
  // 135 minutes over two visits average 67.5, rounded to 68. A null adds no minutes but still
  // counts as a visit, so 120 over two gives 60.
  expect(summariseVisits([{ hours: 90 }, { hours: 45 }])).toEqual({ total: "2 hr 15 min", average: "1 hr 8 min" });
  expect(summariseVisits([{ hours: 120 }, { hours: null }])).toEqual({ total: "2 hr", average: "1 hr" });
  expect(summariseVisits([])).toEqual({ total: "-", average: "-" });
});
