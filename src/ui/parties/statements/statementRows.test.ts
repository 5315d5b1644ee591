/*
 * Checks which rows a statement offers, what is brought forward into a period, how ticks carry
 * over from one period to another, and which addresses are accepted. The rows are built with
 * `statementRows`, ticked with `toggleRows` and read back with `chosenRows`, the same path that a
 * selection takes.
 */
import { expect, test } from "vitest";
import type { PartyRow, StatementEntry } from "#shared/records/index.ts";
import { webAddress } from "../webAddress.ts";
import { chosenRows, lacksLaterMoney, statementRows, toggleRows } from "./statementRows.ts";

const party = { id: 7, opening_balance: 0 } as PartyRow;

/**
 * The invoice "unpaid" and the payment "payment" share the id 1, so a key made of the id alone
 * would mix them up. "advance" has no `paid_amount` and counts as open through its 9 unallocated.
 */
const entries = [
  { id: 1, voucher_number: "unpaid", type: "sales_invoice", grand_total: 100, paid_amount: 0 },
  { id: 2, voucher_number: "part", type: "sales_invoice", grand_total: 100, paid_amount: 40 },
  { id: 3, voucher_number: "membership", type: "sales_invoice", grand_total: 100, paid_amount: 0, is_subscription: 1 },
  { id: 4, voucher_number: "free", type: "credit_note", grand_total: 0, paid_amount: 0 },
  { id: 1, voucher_number: "payment", type: "payment_in", grand_total: 40, paid_amount: 40, payment_id: 1 },
  { id: 5, voucher_number: "advance", type: "payment_in", grand_total: 9, payment_id: 5, unallocated: 9 },
  { id: 6, voucher_number: "offer", type: "quote", grand_total: 50_000, paid_amount: 0 },
] as StatementEntry[];

// The membership bill shows under "all" but not among sales invoices. "Unpaid" drops the free
// note, the payment that is used up and the quote, although nothing is paid on its 50,000.
test.each([
  ["Unpaid", "sales_invoice", ["unpaid", "part"]],
  ["All", "sales_invoice", ["unpaid", "part"]],
  ["Unpaid", "all", ["unpaid", "part", "membership", "advance"]],
] as const)("status %s and type %s", (paidFilter, voucherType, numbers) => {
  expect(statementRows(party, entries, { paidFilter, voucherType }).map((row) => row.no)).toEqual(numbers);
});

test("a payment towards an older debt stands against what is brought forward", () => {
  const dated = [
    { id: 1, type: "sales_invoice", voucher_date: "2026-11-30", grand_total: 1180, paid_amount: 180 },
    { id: 2, type: "payment_in", voucher_date: "2026-12-01", grand_total: 2000, payment_id: 2, unallocated: 2000 },
    { id: 3, type: "sales_invoice", voucher_date: "2027-01-01", grand_total: 50, paid_amount: 0 },
  ] as StatementEntry[];
  const december = { paidFilter: "All", voucherType: "all", startDate: "2026-12-01", endDate: "2026-12-31" } as const;
  // The opening 5000 and the 1000 left of November's bill (1180 - 180) make 6000. The 2000 on
  // account is not taken off it but keeps its own row, and January's bill is in neither.
  expect(statementRows({ ...party, opening_balance: 5000 }, dated, december)).toMatchObject([
    { type: "payment_in", unallocated: 2000 },
    { type: "opening_balance", amount: 6000, voucher_date: "2026-12-01" },
  ]);
  const until = (endDate: string) => lacksLaterMoney(dated, { ...december, startDate: "2026-11-01", endDate });
  // The payment of 1 December is later than a period that ends on 30 November, but belongs to one
  // that ends on 1 December, as the last day counts.
  expect([until("2026-11-30"), until("2026-12-01")]).toEqual([true, false]);
});

test("a bill from before the period is not chosen twice, and another period's brought forward not at all", () => {
  const dated = ["2026-11-30", "2026-12-20"].map((voucher_date, index) => ({
    ...{ id: index + 1, type: "sales_invoice", voucher_number: voucher_date, voucher_date },
    ...{ grand_total: 1000, paid_amount: 0 },
  })) as StatementEntry[];
  const year = { startDate: "2026-01-01", endDate: "2026-12-31" };
  const december = { ...year, startDate: "2026-12-01" };
  const rowsOf = (period = december) =>
    statementRows(party, dated, { paidFilter: "All", voucherType: "all", ...period });
  // The year ticks both bills. December then adds its own row of 1000 brought forward, and since
  // that one was not ticked yet, the call ticks rather than unticks. Three rows are ticked in the
  // end.
  const ticked = toggleRows(toggleRows(new Map(), rowsOf(year)), rowsOf());
  const chosen = (period = december, offered = rowsOf(period)) =>
    chosenRows(ticked, offered, period).map((row) => row.no);
  // November's bill is left out here, because its 1000 is already within the row brought forward.
  expect(chosen()).toEqual(["2026-12-20", "Brought forward"]);
  // With nothing on offer, the ticked rows stand in for themselves with the figures they had.
  expect(chosen(december, [])).toEqual(["2026-12-20", "Brought forward"]);
  expect(chosen(year)).toEqual(["2026-11-30", "2026-12-20"]);

  const owing = { ...party, opening_balance: 500 };
  const all = (period: typeof year) =>
    statementRows(owing, dated, { paidFilter: "All", voucherType: "all", ...period });
  const tickedInDecember = toggleRows(new Map(), all(december));
  // December's row brought forward holds 1500 (500 + 1000) and counts for December alone. The year
  // has its own of 500, which nobody ticked.
  expect(chosenRows(tickedInDecember, all(year), year).map((row) => row.no)).toEqual(["2026-12-20"]);
});

test("Select All leaves the ticks of hidden rows alone", () => {
  const rows = statementRows(party, entries, { paidFilter: "All", voucherType: "all" });
  // One of the seven rows is ticked first, so the second call ticks the other six instead of
  // clearing the one.
  const everything = toggleRows(toggleRows(new Map(), rows.slice(0, 1)), rows);
  expect(everything.size).toBe(7);
  expect([...toggleRows(everything, rows.slice(0, 6)).values()].map((row) => row.no)).toEqual(["offer"]);
});

// The first three parse as addresses but have another protocol; the path has no base to be
// resolved against, and `undefined` is no string.
test.each(["javascript:alert(1)", "file:///etc/passwd", "data:text/html,x", "/statement.pdf", undefined])(
  "%s is not taken for a statement's address",
  (address) => expect(webAddress(address)).toBeNull(),
);
