/*
 * Checks the membership rules as plain functions on literal or generated values, with no store or
 * server. The cycle cases follow a start day through the plan's interval to its end and bill
 * dates. The others check that terms noted at the sale win over the catalogue's, that a bill can
 * be totalled again from its own terms, and which names and statuses count as a match.
 */
import * as fc from "fast-check";
import { expect, test } from "vitest";
import { cases } from "#testing/properties.ts";
import { toPaise } from "../values/money.ts";
import { closingTermsOf, membershipTotals } from "./bills.ts";
import { billsLeft, calculateCycleEndDate, cycleFrom } from "./cycles.ts";
import { isLikeName } from "./names.ts";
import { isRecurring, soldTermsOf } from "./soldTerms.ts";
import { isMembershipActive } from "./status.ts";

// The first two rows clamp to the end of February, 29 in the leap year 2024 and 28 in 2025; the
// last crosses a year.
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
  // One of two bills is raised, so one is left: it falls due 5 days before the cycle ends on 10
  // February, and covers the cycle starting that day.
  expect(cycle(1)).toMatchObject({ next_bill_date: "2026-02-05", last_bill_date: "2026-02-10" });
  expect(cycle(2)).toMatchObject({ next_bill_date: null, last_bill_date: "2026-01-10" });
  // A length of 0 means a plan without end, so even 99 bills leave infinitely many.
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

test("a line keeps the terms that it was sold on, unless they cannot be billed", () => {
  // Each line's index serves as its `product_id`, so the keys 0 to 3 below name the lines in this
  // order.
  const lines = (["plan", "addon", "addon", "setup_fee"] as const).map((type, product_id) => ({ type, product_id }));
  const monthly = { interval: 1, interval_unit: "month", expires_after: 0 };
  const today = { plan: monthly, addon: { type: "one-time" } };
  const recurring = { addon: { type: "recurring" } };
  const termsWith = (plan: object) =>
    soldTermsOf(lines, JSON.stringify({ sold_terms: { 0: { plan }, 1: recurring } }), () => today);
  const terms = termsWith({ interval: 3, interval_unit: "month", expires_after: 4 });
  // Product 2 has no note and follows the catalogue; the setup fee, product 3, has no terms and is
  // left out.
  expect(terms).toEqual({
    0: { plan: { interval: 3, interval_unit: "month", expires_after: 4 } },
    1: recurring,
    2: { addon: { type: "one-time" } },
  });
  expect(lines.map((line) => isRecurring(line, terms))).toEqual([true, true, false, false]);
  // No interval, a fraction and an unknown unit each fail `checkInterval`, so the catalogue's
  // monthly plan takes over.
  for (const plan of [{}, { interval: 0.5, interval_unit: "month" }, { interval: 1, interval_unit: "toString" }]) {
    expect(termsWith(plan)[0]).toEqual({ plan: monthly });
  }
});

test.each([
  ["Kavitha", "s. kavita rao", true],
  ["Ravi Kumar", "RAVEE K", true],
  ["Mohammed Irfan", "Mohamed", true],
  ["Suresh Rao", "Aarav Rao", false],
  ["Arun", "Aruna", false],
  ["कविता राव", "कविता", true],
  ["कविता राव", "अरुण राव", false],
])("%s and %s can be one person: %s", (one, other, isSo) => {
  expect([isLikeName(one, other), isLikeName(other, one)]).toEqual([isSo, isSo]);
});

test("only an active membership admits", () => {
  const statuses = ["pending", "active", "inactive", "cancelled"] as const;
  expect(statuses.filter((status) => isMembershipActive({ status }))).toEqual(["active"]);
});
