import * as fc from "fast-check";
import { expect, test } from "vitest";
import { cases } from "#testing/properties.ts";
import { toPaise } from "../money.ts";
import { closingTermsOf, isRecurring, membershipTotals } from "./bills.ts";
import { billsLeft, calculateCycleEndDate, cycleFrom } from "./cycles.ts";
import { isMembershipActive } from "./status.ts";

test.each([
  ["2024-01-31", 1, "month", "2024-02-29"],
  ["2024-02-29", 1, "year", "2025-02-28"],
  ["2025-03-03", 2, "week", "2025-03-17"],
  ["2025-12-30", 3, "day", "2026-01-02"],
] as const)("a cycle from %s of %i %s ends on %s", (start, interval, interval_unit, end) => {
  expect(calculateCycleEndDate(start, { interval, interval_unit })).toBe(end);
});

test("a plan's length counts bills: the last one leaves no next bill date", () => {
  const plan = { interval: 1, interval_unit: "month", expires_after: 2 } as const;
  const cycle = (billsRaised: number) => cycleFrom("2026-01-10", { plan, dueDays: 5, billsRaised });
  expect(cycle(1)).toMatchObject({ next_bill_date: "2026-02-05", last_bill_date: "2026-02-10" });
  expect(cycle(2)).toMatchObject({ next_bill_date: null, last_bill_date: "2026-01-10" });
  expect(billsLeft({ ...plan, expires_after: 0 }, 99)).toBe(Number.POSITIVE_INFINITY);
});

test("the terms read back from a bill close the same lines to the same total", () => {
  const paise = fc.integer({ min: 0, max: 9_999_999 });
  fc.assert(
    fc.property(paise, fc.integer({ min: 0, max: 1000 }), fc.boolean(), (total, permille, isRounded) => {
      const lines = [{ grand_total: total / 100 }];
      const bill = membershipTotals(lines, { isRounded, groupPercent: permille / 10 });
      const again = membershipTotals(lines, closingTermsOf(bill, bill.group_membership_discount));
      expect(toPaise(again.grand_total)).toBe(toPaise(bill.grand_total));
    }),
    cases(100),
  );
});

test("only plans and recurring add-ons recur, and only an active membership admits", () => {
  const kinds = (["plan", "addon", "setup_fee"] as const).map((type) => ({ type }));
  expect(kinds.map((line) => isRecurring(line, { type: "recurring" }))).toEqual([true, true, false]);
  expect(kinds.map((line) => isRecurring(line, { type: "one-time" }))).toEqual([true, false, false]);
  const statuses = ["pending", "active", "inactive", "cancelled"] as const;
  expect(statuses.filter((status) => isMembershipActive({ status }))).toEqual(["active"]);
});
