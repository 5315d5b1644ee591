import { expect, test } from "vitest";
import { bestMatches, isNamed } from "../fields/matching.ts";
import { filterRows, sortRows, toggleSort } from "./arrange.ts";
import { dateColumn, numberColumn, textColumn } from "./columns.tsx";

const bills = [
  { number: "SI/10", party: "asha", at: "2026-03-04T18:40:00.000Z", total: "90.00" },
  { number: "SI/9", party: "Asha", at: "2026-03-05", total: "1180.50" },
  { number: "SI/11", party: "Bala", at: "2026-03-04", total: "5.00" },
];
type Bill = (typeof bills)[number];

const columns = [
  textColumn<Bill>("Number", (bill) => bill.number, { filter: { kind: "text" } }),
  textColumn<Bill>("Party", (bill) => bill.party, { filter: { kind: "select" } }),
  dateColumn<Bill>("Date", (bill) => bill.at, { filter: { kind: "day" } }),
  numberColumn<Bill>("Total", (bill) => bill.total, { filter: { kind: "text" } }),
  numberColumn<Bill>("Paid", (bill) => bill.total, { filter: { kind: "beginning" } }),
];
const numbers = (rows: readonly Bill[]) => rows.map((bill) => bill.number);

test.each([
  [{ Date: "2026-03-05" }, "", ["SI/10", "SI/9"]],
  [{ Date: "2026-03-05", Number: " si/1" }, "", ["SI/10"]],
  [{ Party: ["Asha", "Bala"] }, "bal", ["SI/11"]],
  [{ Number: "si/१", Total: "९०" }, "", ["SI/10"]],
  [{}, "Ba\u200dla", ["SI/11"]],
  [{ Total: "₹ 1,180.50" }, "", ["SI/9"]],
  [{ Total: "90.00" }, "", ["SI/10"]],
  [{ Total: "1,18" }, "", ["SI/9"]],
  [{ Total: "90 kg" }, "", []],
  [{ Total: "0" }, "", ["SI/10", "SI/9"]],
  [{ Paid: "0" }, "", []],
  [{ Paid: "1,18" }, "", ["SI/9"]],
  [{ Party: [], Number: "" }, "", ["SI/10", "SI/9", "SI/11"]],
])("filters %j and the search %j hold together", (filters, search, expected) => {
  expect(numbers(filterRows(bills, columns, filters, search))).toEqual(expected);
});

test("sorts by several columns, and a third click removes a column from the sort", () => {
  const byNumber = toggleSort([], "Number", false);
  expect(numbers(sortRows(bills, columns, byNumber))).toEqual(["SI/9", "SI/10", "SI/11"]);

  const byParty = toggleSort(byNumber, "Party", false);
  const thenLargest = toggleSort(toggleSort(byParty, "Total", true), "Total", true);
  expect(numbers(sortRows(bills, columns, thenLargest))).toEqual(["SI/9", "SI/10", "SI/11"]);
  expect(toggleSort(thenLargest, "Total", true)).toEqual(byParty);
});

test.each([
  ["RICE5", ["basmati", "rice5 bran"]],
  ["Rice", ["rice5 bran", "brown rice"]],
  ["b1 ri", ["brown rice"]],
  ["parle 10", ["parle g 10", "parle g 5"]],
  ["sandal l", ["brown sandal (l)", "sandal large"]],
  ["chappal m", ["chappal", "chappal mens"]],
  ["chappal s", []],
  ["10", ["parle g 10", "parle g 5"]],
  ["oil 2", ["oil 2l", "oil 1l"]],
  ["apex २", ["apex 2 l", "apex 20 l"]],
  ["elbow 1", ["brass elbow 1"]],
  ["elbow 2", []],
  ["elbow 1 1/2", ["brass elbow 1-1/2"]],
  ["4inch hinge", ["hinge 4 inch"]],
  ["bolt 8", ["tower bolt 8 inch", "bolt m8x75"]],
  ["cem 5", ["white cement 5 kg", "cement 50 kg"]],
  ["old gold", []],
  ["venkat rao", ["venkatrao"]],
  ["501", ["501 soap", "5012 tea"]],
])("what is typed finds whole words before parts of them, and names before codes: %s", (typed, expected) => {
  const goods = [
    ["parle g 5", "8901063010"],
    ["parle g 10", "89"],
    ["5012 tea", "t1"],
    ["501 soap", "t2"],
    ["brown rice", "b1"],
    ["rice5 bran", "b2"],
    ["basmati", "rice5"],
    ["sandal large", "s1"],
    ["brown sandal (l)", "s2"],
    ["chappal mens", "ch-9"],
    ["chappal", "ch-l"],
    ["chappal", "ch-m"],
    ["oil 1l", "oil-2"],
    ["oil 2l", "oil-3"],
    ["apex 20 l", "aa"],
    ["apex 2 l", "ab"],
    ["brass elbow 1/2", "ea"],
    ["brass elbow 1-1/2", "eb"],
    ["brass elbow 1", "ec"],
    ["hinge 4 inch", "h4"],
    ["bolt m8x75", ""],
    ["tower bolt 8 inch", ""],
    ["cement 50 kg", ""],
    ["white cement 5 kg", ""],
    ["gold 22k", "g1"],
    ["venkatrao", ""],
  ] as const;
  const entries = goods.map(([name, code]) => ({ names: [name], code }));
  expect(bestMatches(entries, typed, 2).map(({ names }) => names[0])).toEqual(expected);
});

test("a figure that the name has no place for is a quantity", () => {
  const glue = { names: ["glue 100 ml"], code: "8901002" };
  const named = ["glue 100", "glue 2", "glue 10", "100 glue 100ml"].filter((typed) => isNamed(glue, typed));
  expect(named).toEqual(["glue 100"]);
});
