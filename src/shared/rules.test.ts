/*
 * Pins the shared rules for money, dates, periods and CSV to worked examples. The expected days
 * are those of UTC+05:30.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { paymentStatus } from "./documents/voucherTypes.ts";
import { toCsv } from "./files/csv.ts";
import { daysBetween, localDay } from "./time/dates.ts";
import { boundedDays, periodDays, reportPeriodRange } from "./time/periods.ts";
import { formatAmount, formatCompact, roundPositiveMoney, sumMoney, toFixed2 } from "./values/money.ts";

// Without this, the clock set in the periods test would stay fixed for later tests.
afterEach(() => vi.useRealTimers());

describe("money", () => {
  test("rounds, adds and compares in paise", () => {
    // Binary fractions decide: 1.005 is held as slightly less, so it gives 1, not 1.01.
    expect([toFixed2(-2.675), toFixed2("x"), roundPositiveMoney(1.005), roundPositiveMoney(-4)]).toEqual([
      -2.67, 0, 1, 0,
    ]);
    expect(sumMoney([300.1, "400.20", null])).toBe(700.3);
    expect(paymentStatus(700.3, 300.1 + 400.2)).toBe("Paid");
    expect([paymentStatus(10, 9.99), paymentStatus(10, null)]).toEqual(["Partially Paid", "Unpaid"]);
  });

  test("reads the Indian way", () => {
    expect([1234567.891, "1234.5", 2.675, Infinity, -0.001].map((value) => formatAmount(value))).toEqual([
      "12,34,567.89",
      "1,234.5",
      "2.67",
      "0",
      "0",
    ]);
    // The unit is chosen before rounding, so 999,999 stays in K; below 1000 the number itself
    // comes back.
    expect([999, 1050, 1250, 999_999, 2.5e9].map(formatCompact)).toEqual([999, "1.1K", "1.3K", "1000K", "2.5B"]);
  });
});

describe("dates", () => {
  // 18:40 UTC is 00:10 on the next local day, 18:20 still 23:50. A time without a zone counts as
  // UTC.
  test.each([
    ["2026-03-05", "2026-03-05"],
    ["2026-03-04T18:40:00.000Z", "2026-03-05"],
    ["2026-03-04 18:40:00", "2026-03-05"],
    ["2026-03-05T18:20:00.000Z", "2026-03-05"],
    ["soon", ""],
  ])("%s falls on the local day %s", (stored, day) => expect(localDay(stored)).toBe(day));

  test("days are counted on the calendar, not in spans of 24 hours", () => {
    expect(daysBetween("2026-03-04T18:20:00.000Z", "2026-03-04T18:40:00.000Z")).toBe(1);
  });

  test("periods", () => {
    // In UTC this is still Saturday the 30th, whose Sunday-based week would start on the 24th.
    vi.setSystemTime("2024-03-31T00:10:00+05:30"); // a Sunday
    expect(periodDays("current-week", "monday")).toEqual({ firstDay: "2024-03-25", lastDay: "2024-03-31" });
    expect(periodDays("current-week", "sunday")).toEqual({ firstDay: "2024-03-31", lastDay: "2024-04-06" });
    // Stepping back from the 31st must not overflow February, which has 29 days in 2024.
    expect(boundedDays(reportPeriodRange({ reportPeriod: "previous-month" }))).toEqual({
      firstDay: "2024-02-01",
      lastDay: "2024-02-29",
    });
    expect(reportPeriodRange({ reportPeriod: "all-time" })).toEqual({});
    // Plain objects inherit this key, so a bare lookup would find something.
    expect(() => periodDays("constructor", "monday")).toThrow("Invalid report period");
  });
});

test("CSV cells are quoted and never run as formulas", () => {
  // Negative numbers and a lone dash stay as they are; only `-1+1` gets the apostrophe.
  const row = ['Gold, "Silver"', "=1+1", "-1+1", "@x", "-12.50", -3, "-", null];
  expect(toCsv([row, ["next"]])).toBe(`"Gold, ""Silver""",'=1+1,'-1+1,'@x,-12.50,-3,-,\nnext`);
  expect(toCsv([["=1"]], { guardFormulas: false })).toBe("=1");
});
