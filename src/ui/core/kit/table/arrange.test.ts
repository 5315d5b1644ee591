/*
 * Checks how table rows are filtered and sorted, and how typed text finds a record. Three bills go
 * through `filterRows`, `sortRows` and `toggleSort`; a list of names with codes goes through
 * `findMatches`; goods and people go through the `places` helpers, which settle on one record or
 * none. Results are compared with their order, and the fixtures are full of near misses, so a
 * changed name or place in a list can alter cases further down.
 */
import { expect, test } from "vitest";
import { places } from "#testing/typedNames.ts";
import { findMatches, toSearchable } from "../fields/matching.ts";
import { filterRows, sortRows, toggleSort } from "./arrange.ts";
import { dateColumn, numberColumn, textColumn } from "./columns.tsx";

/**
 * The first bill's moment is 5 March only where local time is at least 5 hours 20 minutes ahead of
 * UTC; at +5:30 it is 00:10. The cases that filter by day depend on such a time zone. "asha" and
 * "Asha" differ only in case: a select filter tells them apart, while sorting treats them as
 * equal.
 */
const bills = [
  { number: "SI/10", party: "asha", at: "2026-03-04T18:40:00.000Z", total: "90.00" },
  { number: "SI/9", party: "Asha", at: "2026-03-05", total: "1180.50" },
  { number: "SI/11", party: "Bala", at: "2026-03-04", total: "5.00" },
];
type Bill = (typeof bills)[number];

/**
 * Total and Paid read the same amount, so that the two kinds of filter can be told apart. A typed
 * "0" is held by 90 and 1180.5 under Total, but not by 5, since the shown "5.00" counts only when
 * the typed figure has a point. Under Paid no amount begins with "0".
 */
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
  // Rows that pass keep the order of `bills`, so the expected numbers are listed in that order
  // too.
  expect(numbers(filterRows(bills, columns, filters, search))).toEqual(expected);
});

test("sorts by several columns, and a third click removes a column from the sort", () => {
  // Digits are compared as numbers, which puts SI/9 before SI/10.
  const byNumber = toggleSort([], "Number", false);
  expect(numbers(sortRows(bills, columns, byNumber))).toEqual(["SI/9", "SI/10", "SI/11"]);

  // Without `keepOthers` the sort by Number is dropped, and Party alone is left.
  const byParty = toggleSort(byNumber, "Party", false);
  // The first click adds Total ascending behind Party, the second turns it to descending. Both
  // Ashas tie on Party, so the larger total decides: 1180.50 comes before 90.00, and Bala follows.
  const thenLargest = toggleSort(toggleSort(byParty, "Total", true), "Total", true);
  expect(numbers(sortRows(bills, columns, thenLargest))).toEqual(["SI/9", "SI/10", "SI/11"]);
  // The third click finds Total descending and removes it, while Party stays as it was.
  expect(toggleSort(thenLargest, "Total", true)).toEqual(byParty);
});

test.each([
  ["RICE5", ["basmati", "rice5 bran"]],
  ["Rice", ["rice5 bran", "brown rice"]],
  ["b1 ri", ["brown rice"]],
  ["mithi 10", ["mithi g 10"]],
  ["sandal l", ["brown sandal (l)", "sandal large"]],
  ["chappal m", ["chappal", "chappal mens"]],
  ["chappal s", []],
  ["10", ["mithi g 10", "mithi g 5"]],
  ["oil 2", ["oil 2l", "oil 1l"]],
  ["apex २", ["apex 2 l", "apex 20 l"]],
  ["elbow 1", ["brass elbow 1"]],
  ["elbow 1 1/2", ["brass elbow 1-1/2"]],
  ["4inch hinge", ["hinge 4 inch"]],
  ["bolt 8", ["tower bolt 8 inch", "bolt m8x75"]],
  ["cem 5", ["white cement 5 kg", "cement 50 kg"]],
  ["old gold", []],
  ["venkat rao", ["venkatrao"]],
  ["501", ["501 soap", "5012 tea"]],
])("what is typed finds whole words before parts of them, and names before codes: %s", (typed, expected) => {
  // Each pair is a name and its code, which may be empty. Weaker candidates often stand first, so
  // list order alone cannot pass: "5012 tea" precedes "501 soap", and "oil 1l", whose code is
  // oil-2, precedes "oil 2l", yet the better match must lead. "basmati" is found by its code
  // rice5.
  const goods = [
    ["mithi g 5", "8901063010"],
    ["mithi g 10", "89"],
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
  const entries = goods.map(([name, code]) => toSearchable(name, code));
  expect(findMatches(entries, typed, 2).map(({ entry }) => entry.name.text)).toEqual(expected);
});

/**
 * Ids start at 1 and codes at 8901234500, both following the place in the joined list, so an
 * inserted name shifts those after it. The codes take part in the cases: the second item's code
 * ends in 501, yet typing "501" must still give "501 Bar".
 */
const goods = [
  ...[
    "Tablet 40",
    "Tablet 80",
    "Tablet H",
    "B-12 Drops",
    "Phone 13C",
    "Phone 13",
    "Phone A60",
    "Cement 1000",
    "Soap",
    "501 Bar",
  ],
  ...[
    'Elbow 1/2"',
    'Elbow 1 1/2"',
    "Reducer 1x3/4",
    "Nut M8",
    "Drill 6mm",
    "Wire 2 sq mm",
    "Flask 1000ml",
    "Idli Vada",
    "Idli (2 Pcs)",
  ],
  ...[
    "Lens +1.25",
    "Lens -1.25",
    "Lens -2.00",
    "Fertiliser 20:20:0:13",
    "Fertiliser 19-19-19",
    "Fertiliser 19:0:20",
    "फ़्रिज",
  ],
  ...[
    "Shirt 40 White",
    "Shirt 40 Blue",
    "Tin 40 Top",
    "Tintop 40 Top",
    "Butter 500g",
    "Butter Ghee 500ml",
    "Bearing 6203",
  ],
  ...["Eraser", "Eraser Box 20", "Brush No 8", "Oil 20W40 1 L"],
  ...["Sugar", "Sugar 10kg", "Ghee 1/2 kg", "Tyre 90/100-17", "Tube 90/100-17", "Chappal 6", "Chappal 7", "Gold Ring"],
  "Tank 1500L",
].map((name, place) => ({ id: place + 1, name, code: String(8_901_234_500 + place), type: "goods" }));
/**
 * Phone numbers count up with the place, so the case that types one depends on Priya staying
 * sixth. Two names hold "Selvam" and two hold "101", which makes those words ambiguous.
 */
const people = [
  "A. Selvam",
  "Selvam Stores",
  "Ravi (Flat 101)",
  "Office 101",
  "Subba Rao",
  "Priya",
  "Priya S",
  "Kumar Stores",
  "SKT Stores",
].map((name, id) => ({ id, name, phone_number: String(9_840_000_001 + id) }));

/** What Enter takes on a bill and at the keyboard counter: the name of goods, "" for new ones, or null for nothing. */
test.each([
  ["tablet 4", "Tablet 40", null],
  ["tablet 60", "", null],
  ["b12", "B-12 Drops", "B-12 Drops"],
  ["phone 13", "Phone 13", "Phone 13"],
  ["b 60", "", null],
  ["cement 100", null, null],
  ["soap 2", null, null],
  ["2 soap", null, null],
  ["2", null, null],
  ["501", "501 Bar", "501 Bar"],
  ["elbow .5", 'Elbow 1/2"', 'Elbow 1/2"'],
  ["1-1/2 inch elbow", 'Elbow 1 1/2"', 'Elbow 1 1/2"'],
  ["elbow 2", "", null],
  ["reducer 1 3/4", "Reducer 1x3/4", "Reducer 1x3/4"],
  ["nut 8", "Nut M8", "Nut M8"],
  ["drill 4mm", "", null],
  ["wire 2sqmm", "Wire 2 sq mm", "Wire 2 sq mm"],
  ["flask 1 ltr", "Flask 1000ml", "Flask 1000ml"],
  ["idli", "Idli (2 Pcs)", "Idli (2 Pcs)"],
  ["lens+1.25", "Lens +1.25", "Lens +1.25"],
  ["lens +2", "", null],
  ["20 20", "Fertiliser 20:20:0:13", "Fertiliser 20:20:0:13"],
  ["19.19.19", "Fertiliser 19-19-19", "Fertiliser 19-19-19"],
  ["फ्रिज", "फ़्रिज", "फ़्रिज"],
  ["sugar 1kg", null, null],
  ["ghee 500 gm", "Ghee 1/2 kg", "Ghee 1/2 kg"],
  ["half kg ghee", "Ghee 1/2 kg", "Ghee 1/2 kg"],
  ["90 100", "Tyre 90/100-17", "Tyre 90/100-17"],
  ["100/90", "", null],
  ["chappal 8", "", null],
  ["8 chappal", null, null],
  ["old ring", "", null],
  ["shirt 40 b", "Shirt 40 Blue", "Shirt 40 Blue"],
  ["shirt 40 w", "Shirt 40 White", "Shirt 40 White"],
  ["tin 40 t", "Tin 40 Top", "Tin 40 Top"],
  ["but 500 g", "Butter 500g", "Butter 500g"],
  ["oil 20 l", "", null],
  ["6203", "Bearing 6203", null],
  ["1500", null, null],
  ["eraser 2", null, null],
  ["brush 8 no", "Brush No 8", "Brush No 8"],
  ["/", null, null],
])("Enter behind %j takes %j on a bill, and %j at the counter", (typed, onBill, atCounter) => {
  // Both answers are compared as a pair, so a failure shows them side by side. The counter is the
  // stricter: "tablet 4" takes Tablet 40 on a bill but nothing there, and where a bill answers ""
  // for new goods, the counter answers null.
  expect([places.form(goods)(typed), places.keyboard(goods)(typed)]).toEqual([onBill, atCounter]);
});

// Null means that no single person is settled on. "selvam" fits two people and gives null, while
// "priya" is one person's full name and wins over "Priya S".
test.each([
  ["selvam", null],
  ["a selvam", "A. Selvam"],
  ["101", null],
  ["subbarao", "Subba Rao"],
  ["priya", "Priya"],
  ["9840000006", "Priya"],
  ["priya 5", null],
  ["k. kumar stores", null],
  ["s.k.t. stores", "SKT Stores"],
])("of people, %j names %j", (typed, expected) => expect(places.party(people)(typed)).toBe(expected));
