/*
 * Checks how bills and dates turn into the payment tag, the held-up mark and the summary strip of
 * a membership. The clock stands at 10 March 2026 for all tests, since the code under test counts
 * days from today, and real time returns at the end.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { getFirstBill } from "#shared/memberships/dues.ts";
import { dueStateOf, getPaymentTag, isHeldUp } from "./dueState.ts";

// Half past midnight, when the day in UTC is still the 9th.
beforeAll(() => vi.setSystemTime(new Date(2026, 2, 10, 0, 30)));
afterAll(() => vi.useRealTimers());

/**
 * due_date follows voucher_date unless given, and a null stays null. The amount is 1000
 * throughout.
 */
const bill = (voucher_date: string, paid_amount: number, due_date: string | null = voucher_date) => ({
  voucher_date,
  due_date,
  paid_amount,
  grand_total: 1000,
  created_at: null,
});

test("the oldest bill with a balance speaks for a membership, else the latest", () => {
  const [january, february, march] = [bill("2026-01-10", 1000), bill("2026-02-10", 0), bill("2026-03-10", 0)];
  expect(getFirstBill([march, january, february])).toBe(february);
  // 1200 paid of 1000 leaves no balance, so with both bills settled the later one speaks.
  expect(getFirstBill([january, { ...february, paid_amount: 1200 }])?.voucher_date).toBe("2026-02-10");
});

// In the second case the bill has no due date, and the next bill's day, 9 March, makes it overdue.
// In the fourth the due day is today, which is not yet late, so the part payment shows.
test.each([
  [1000, "2026-02-01", "2026-03-01", "Paid"],
  [400, null, "2026-03-09", "Overdue"],
  [0, "2026-03-09", "2026-04-01", "Overdue"],
  [400, "2026-03-10", "2026-03-10", "Partial"],
  [0, null, null, "Unpaid"],
])("%d of 1000, due on %s, the next bill on %s: %s", (bill_paid, bill_due_date, next_bill_date, label) => {
  expect(getPaymentTag({ bill_total: 1000, bill_paid, bill_due_date, next_bill_date }).label).toBe(label);
});

test("whoever is a few rupees short gets no bills, unless no more are to come", () => {
  const waits = (status: "active" | "pending" | "inactive", bill_paid: number, next_bill_date: string | null) =>
    isHeldUp({ status, bill_total: 1180, bill_paid, next_bill_date });
  expect([waits("pending", 1160, "2026-04-01"), waits("inactive", 1160, "2026-04-01")]).toEqual([true, true]);
  expect([waits("active", 1160, "2026-04-01"), waits("pending", 1160, null)]).toEqual([false, false]);
});

test.each([
  ["pending", [bill("2026-03-01", 0, "2026-03-10")], "2026-03-10", "Due today", "Unpaid"],
  ["pending", [bill("2026-03-01", 0, "2026-03-15")], "2026-03-15", "Due in 5 days", "Unpaid"],
  ["pending", [bill("2026-03-06", 0)], "2026-03-06", "4 days", "Overdue"],
  ["active", [bill("2026-03-09", 0)], "2026-04-06", "1 day overdue", "Overdue"],
  ["active", [bill("2026-02-07", 1000), bill("2026-03-07", 0)], "2026-04-06", "3 days overdue", "Overdue"],
  ["active", [bill("2026-02-07", 1000), bill("2026-03-07", 1000)], "2026-04-06", "09-03-2026", "Last Paid On"],
] as const)("the strip of a %s membership, case %#", (status, subscription_voucher, shownDate, value, label) => {
  // The membership's own amounts read as paid, so the unpaid cases pass only if the bill's amounts
  // win.
  const own = {
    grand_total: 1000,
    paid_amount: 1000,
    last_paid_date: "2026-03-09",
    bill_queue: { next_bill_date: "2026-04-01" },
  };
  // The due days come as text: five days after 1 April give the 2026-04-06 that the active
  // memberships show.
  expect(dueStateOf({ ...own, status, subscription_voucher }, "5")).toMatchObject({
    shownDate,
    status: { value, label },
  });
});
