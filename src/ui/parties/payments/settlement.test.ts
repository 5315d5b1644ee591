/*
 * Checks how a payment is spread over invoices, by running the settlement functions on small
 * made-up invoices. The clicks of a user are replayed one by one, with the rows rebuilt from the
 * chosen shares after each, since a toggle gives back shares and not rows. Other cases cover
 * edited payments, rounding, the choice of vouchers and a payment taken elsewhere.
 */
import { expect, test } from "vitest";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { PaymentAllocation } from "#shared/records/index.ts";
import { remainderOf, resettle, settlementPayload, settlementRows, toggleSettlement } from "./settlement.ts";

/**
 * `paid_amount` is what all payments together have paid, including the share of a payment that is
 * being edited.
 */
function invoice(id: number, grand_total: number, paid_amount = 0, type: VoucherType = "sales_invoice") {
  return { id, type, grand_total, paid_amount, voucher_number: `SI-${id}`, voucher_date: "2025-03-01" };
}

/** The rows after the invoices with the given ids have been clicked in turn. */
function afterClicks(
  amount: string,
  invoices: ReturnType<typeof invoice>[],
  ids: number[],
  stored: PaymentAllocation[] = [],
) {
  // The stored shares are passed twice: once to be taken off what is paid, once as the shares
  // chosen at the start.
  let rows = settlementRows("payment_in", invoices, stored, stored);
  for (const id of ids) {
    const row = rows.find((entry) => entry.id === id);
    const chosen = row && toggleSettlement(amount, rows, row);
    // A null from the toggle means that no money is left, and the rows stay as they were.
    if (chosen) rows = settlementRows("payment_in", invoices, stored, chosen);
  }
  return rows;
}

// With 500, the first invoice takes 300 and the second the remaining 200 of its open 400, so a
// click on the third does nothing. Unticking the first frees its 300 but does not top up the
// second. An empty amount counts as 0, which leaves no remainder and so gives "close".
test.each([
  { amount: "500", clicks: [1], shares: [300, 0, 0], remainder: 200, status: "open" },
  { amount: "500", clicks: [1, 2, 3], shares: [300, 200, 0], remainder: 0, status: "close" },
  { amount: "500", clicks: [1, 2, 1], shares: [0, 200, 0], remainder: 300, status: "open" },
  { amount: "", clicks: [1], shares: [0, 0, 0], remainder: 0, status: "close" },
])("spreads $amount over the invoices $clicks", ({ amount, clicks, shares, remainder, status }) => {
  const rows = afterClicks(amount, [invoice(1, 300), invoice(2, 500, 100), invoice(3, 50)], clicks);
  expect(rows.map((row) => row.amount)).toEqual(shares);
  expect(remainderOf(amount, rows)).toBe(remainder);
  expect(settlementPayload(amount, rows).status).toBe(status);
});

test("settles to the paisa", () => {
  const rows = afterClicks("700.3", [invoice(1, 300.1), invoice(2, 400.2)], [1, 2]);
  expect(rows.map((row) => row.balance_amount)).toEqual([0, 0]);
  expect(settlementPayload("700.3", rows)).toMatchObject({ amount: "700.30", status: "close", balance: 0 });
  expect(settlementPayload("10.129", []).amount).toBe("10.13");
});

// Others have paid 900 - 600 = 300, so 700 is open to this payment. Ticking again takes all 700,
// not the 600 it had before.
test("an edit starts from the stored shares and gives them back when unticked", () => {
  const invoices = [invoice(1, 1000, 900)];
  const stored = [{ id: 1, amount: 600 }];
  expect(afterClicks("1000", invoices, [], stored)).toMatchObject([{ amount: 600, paid_amount: 900 }]);
  expect(afterClicks("1000", invoices, [1], stored)).toMatchObject([{ amount: 0, paid_amount: 300 }]);
  expect(afterClicks("1000", invoices, [1, 1], stored)).toMatchObject([{ amount: 700, balance_amount: 0 }]);
});

test.each([
  { amount: "1200", shares: [1000, 200], remainder: 0 },
  { amount: "2500", shares: [1000, 1400], remainder: 100 },
  { amount: "", shares: [0, 0], remainder: 0 },
])("an edited payment of $amount goes on settling its invoices", ({ amount, shares, remainder }) => {
  const stored = [
    { id: 1, amount: 1000 },
    { id: 2, amount: 1000 },
  ];
  const invoices = [invoice(1, 1400, 1000), invoice(2, 1000, 1000), invoice(3, 50)];
  // The rows are built with nothing chosen, so that their balance is the full amount open to this
  // payment: 1400 and 1000.
  const chosen = resettle(amount, settlementRows("payment_in", invoices, stored, []), stored);
  // Invoice 2 comes first because its 1000 paid it off, while invoice 1 had got 1000 of 1400. From
  // 1200, invoice 2 takes 1000 and invoice 1 the last 200.
  expect(chosen).toEqual([2, 1].map((id, index) => ({ id, amount: shares[index] })));
  expect(remainderOf(amount, settlementRows("payment_in", invoices, stored, chosen))).toBe(remainder);
});

// The quote is dropped. The debit note stays only for its stored share of 40.
test("offers invoices only, but keeps what a stored payment has settled", () => {
  const vouchers = [invoice(1, 100, 0, "quote"), invoice(2, 100, 40, "debit_note"), invoice(3, 100)];
  const stored = [{ id: 2, amount: 40 }];
  expect(settlementRows("payment_in", vouchers, stored, stored).map((row) => row.id)).toEqual([2, 3]);
});

// Only 300 - 250 = 50 is still open, so the chosen 300 is cut to 50 and the payment stays "open"
// with 250 unused.
test("a share shrinks when another terminal has paid the invoice meanwhile", () => {
  const rows = settlementRows("payment_in", [invoice(1, 300, 250)], [], [{ id: 1, amount: 300 }]);
  expect(settlementPayload(300, rows)).toMatchObject({ status: "open", selectedVoucher: [{ id: 1, amount: 50 }] });
});
