/*
 * Checks the pure attendance rules: entry times, presence, the reason for a refusal and the
 * preselected membership. The entry times use a fixed clock, while the presence cases mix fixed
 * past dates with the real current day.
 */
import dayjs from "dayjs";
import { expect, test } from "vitest";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { today } from "#shared/time/dates.ts";
import { autoCheckoutOf, presenceOf, refusalOf, usualMembership, visitTimes } from "./visit.ts";

// From 23:00, one hour and 30 minutes make 90 minutes, so the checkout reads 00:30:00 while the
// attendance date stays 2026-03-10. Blank or null figures count as zero and give the arrival time
// itself; a disabled setting gives null.
test.each<[string, BusinessSettings, string | null]>([
  ["04:45:10", { auto_checkout_enable: 0, auto_checkout_hours: 2 }, null],
  ["23:00:00", { auto_checkout_enable: "1", auto_checkout_hours: "1", auto_checkout_minutes: 30 }, "00:30:00"],
  ["09:00:00", { auto_checkout_enable: 1, auto_checkout_hours: "", auto_checkout_minutes: null }, "09:00:00"],
])("an arrival at %s with %j", (time, settings, time_out) => {
  const times = visitTimes(dayjs(`2026-03-10 ${time}`), autoCheckoutOf(settings));
  expect(times).toEqual({ attendance_date: "2026-03-10", time, time_out });
});

test("a visit that was left open counts until the next one, and bars nobody on a later day", () => {
  const visit = (attendance_date: string, time_out: string | null, member_id = 1) =>
    ({ member_id, attendance_date, time_in: "18:00:00", time_out }) as const;
  // Another member's open visit must not count, an open visit of today outranks this one even when
  // listed first, and a later closed visit ends it.
  const forgotten = visit("2026-01-05", null);
  expect(presenceOf([forgotten, visit(today(), null, 2)], 1)).toBe("forgotten");
  expect(presenceOf([visit(today(), null), forgotten], 1)).toBe("in");
  expect(presenceOf([visit("2026-01-06", "19:00:00"), forgotten], 1)).toBe("out");
});

test("who was suspended for an unpaid renewal is asked to pay, and only one that has ended is renewed", () => {
  // With 0 of 590 paid throughout, the next bill date alone separates "pending" from "inactive",
  // and a cancelled membership stays "cancelled" despite the debt.
  const unpaid = { bill_total: 590, bill_paid: 0, cycle_end_date: "2026-01-10" };
  expect(refusalOf({ ...unpaid, status: "inactive", next_bill_date: "2026-01-05" })).toBe("pending");
  expect(refusalOf({ ...unpaid, status: "inactive", next_bill_date: null })).toBe("inactive");
  expect(refusalOf({ ...unpaid, status: "cancelled", next_bill_date: "2026-01-05" })).toBe("cancelled");
});

test("check-in chooses a member's only membership that admits, and leaves the choice between two", () => {
  // The far date keeps the paid-ahead membership from having started, so it does not compete with
  // the running one.
  const [start_date, next] = ["2026-01-10", "2999-01-10"];
  const ended = { status: "inactive", start_date } as const;
  const running = { status: "active", start_date } as const;
  const paidAhead = { status: "active", start_date: next } as const;
  expect(usualMembership([ended])).toBe(ended);
  expect(usualMembership([paidAhead, running, ended])).toBe(running);
  expect(usualMembership([running, { ...running }, ended])).toBeUndefined();
  expect(usualMembership([ended, { ...ended }])).toBeUndefined();
});
