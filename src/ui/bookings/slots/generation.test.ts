/*
 * Checks how a range is cut into slots, which ranges are refused and when a day still has free
 * time. The shared block has no seats and one slot from 17:00 to 19:00, which the ranges touch or
 * overlap.
 */
import { expect, test } from "vitest";
import { generateSlots, hasFreeTime } from "./generation.ts";

/**
 * "-10:00" gives an empty start, which is how a case leaves out the start time.
 */
function times(range: string) {
  const [start_time = "", end_time = ""] = range.split("-");
  return { start_time, end_time };
}

const block = { id: 1, block_seats: [], block_slots: [times("17:00:00-19:00:00")] };

test("a range is cut into whole intervals, and may touch a slot that is there", () => {
  const cut = (range: string, minutes: number) =>
    generateSlots(block, times(range), minutes).map((slot) => `${slot.start_time}-${slot.end_time}`);
  // Eight hours hold two slots of three hours; the rest from 15:00 to 17:00 is dropped.
  expect(cut("09:00-17:00", 180)).toEqual(["09:00 AM-12:00 PM", "12:00 PM-03:00 PM"]);
  expect(cut("19:00-19:45", 45)).toEqual(["07:00 PM-07:45 PM"]);
});

test("a run that broke off can be continued, but not repeated once it is complete", () => {
  const halfWay = { ...block, block_slots: [times("09:00:00-10:00:00"), times("10:00:00-11:00:00")] };
  expect(generateSlots(halfWay, times("09:00-12:00"), 60)).toHaveLength(3);
  expect(() => generateSlots(halfWay, times("09:00-11:00"), 60)).toThrow("overlaps with existing slots");
  // Steps of 90 minutes match neither of the hours that are there, so both count as foreign slots
  // in the way.
  expect(() => generateSlots(halfWay, times("09:00-12:00"), 90)).toThrow("overlaps with existing slots");
});

// The range to 17:01 yields eight slots that end at 17:00, but is refused because the whole range
// is compared, not just the slots cut from it.
test.each([
  ["09:00-17:00", 0, "Invalid interval"],
  ["09:00-17:00", 0.5, "Invalid interval"],
  ["09:00-00:00", 60, "End time must be greater"],
  ["09:00-10:00", 61, "Interval is too large"],
  ["09:00-17:01", 60, "overlaps with existing slots"],
  ["-10:00", 60, "No slots to create"],
])("%s in steps of %d minutes is refused", (range, minutes, message) => {
  expect(() => generateSlots(block, times(range), minutes)).toThrow(message);
});

// After the last slot, an end at 22:59 leaves time and one at 23:00 does not. The last case is
// free through its gap from 10:00 to 11:00.
test.each([
  [[], true],
  [["10:00-22:59"], true],
  [["16:00-23:00", "10:00-16:00"], false],
  [["09:00-10:00", "11:00-23:30"], true],
])("free time beside %j: %s", (ranges, isFree) => {
  expect(hasFreeTime(ranges.map(times))).toBe(isFree);
});
