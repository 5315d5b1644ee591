/*
 * Checks how label text is wrapped and cut, and which codes can become bars, with no canvas or
 * font.
 */
import { expect, test } from "vitest";
import { encodeBarcode, isValidBarcode } from "./barcode.ts";
import { fitTextToWidth, wrapTextToWidth } from "./text.ts";

/**
 * Stands in for a font: each UTF-16 unit is one wide, so "कि" measures 2 and "बें" 3.
 */
const length = (text: string) => text.length;

test.each([
  ["Tea bag", 7, ["Tea bag"]],
  [" Green\ntea  bag ", 7, ["Green", "tea bag"]],
  ["a Sandalwood b", 4, ["a", "Sand", "alwo", "od b"]],
  ["किताबें", 3, ["कि", "ता", "बें"]],
  [" ", 5, []],
])("%j is wrapped at %i", (text, width, lines) => {
  expect(wrapTextToWidth(text, width, length)).toEqual(lines);
});

test("a text is cut to its width, but never below one letter", () => {
  expect([8, 6, 1].map((width) => fitTextToWidth("ABCDEFGH", width, length))).toEqual(["ABCDEFGH", "ABC...", "A..."]);
});

// The digits of the first code, weighted 1 and 3 in turn, sum to 120; ending in 1 they give 116,
// which is no multiple of ten.
test.each([
  ["EAN13", "8901030865275", true],
  ["EAN13", "890103086527", false],
  ["EAN13", "8901030865271", false],
  ["EAN13", "890103086527 12", false],
  ["CODE128", "Rice 5kg/^2", true],
  ["CODE128", "चाय", false],
  ["CODE128", "", false],
] as const)("%s of %j: %s", (format, code, isValid) => {
  expect(isValidBarcode(code, format)).toBe(isValid);
  if (isValid) expect(encodeBarcode(code, format).bars[0]?.left).toBe(0);
  else expect(() => encodeBarcode(code, format)).toThrow("Invalid code");
});
