import { expect, test, vi } from "vitest";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import { partyForm } from "#testing/books.ts";
import { saleOrder } from "#testing/vouchers.ts";
import { type Bill, newBill } from "../sale/bill.ts";
import { hasNamesake } from "./enteredBefore.ts";

test("a supplier's number tells that a bill is entered a second time", async () => {
  const { api } = await createTestBackend();
  vi.stubGlobal("api", api);
  const mill = dataOf(await api.saveParty({ ...partyForm("Mill"), type: "supplier" }));
  const voucher_date = "2026-05-04T06:00:00.000Z";
  const order = saleOrder({ type: "purchase_invoice", party: mill, voucher_number: "MM/881", voucher_date });
  const { id } = dataOf(await api.saveSalesOrder({ saleOrder: order }));

  const entered = (changes: Partial<Bill>) =>
    hasNamesake({ ...newBill("purchase_invoice"), party: mill, voucher_number: " mm/881 ", voucher_date, ...changes });
  expect(await entered({})).toBe(true);
  expect(await entered({ voucher_date: "2027-03-31" })).toBe(true);
  expect(await entered({ voucher_date: "2027-04-01" }), "the next financial year").toBe(false);
  expect(await entered({ voucher_number: "MM/88" })).toBe(false);
  expect(await entered({ party: { id: 1, name: "Walk-in" } }), "another party").toBe(false);
  expect(await entered({ type: "purchase_return" })).toBe(false);
  expect(await entered({ stored: { id } as Bill["stored"] }), "the bill itself").toBe(false);
});
