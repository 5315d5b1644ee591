/*
 * Pins the payment limits and the reward points at their edges, by calling the rules on one plain
 * invoice with 600.2 still open.
 */
import { expect, test } from "vitest";
import { checkNewPayment, correctionOf, pointsWithPayment } from "./rules.ts";

const invoice = {
  type: "sales_invoice" as const,
  grand_total: 1000.3,
  paid_amount: 400.1,
  payments: [{ id: 1, amount: 400.1 }],
};

test("a payment may reach the balance to the paisa, and no further", () => {
  expect(() => checkNewPayment(invoice, 600.2)).not.toThrow();
  expect(() => checkNewPayment(invoice, 600.21)).toThrow("Amount exceeds the remaining balance.");
  expect(() => checkNewPayment(invoice, 0.004)).toThrow("Please enter a valid amount");
  // With nothing counted as paid, 700 is within the balance of 1000.3, but with the listed 400.1
  // it makes 1100.1 and breaks the total.
  expect(() => checkNewPayment({ ...invoice, paid_amount: 0 }, 700)).toThrow("exceeds the total");
});

test("points go only with the payment, or the correction of one, that settles a sales invoice", () => {
  const settings = { rp_enabled: "1", rp_rate: "2", rp_min_sale_amt: "500" };
  expect(pointsWithPayment(invoice, 600, settings)).toBe(0);
  expect(pointsWithPayment(invoice, 600.2, settings)).toBe(20);
  expect(pointsWithPayment({ ...invoice, type: "purchase_invoice" }, 600.2, settings)).toBe(0);
  // Raising 400.1 to 1000.2 adds 600.1, a paisa short of the balance; 1000.3 adds 600.2 and
  // settles it.
  const earned = [1000.2, 1000.3].map((amount) => correctionOf(invoice, { id: 1, amount }, settings).rewardPoints);
  expect(earned).toEqual([0, 20]);
});
