/*
 * Checks the guards for editing, deleting, converting and paying against one base voucher, of
 * which each case changes only the fields it is about.
 */
import { expect, test } from "vitest";
import { awaitsPayment, deleteRefusal, editRefusal, isConvertible } from "./guards.ts";

type Voucher = Parameters<typeof editRefusal>[0];

/**
 * Unpaid, open and not generated, with one GST line: none of the guards refuses it while GST is
 * on. The changes are spread last so that they win over these defaults.
 */
const voucher = (changes: Partial<Voucher> = {}): Voucher => ({
  type: "sales_invoice",
  grand_total: 0.3,
  paid_amount: 0,
  totalPaidAmount: null,
  is_closed: 0,
  is_service: 0,
  is_subscription: 0,
  is_slot: 0,
  items: [{ tax_code: "GST_18" }],
  ...changes,
});

// In the second row `paid_amount` stays 0, so the larger of the two paid amounts must count to
// reach the total of 0.3. In the last row 0.1 of 0.3 is paid, which is refused only because GST is
// off and the line carries GST_18.
test.each<[Partial<Voucher>, boolean, string]>([
  [{ is_closed: 1 }, true, "a closed order"],
  [{ totalPaidAmount: 0.1 + 0.2 }, true, "paid/closed"],
  [{ is_service: 1 }, true, "Generated invoice"],
  [{ is_subscription: 1 }, false, "Generated invoice"],
  [{ paid_amount: 0.1 }, false, "Enable GST"],
])("%o with GST %s cannot be edited", (changes, isGstEnabled, reason) => {
  expect(editRefusal(voucher(changes), isGstEnabled)?.message).toContain(reason);
});

test("with GST off, a voucher can be edited while it is unpaid or carries no GST", () => {
  expect(editRefusal(voucher(), false)).toBeUndefined();
  expect(editRefusal(voucher({ paid_amount: 0.1, items: [{ tax_code: "GST_NONE" }] }), false)).toBeUndefined();
});

test("only a voucher without payments that was not generated can be deleted", () => {
  expect(deleteRefusal(voucher())).toBeUndefined();
  expect(deleteRefusal(voucher({ is_slot: 1 }))).toBeDefined();
  // Refused for the payment of 0.1, not for `is_service`: deletion counts only subscriptions and
  // slots as generated.
  expect(deleteRefusal(voucher({ is_service: 1, paid_amount: 0.1 }))).toBeDefined();
});

test("an open order converts and takes no payment", () => {
  const order = voucher({ type: "purchase_order" });
  expect([isConvertible(order), awaitsPayment(order)]).toEqual([true, false]);
});

test("of a booking's vouchers, only the credit note takes money in its view", () => {
  const takesMoney = (type: "sales_invoice" | "credit_note") => awaitsPayment(voucher({ type, is_slot: 1 }));
  expect([takesMoney("sales_invoice"), takesMoney("credit_note")]).toEqual([false, true]);
});
