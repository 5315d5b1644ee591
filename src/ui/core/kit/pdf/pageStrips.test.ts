/*
 * Checks the strips of each page, first with plain parts, then with a repeated head and foot.
 */
import { expect, test } from "vitest";
import { pageStrips } from "./pageStrips.ts";

const rows = Array.from({ length: 8 }, (_, index) => ({ top: 30 * index, bottom: 30 * index + 30 }));

const pages = (...args: Parameters<typeof pageStrips>) =>
  pageStrips(...args).map((strips) => strips.map(({ top, bottom }) => `${top}-${bottom}`).join(" "));

test("pages end between rows, and a part longer than a page is cut all the same", () => {
  expect(pages(241, 100, rows)).toEqual(["0-90", "90-180", "180-241"]);
  expect(pages(250, 100, [{ top: 10, bottom: 240 }])).toEqual(["0-100", "100-200", "200-250"]);
  expect(pages(80, 100, rows)).toEqual(["0-80"]);
});

test("a table's head and foot repeat on the pages that it reaches, and cover no row", () => {
  const body = { top: 30, bottom: 210 };
  const repeated = [
    { top: 0, bottom: 30, body },
    { top: 210, bottom: 240, body },
  ];
  // Head and foot take 60, under half of 130, so they repeat. On page two the head leaves 100 and
  // the foot 70: the limit is 160, and row 150–180 moves on.
  expect(pages(400, 130, rows, repeated)).toEqual([
    "0-90 210-240",
    "0-30 90-150 210-240",
    "0-30 150-250",
    "250-380",
    "380-400",
  ]);
  // Here 60 is not under half of 100, so nothing repeats.
  expect(pages(241, 100, rows, repeated)).toEqual(pages(241, 100, rows));
});
