/*
 * Checks how key presses become a code, and when a code counts as a scan. The first test feeds
 * made-up presses with chosen time stamps to a reader. The two tables then pass finished bursts
 * straight to the rules for figure fields and for searches.
 */
import { expect, test } from "vitest";
import { createScanReader, isCodeInFigure, isCodeInSearch } from "./scanner.ts";

/** What a key writes, its place on the keyboard, and whether Shift is held. */
type Press = [key: string, code?: string, shiftKey?: boolean];

test("only keys at a scanner's speed make a code, which no layout changes", () => {
  const read = createScanReader<number>((before) => before);
  // Shift stands at index 0 and begins no code, so `before` is 1, the index of the first letter.
  // Only the answer to Enter is kept.
  const type = (pause: number, start: number, ...keys: Press[]) =>
    [["Shift"] as Press, ...keys, ["Enter"] as Press]
      .map(([key, code = "", shiftKey = false], index) =>
        read({ key, code, shiftKey, timeStamp: start + index * pause }, index),
      )
      .at(-1);
  const scanned = { code: "A1", before: 1, longestPause: 80 };
  expect([type(80, 1000, ["A"], ["1"]), type(81, 2000, ["A"], ["1"])]).toEqual([scanned, null]);
  expect(type(80, 3000, ["ओ", "KeyA", true], ["१", "Digit1"])).toEqual(scanned);
  const others: Press[] = [
    ["ो", "KeyA"],
    ["७", "Numpad7"],
    ["्र", "Digit3", true],
    ["ः", "Minus", true],
    ["य", "Slash"],
  ];
  expect(type(10, 4000, ...others)?.code).toBe("a7#_/");
});

// Without a product, 101 passes at 20 ms but not at 21, and 10 is too short. 1250.50 has seven
// keys, yet its point makes it an amount.
test.each([
  ["101", 80, true, true],
  ["7", 10, true, true],
  ["7", 60, true, false],
  ["101", 20, false, true],
  ["101", 21, false, false],
  ["10", 10, false, false],
  ["1250.50", 10, false, false],
  ["1,50,000", 10, false, false],
  ["1,50,000.50", 10, false, false],
  ["8901000000011", 10, false, true],
])(
  "%s with pauses of %i ms (a product's code: %s) in a figure field is a scan: %s",
  (code, longestPause, isKnown, isScan) => {
    expect(isCodeInFigure({ code, longestPause }, isKnown)).toBe(isScan);
  },
);

const soap = { code: "8901000000011", name: "Soap" };
const bag = { code: "BAG", name: "Carry bag" };

// "Soap" finds its product by name, not by code, so it counts as typed.
test.each([
  ["8901000000011", 80, soap, true],
  ["8901000000028", 80, undefined, true],
  ["101", 10, undefined, true],
  ["101", 60, undefined, false],
  ["bag", 10, bag, true],
  ["Soap", 10, soap, false],
  ["Meera", 10, undefined, false],
  ["10/02/26", 10, undefined, false],
  ["100226", 80, undefined, true],
])("%s with pauses of %i ms (found: %j) in a search is a scan: %s", (code, longestPause, product, isScan) => {
  expect(isCodeInSearch({ code, longestPause }, product)).toBe(isScan);
});
