/*
 * Checks slotsNow at four moments of one day, comparing the sorted statuses and the tile counts.
 */
import dayjs from "dayjs";
import { expect, test } from "vitest";
import { slotsNow } from "./todaySlots.ts";

/**
 * Listed with the later slot first, so the expected statuses also depend on the sorting.
 */
const evening = [
  { start_time: "18:00", end_time: "19:00", isBooked: false },
  { start_time: "17:00", end_time: "18:00", isBooked: true },
];
/**
 * Ends after midnight: at 23:30 it must still be running, though 01:00 is the smaller clock time.
 */
const night = { start_time: "22:00", end_time: "01:00", isBooked: false };

test.each([
  ["09:00", [...evening, night], ["booked", "available", "available"], [3, 1, 2]],
  ["18:00", [...evening, night], ["over", "running", "available"], [3, 1, 2]],
  ["23:30", [...evening, night], ["over", "over", "running"], [3, 1, 1]],
  ["19:00", evening, ["over", "over"], [0, 0, 0]],
])("at %s", (time, slots, statuses, counts) => {
  const { lists, countOf } = slotsNow(slots, ({ isBooked }) => isBooked, dayjs(`2026-03-10 ${time}`));
  expect(lists.total.map(({ status }) => status)).toEqual(statuses);
  expect((["total", "booked", "available"] as const).map(countOf)).toEqual(counts);
});
