/*
 * Typed texts are checked against the one figure they must yield, where a doubtful text has to
 * give NaN and not a guess.
 */
import { expect, test } from "vitest";
import { readFigure } from "./figures.ts";

// Only the empty text gives null; a blank gives NaN. "1,50" fails because the last comma must be
// followed by three digits.
test.each<[number | null, string[]]>([
  [null, [""]],
  [1500, ["1,500", " 1500 ", "1500 only", "1500/-", "1500 each", "₹ 1,500", "Rs. 1500/-", "Rs.1500.00"]],
  [1500, ["Rs1500", "INR1500", "₹1500", "रु.1500", "ரூ1500", "१५००", "₹ १,५००", "௧௫௦௦", "௧௫௰௰", "15\u200b00"]],
  [1500, ["Total: Rs. 1500 only"]],
  [150000, ["1,50,000.00", "150,000"]],
  [1234567, ["1,234,567", "12,34,567"]],
  [0.5, [".5", "Rs .5"]],
  [12, ["12."]],
  [2.5, ["+2.5", "2.5 pcs"]],
  [500, ["रु. 500"]],
  [999, ["MRP. 999"]],
  [Number.NaN, ["18%", "18 %", "-500", "- ₹ 1,234.50"]],
  [Number.NaN, ["5+2", "10+1", "1/2", "1 1/2", "1200-1500", "500-", "1 500", "1.2.3", "12:30"]],
  [Number.NaN, ["1,5", "1,50", "1500,5", "0,500", "1e5", "2 lakh", "1.5k", "500 gm", "9".repeat(17)]],
  [Number.NaN, ["  ", "abc", "-", ".", "Rs."]],
  [Number.NaN, ["o.25", "q500", "p 500", "Rs. o5"]],
  [Number.NaN, ["Tea12", "Tea.12", "चाय12", "Dinars12", "Tea Rs12 Tea12"]],
])("%j is the figure of %j", (figure, texts) => {
  // toEqual takes NaN as equal to NaN, so refusals can be listed like figures.
  expect(texts.map((text) => readFigure(text))).toEqual(texts.map(() => figure));
});

// Each option lifts one refusal: without it, the same texts give NaN in the table above.
test("a percentage has its sign, and a minus counts where one is allowed", () => {
  expect(["18%", "18 %"].map((text) => readFigure(text, { isPercentage: true }))).toEqual([18, 18]);
  expect(["-500", "- ₹ 1,234.50"].map((text) => readFigure(text, { allowsMinus: true }))).toEqual([-500, -1234.5]);
});

test("a long text is read at once", () => {
  const parts = ["a", "a.", " ", ": ", "1", "1,", ",111", ",11", ".1", " only"];
  // The closing x keeps every text from matching, so the pattern must fail after 30,000 repeats
  // without long backtracking.
  expect(parts.map((part) => readFigure(`1${part.repeat(30_000)}x`))).toEqual(parts.map(() => Number.NaN));
  expect(parts.map((part) => readFigure(`${part.repeat(30_000)}x`))).toEqual(parts.map(() => Number.NaN));
});
