/*
 * Checks both steps from a period to chart points: the buckets that `calendarAxis` lays out, and
 * how `fillAxis` puts rows in them.
 */
import { expect, test } from "vitest";
import { calendarAxis, fillAxis } from "./axis.ts";

// One more day turns 31 daily buckets into 2 monthly ones. From 13 months on the labels carry the
// year, since "Jan" would otherwise stand at both ends.
test.each([
  ["2026-01-15", "2026-02-14", 31, "15 Jan", "14 Feb"],
  ["2026-01-15", "2026-02-15", 2, "Jan", "Feb"],
  ["2025-12-31", "2026-03-01", 4, "Dec", "Mar"],
  ["2025-01-01", "2026-01-01", 13, "Jan 25", "Jan 26"],
])("%s to %s has %i buckets, from %s to %s", (firstDay, lastDay, size, first, last) => {
  const axis = calendarAxis({ firstDay, lastDay });
  expect([axis.length, axis[0]?.label, axis.at(-1)?.label]).toEqual([size, first, last]);
});

test("days without a row show 0, and rows outside the axis are left out", () => {
  const axis = calendarAxis({ firstDay: "2026-03-01", lastDay: "2026-03-03" });
  const rows = [
    { key: "2026-03-02", value: "10.50" },
    { key: "2026-03-09", value: 99 },
  ];
  // The text amount "10.50" comes out as the number 10.5.
  expect(fillAxis(axis, rows).map(({ value }) => value)).toEqual([0, 10.5, 0]);
});
