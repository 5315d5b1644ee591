import { expect, test } from "vitest";
import type { StatementEntry } from "#shared/records/index.ts";
import { webAddress } from "../webAddress.ts";
import { statementRows, toggleRows } from "./statementRows.ts";

const entries = [
  { id: 1, voucher_number: "unpaid", type: "sales_invoice", grand_total: 100, paid_amount: 0 },
  { id: 2, voucher_number: "part", type: "sales_invoice", grand_total: 100, paid_amount: 40 },
  { id: 3, voucher_number: "membership", type: "sales_invoice", grand_total: 100, paid_amount: 0, is_subscription: 1 },
  { id: 4, voucher_number: "free", type: "credit_note", grand_total: 0, paid_amount: 0 },
  { id: 1, voucher_number: "payment", type: "payment_in", grand_total: 40, paid_amount: 40, payment_id: 1 },
] as StatementEntry[];

test.each([
  ["Unpaid", "sales_invoice", ["unpaid"]],
  ["All", "sales_invoice", ["unpaid", "part"]],
  ["Unpaid", "all", ["unpaid", "membership", "payment"]],
] as const)("status %s and type %s", (paidFilter, voucherType, numbers) => {
  expect(statementRows(entries, { paidFilter, voucherType }).map((row) => row.no)).toEqual(numbers);
});

test("Select All leaves the ticks of hidden rows alone", () => {
  const rows = statementRows(entries, { paidFilter: "All", voucherType: "all" });
  const everything = toggleRows(toggleRows(new Map(), rows.slice(0, 1)), rows);
  expect(everything.size).toBe(5);
  expect([...toggleRows(everything, rows.slice(0, 4)).values()].map((row) => row.no)).toEqual(["payment"]);
});

test.each(["javascript:alert(1)", "file:///etc/passwd", "data:text/html,x", "/statement.pdf", undefined])(
  "%s is not taken for a statement's address",
  (address) => expect(webAddress(address)).toBeNull(),
);
