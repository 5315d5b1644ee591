/*
 * Pins down how fast keys must follow each other to count as a scan, and when a scan counts in a
 * figure field.
 */
import { expect, test } from "vitest";
import { createScanReader, isCodeInField } from "./scanner.ts";

test("only keys at a scanner's speed make a code", () => {
  const read = createScanReader<number>();
  const type = (pause: number, start: number) =>
    ["Shift", "A", "1", "Enter"].map((key, index) => read({ key, timeStamp: start + index * pause }, index)).at(-1);
  // Keys at 1000, 1080, 1160 and 1240 ms make a code; pauses of 81 ms give null. `before` is 1,
  // the value passed with "A", not with Shift.
  expect([type(80, 1000), type(81, 2000)]).toEqual([{ code: "A1", before: 1, longestPause: 80 }, null]);
});

test.each([
  ["101", 80, true, true],
  ["7", 10, true, true],
  ["7", 60, true, false],
  ["101", 10, false, false],
  ["1250.50", 10, false, false],
  ["8901000000011", 10, false, true],
])(
  "%s with pauses of %i ms (a product's code: %s) in a figure field is a scan: %s",
  (code, longestPause, isKnown, isScan) => {
    expect(isCodeInField({ code, longestPause }, isKnown)).toBe(isScan);
  },
);
