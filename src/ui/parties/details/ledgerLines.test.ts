/*
 * Checks how ledger lines carry a running balance and where the opening balance is placed.
 */
import { expect, test } from "vitest";
import type { PartyLedgerRow } from "#shared/records/index.ts";
import { ledgerLines } from "./ledgerLines.ts";

const entry = (debit: number, credit: number): PartyLedgerRow => ({
  voucherType: debit ? "sales_invoice" : "payment_in",
  voucher_number: "1",
  voucher_date: "2026-04-01",
  debit,
  credit,
});

test("the balance runs on from the opening one, which stands on the side that it is owed on", () => {
  // 1000 plus the debit of 500.1 is 1500.1, and the credit of 700.3 brings it to 799.8.
  const lines = ledgerLines(1000, [entry(500.1, 0), entry(0, 700.3)]);
  expect(lines.map(({ balance }) => balance)).toEqual([1000, 1500.1, 799.8]);
  expect(lines[0]).toMatchObject({ debit: 1000, credit: 0 });
  // Without rows the opening line still stands.
  expect(ledgerLines(-200, [])).toEqual([{ debit: 0, credit: 200, balance: -200 }]);
});
