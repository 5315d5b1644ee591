/*
 * Checks the ends chosen for rows that fit, an oversized part and a picture shorter than a page.
 */
import { expect, test } from "vitest";
import { pageEnds } from "./pageEnds.ts";

test("pages end between rows, and a part longer than a page is cut all the same", () => {
  const rows = Array.from({ length: 8 }, (_, index) => ({ top: 30 * index, bottom: 30 * index + 30 }));
  // Row 90–120 straddles 100, so the first page ends at 90.
  expect(pageEnds(241, 100, rows)).toEqual([90, 180, 241]);
  expect(pageEnds(250, 100, [{ top: 10, bottom: 240 }])).toEqual([100, 200, 250]);
  expect(pageEnds(80, 100, rows)).toEqual([80]);
});
