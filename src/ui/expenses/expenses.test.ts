/*
 * Pins down the pure rules behind the expense page, with no server and no store. The period cases
 * run a key through its bounds and then through the comparison range, and the figure cases check
 * the cards' arithmetic. The form cases follow an expense from stored record to form values, and
 * from there to faults or payload. The expected times and the zone name hold only when the tests
 * run in Indian time.
 */
import { expect, test, vi } from "vitest";
import type { Expense } from "#shared/records/index.ts";
import { boundedDays } from "#shared/time/periods.ts";
import { expenseValues, OTHER_PAYEE, toExpensePayload, validateExpense } from "./expenseForm.ts";
import { expenseFigures } from "./figures.ts";
import { categoryColors } from "./looks.ts";
import { type ExpensePeriodKey, expenseComparisonRange, expensePeriods } from "./periods.ts";

// Last Month and Custom cover the same 28 days on purpose: only the former stretches its
// comparison to the whole of January, while the latter counts 28 days back to 01-04.
test.each<[ExpensePeriodKey, string, string]>([
  ["today", "03-20 03-20", "03-19 03-19"],
  ["last-7-days", "03-14 03-20", "03-07 03-13"],
  ["last-30-days", "02-19 03-20", "01-20 02-18"],
  ["previous-month", "02-01 02-28", "01-01 01-31"],
  ["custom", "02-01 02-28", "01-04 01-31"],
])("%s covers %s and is compared with %s", (period, covered, compared) => {
  // This instant is still 18:40 on 19 March in UTC, so a "today" worked out in UTC would give
  // 03-19 and fail the first row.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-20T00:10:00+05:30") });
  const days = boundedDays(
    period === "custom" ? { startDate: "2026-02-01", endDate: "2026-02-28" } : expensePeriods.boundsOf(period),
  );
  // Without bounds there is nothing to compare, and the empty list then fails against the two
  // expected ranges.
  const ranges = days ? [days, expenseComparisonRange(period, days)] : [];
  expect(ranges.map(({ firstDay, lastDay }) => `${firstDay.slice(5)} ${lastDay.slice(5)}`)).toEqual([
    covered,
    compared,
  ]);
  vi.useRealTimers();
});

// Totals may arrive as strings. With nothing spent before, a percentage would divide by zero, so
// the second row shows "0%" beside its arrow.
test.each([
  [0, 0, "500", { average: null, saved: 500, mark: "↓ 100.00%" }],
  [300, 2, 0, { average: 150, saved: -300, mark: "↑ 0%" }],
  [0, 0, 0, { isCompared: false, mark: "0%" }],
])("the cards of %s in %s expenses after %s", (current_total, current_count, previous_total, figures) => {
  expect(expenseFigures({ current_total, current_count, previous_total })).toMatchObject(figures);
});

test("the form names every fault at once, and a loaded payee name cannot just be emptied", () => {
  // The record has no recipient id but does have a payee name, so the form selects OTHER_PAYEE.
  // Blanking the name leaves that selection in place, which is what makes the last fault appear.
  const loaded = expenseValues({ payee_name: "Ravi", amount: "-5", spent_at: "2999-01-01T00:00:00Z" } as Expense);
  expect(Object.values(validateExpense({ ...loaded, payee_name: " " }))).toEqual([
    "Enter purpose.",
    "Enter an amount greater than zero.",
    "The expense date cannot be in the future.",
    "Select a payment mode.",
    "Enter payee name.",
  ]);
});

test("the payload has one payee, the time in UTC, and the seconds of a time that was not edited", () => {
  const stored = { spent_at: "2025-01-06T04:00:30.123456Z", amount: "20.50", payee_name: "Ravi" } as Expense;
  const values = expenseValues(stored);
  expect(values).toMatchObject({ spent_at: { day: "2025-01-06", time: "09:30" }, payee: OTHER_PAYEE });
  // 04:00:30 UTC is 09:30 in the form. Since the minute is unchanged, the stored string comes back
  // with its microseconds.
  expect(toExpensePayload(values, stored)).toMatchObject({ ...stored, amount: 20.5, recipient_user_id: null });
  // Without the stored record the time is built from the form alone, so the seconds become zero.
  // Choosing user 2 also drops the name "Ravi" that the values still hold.
  expect(toExpensePayload({ ...values, payee: "2" })).toMatchObject({
    spent_at: "2025-01-06T04:00:00.000Z",
    timezone: "Asia/Kolkata",
    recipient_user_id: 2,
    payee_name: null,
  });
});

test("categories take their colours in alphabetical order, however many there are", () => {
  // The names come to 14 keys, a to n, once null is dropped and "B" and " a " fall together with
  // their plain letters. The palette holds 12, so "n" at place 13 gets a computed hue: 13 ×
  // 137.508 = 1787.604, which is 347.604 past four full turns and rounds to 348.
  const colorOf = categoryColors([null, "B", " a ", ..."nmlkjihgfedcba"]);
  expect(["A", "b", "n"].map(colorOf)).toEqual(["#0F766E", "#BE185D", "hsl(348, 80%, 32%)"]);
});
