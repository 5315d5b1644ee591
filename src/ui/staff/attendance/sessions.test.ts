/*
 * Checks the length of a session across noon and midnight, the short form of elapsed seconds, and
 * the matching of sessions to users.
 */
import { expect, test } from "vitest";
import type { StaffAttendance, StaffUser } from "#shared/records/staff.ts";
import { formatElapsedDuration, sessionDuration, staffDays } from "./sessions.ts";

// The third case crosses midnight: 02:00 PM is minute 840 and 12:15 AM is minute 15, so 15 - 840 +
// 1440 = 615 minutes.
test.each([
  ["11:50 AM", "12:10 PM", "0h 20m"],
  ["12:05 AM", "1:00 AM", "0h 55m"],
  ["02:00 PM", "12:15 AM", "10h 15m"],
  ["09:00 AM", "--", null],
])("from %s to %s is %s", (timeIn, timeOut, length) => {
  expect(sessionDuration(timeIn, timeOut)).toBe(length);
});

test("a closed session reads in its two largest units", () => {
  expect([3725, 125, 59, 0].map(formatElapsedDuration)).toEqual(["1h 2m", "2m 5s", "59s", "-"]);
});

test("a user counts once, and is present only with a check-in under their user id", () => {
  const user = (id: number, zentrova_id: number) => ({ id, zentrova_id }) as StaffUser;
  const session = (staff_id: number, time_in: string) =>
    ({ staff_id, time_in, entries: [] }) as unknown as StaffAttendance;
  // The session with staff_id 2 belongs to the first user, whose zentrova_id is 2, and not to the
  // user whose id is 2.
  const days = staffDays([user(1, 2), user(2, 9), user(1, 2)], [session(2, "09:00 AM"), session(9, "--")]);
  expect(days.map(({ isPresent }) => isPresent)).toEqual([true, false]);
});
