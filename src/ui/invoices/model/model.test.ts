/*
 * Feeds small voucher records through `buildInvoice` and checks the rows, dates, addresses and
 * attributes that come out. Number formats, colours, page cuts, line estimates and copy labels are
 * tested directly, without an invoice. Most cases sit in tables whose expected values were worked
 * out by hand, so a changed rounding or fallback rule shows up as a single failing row.
 */
import { describe, expect, test } from "vitest";
import { copyLabelsFromPreferences, readPrintPreferences } from "../copies/printPreferences.ts";
import { buildInvoice } from "./buildInvoice.ts";
import { resolveInvoiceColor, tintColor, toThemeId } from "./colors.ts";
import { amountFontSize, formatMoney, formatRupees, printedNumber } from "./format.ts";
import { estimateLineCount, paginateRows } from "./pagination.ts";
import { adjustmentRows, detailsUnderNumber, settledRows } from "./rows.ts";
import type { VoucherViewRecord } from "./voucherView.ts";

/**
 * The place of supply in the settings is the fallback: a voucher that names none gets code 33, as
 * a later test expects.
 */
const invoiceOf = (voucher: VoucherViewRecord) => buildInvoice({ voucher, settings: { place_of_supply: "33" } });

describe("the rows between the lines and the grand total", () => {
  // Both line sets net 1000, but the second has 100 taken off already, which must not appear again
  // as a row under the lines.
  const plain = [{ net_total: 1000 }];
  const discounted = [{ net_total: 1000, item_discount_amount: 100 }];
  // Two cases share a `discount_amount` of 100 on discounted lines. With a grand total of 1000 it
  // only repeats the line discounts and gives no row; with 10% and a total of 900 it is a discount
  // of its own. For redeemed points, 1000 - 20 leaves 980, so the 30 still missing from 950 become
  // other deductions. In the last case 84.75 + 7.63 + 7.63 is 100.01, hence a round-off of -0.01.
  test.each<[string, VoucherViewRecord, Record<string, number>]>([
    [
      "an order discount",
      { items: plain, discount: 10, discount_amount: 100, grand_total: 900 },
      { "Discount (10%)": -100 },
    ],
    ["line discounts alone", { items: discounted, discount_amount: 100, grand_total: 1000 }, {}],
    [
      "an order discount on top",
      { items: discounted, discount: 5, discount_amount: 50, grand_total: 950 },
      { "Discount (5%)": -50 },
    ],
    [
      "one as large as the line discounts",
      { items: discounted, discount: 10, discount_amount: 100, grand_total: 900 },
      { "Discount (10%)": -100 },
    ],
    [
      "redeemed points",
      { items: plain, member_discount: 20, grand_total: 950 },
      { "Member Discount": -20, "Other Deductions": -30 },
    ],
    [
      "a price that includes an odd number of paise of tax",
      { items: [{ net_total: 100 }], taxable_value: 84.75, cgst_total: 7.63, sgst_total: 7.63, grand_total: 100 },
      { CGST: 7.63, SGST: 7.63, "Round Off": -0.01 },
    ],
  ])("%s", (_, voucher, rows) => {
    // Turning the rows into an object drops their order, so only labels and signed amounts are
    // compared.
    expect(Object.fromEntries(adjustmentRows(invoiceOf(voucher)).map(({ label, amount }) => [label, amount]))).toEqual(
      rows,
    );
  });
});

test("a cancelled bill tells what was received from what was set off against its credit note", () => {
  // The second entry settles 880 of the bill with a payment of 0, so that part counts as set off
  // and 1180 - 880 = 300 as received.
  const payments = [
    { amount: 300, payment: { amount: 300 } },
    { amount: 880, payment: { amount: 0 } },
  ];
  const rows = settledRows(invoiceOf({ grand_total: 1180, paid_amount: 1180, payments }), "Received");
  expect(rows.map(({ label, amount }) => [label, amount])).toEqual([
    ["Received", 300],
    ["Set Off", 880],
  ]);
});

// A sale names its due date from a balance of 1 upwards. 100 - 99.5 leaves 0.5, so there is none.
// 2.3 - 1.3 is 0.9999999999999998 in floating point, so the second case holds only if the balance
// is rounded before the comparison.
test.each<[VoucherViewRecord, string[]]>([
  [{ type: "sales_invoice", grand_total: 100, paid_amount: 99.5 }, ["Invoice Date"]],
  [{ type: "sales_invoice", grand_total: 2.3, paid_amount: 1.3 }, ["Invoice Date", "Due Date"]],
  [{ type: "purchase_invoice" }, ["Purchase Date", "Due Date"]],
  [{ type: "purchase_order" }, ["PO Date", "Expiry Date"]],
  [{ type: "credit_note", grand_total: 100 }, ["Credit Note Date"]],
])("the dates of %j", (voucher, labels) => {
  // None of these vouchers carries a date, so each label stands beside a dash.
  expect(detailsUnderNumber(invoiceOf(voucher), "D/M/YYYY")).toEqual(labels.map((label) => [label, "-"]));
});

test("addresses, place of supply and attributes come from the voucher, however it stores them", () => {
  // The billing address has no name or phone and takes the party's. Unreadable metadata does not
  // hide the shipping address. Integer-like keys are enumerated in ascending order, so the null
  // under "2" comes first, as dashes, and the value 0 stays "0" instead of counting as unset.
  const invoice = invoiceOf({
    place_of_supply: 27,
    party: { name: "Asha", phone_number: "9000011111" },
    address: [
      { type: "shipping", name: "Depot", state: 30 },
      { type: "billing", state: 27 },
    ],
    metadata: "{broken",
    custom_attributes: '{"7":{"name":"Boxes","value":0},"2":null}',
  });
  expect(invoice).toMatchObject({
    placeOfSupply: { code: "27", name: "Maharashtra" },
    billTo: { name: "Asha", phone: "9000011111", state: { name: "Maharashtra" } },
    shipTo: { name: "Depot", state: { name: "Goa" } },
    attributes: [
      { name: "-", value: "-" },
      { name: "Boxes", value: "0" },
    ],
  });
  // A lone shipping address is not used for billing: the bill's city stays empty.
  expect(invoiceOf({ address: [{ type: "shipping", city: "Panaji" }] })).toMatchObject({
    billTo: { city: "" },
    shipTo: { city: "Panaji" },
  });
  // Attributes may also be stored as an array; true is then printed as "Yes" and a list is joined
  // with commas.
  const entered = '[{"id":1,"name":"Fragile","value":true},{"id":2,"name":"Sizes","value":["S","M"]}]';
  expect(invoiceOf({ custom_attributes: entered }).attributes.map(({ value }) => value)).toEqual(["Yes", "S, M"]);
  // Unreadable attributes give an empty list, not an error.
  expect(invoiceOf({ metadata: '{"has_shipping":false}', custom_attributes: "{broken" })).toMatchObject({
    placeOfSupply: { code: "33" },
    shipTo: null,
    attributes: [],
  });
});

test("money is grouped or plain, with its sign before the symbol", () => {
  // The last three groups of "1,23,45,678" show the Indian grouping, which stays the same with
  // another symbol. Text that is no number counts as 0.
  expect([formatMoney(-1234.5), formatMoney(12345678, "$"), formatMoney("abc"), formatRupees(-1234.5)]).toEqual([
    "- ₹ 1,234.50",
    "$ 1,23,45,678.00",
    "₹ 0.00",
    "- ₹ 1234.50",
  ]);
  // The limit is 1e6 on the absolute value: 999999.99 keeps size 9, -1234567 drops to 7, and null
  // counts as 0.
  expect([999999.99, -1234567, null].map(amountFontSize)).toEqual([9, 7, 9]);
  // 0.125 keeps its third decimal because two would change it, while 1.5699999999999998 is first
  // rounded to 1.57.
  expect([2, 2.5, 0.125, 1.5699999999999998].map(printedNumber)).toEqual(["2", "2.50", "0.125", "1.57"]);
});

test("every setting gives a theme, and every colour theme a colour", () => {
  // Anything that is not a known theme number falls back to theme 1; numeric text is accepted.
  expect([undefined, "0", "abc", 9, "5"].map(toThemeId)).toEqual([1, 1, 1, 1, 5]);
  // "#12ab3" is one digit short and gets the default colour. "constructor" is a property that
  // plain objects inherit, so it must not pass for a colour name.
  expect(
    ["elegant_grey", "modern_red", "#12ab34", "#12ab3", "constructor", null].map((key) => resolveInvoiceColor(5, key)),
  ).toEqual(["#3D0301", "#8E0000", "#12ab34", "#1B5E20", "#1B5E20", "#1B5E20"]);
  // Theme 2 yields no colour even for a valid custom one.
  expect(resolveInvoiceColor(2, "#12ab34")).toBeUndefined();
  expect(["#1A237E", "#4A148C", "#000000", "#FFFFFF", undefined].map(tintColor)).toEqual([
    "#dde0f8",
    "#e9dbfa",
    "#ebebeb",
    "#ebebeb",
    "#f0f0f0",
  ]);
});

// With 120 for the totals, three rows of 100 need 420 and do not fit in 250: two go first and the
// last stays with the totals. A row of 800 on pages of 700 gets a page anyway, or the loop would
// never advance. A row of 400 misses a first page of 300 but fits 700, so the table starts on the
// next page.
test.each([
  { rows: [], first: 300, other: 300, pages: [[]] },
  { rows: [900], first: 300, other: 300, pages: [[900]] },
  { rows: [100, 100, 100], first: 250, other: 300, pages: [[100, 100], [100]] },
  { rows: [800, 50], first: 700, other: 700, pages: [[800], [50]] },
  { rows: [400, 50], first: 300, other: 700, pages: [[400, 50]], breakBefore: true },
])("rows $rows are cut into $pages", ({ rows, first, other, pages, breakBefore = false }) => {
  const chunks = paginateRows({
    items: rows,
    rowHeights: rows,
    firstPageCapacity: first,
    pageCapacity: other,
    summaryHeight: 120,
  });
  expect(chunks.map((chunk) => chunk.items)).toEqual(pages);
  // `findIndex` returns the first final page, so this also proves that no earlier page is marked
  // final.
  expect(chunks.findIndex((chunk) => chunk.isFinalPage)).toBe(pages.length - 1);
  expect(chunks[0]?.breakBefore).toBe(breakBefore);
});

test("a text's lines are estimated word by word", () => {
  // Width 100 at 5 per character allows 20 characters a line. The word of 40 starts on a new line
  // and fills two, which makes three with "abc"; "de" adds none by this estimate. The last text
  // reaches 18 characters with "four", so "five" wraps.
  const texts = ["", "a\n\nb", `abc ${"x".repeat(40)} de`, "one two three four five"];
  expect(texts.map((text) => estimateLineCount(text, 100, 5))).toEqual([1, 3, 3, 2]);
});

// "TRUE" in capitals does not switch the preferences on, so the default single original remains.
// 1, "1", true and "true" do count as set, and the original is printed unless it is switched off.
test.each([
  [{}, ["ORIGINAL FOR RECIPIENT"]],
  [{ print_preferences_enable: "TRUE", print_original_copy: 0, print_supplier_copy: 1 }, ["ORIGINAL FOR RECIPIENT"]],
  [{ print_preferences_enable: 1, print_supplier_copy: true }, ["ORIGINAL FOR RECIPIENT", "TRIPLICATE FOR SUPPLIER"]],
  [
    { print_preferences_enable: "1", print_original_copy: "0", print_transporter_copy: "true" },
    ["DUPLICATE FOR TRANSPORTER"],
  ],
])("the copies of %j", (settings, labels) => {
  expect(copyLabelsFromPreferences(readPrintPreferences(settings))).toEqual(labels);
});
