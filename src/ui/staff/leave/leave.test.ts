/*
 * Checks the leave form's date and duration rules, the validation of a filled form, and the order
 * and naming of the list rows. The form samples are built with the same functions that the form
 * rules consist of, each from the one before, so a fault in `withDates` shows in several tests.
 */
import { expect, test } from "vitest";
import { validateLeaveRequest } from "#shared/leave.ts";
import type { LeaveRequest, StaffUser } from "#shared/records/staff.ts";
import { blankLeave, withDates, withDuration } from "./leaveForm.ts";
import { leaveRows } from "./rows.ts";

const oneDay = withDates(blankLeave, { leave_from: "2026-03-05", leave_to: "2026-03-05" });
const halfDay = withDuration(oneDay, "0.5_afternoon");
/**
 * The duration code is still "1", so `withDates` keeps the old `leave_days` of "1". That disagrees
 * with the three dates, which the last case of the table below relies on.
 */
const threeDays = withDates(oneDay, { leave_to: "2026-03-07" });

test("the days follow the dates, and half a day does not outlive its single day", () => {
  expect([oneDay.leave_days, halfDay.leave_days]).toEqual(["1", "0.5"]);
  expect(withDates(halfDay, { leave_to: "2026-03-07" })).toMatchObject({ duration_code: "1", leave_days: "" });
  // The new start lies after the end of 2026-03-07, so the end is emptied rather than moved.
  expect(withDates(threeDays, { leave_from: "2026-03-09" }).leave_to).toBe("");
});

test.each([
  [halfDay, null],
  [{ ...threeDays, leave_days: "3" }, null],
  [blankLeave, "Please select both From and To dates."],
  [{ ...oneDay, leave_to: "2026-02-30" }, "Invalid date range."],
  [{ ...halfDay, leave_days: "1" }, "Please select a valid duration."],
  [{ ...threeDays, leave_days: "2.5" }, "Enter a valid whole number of leave days."],
  [threeDays, "You must enter 3 day(s) based on selected dates"],
])("the check of %j says %s", (values, fault) => {
  expect(validateLeaveRequest(values)).toBe(fault);
});

test("the request of a notice leads, and a decider is found by user id before record id", () => {
  const users = [
    { id: 1, zentrova_id: 2, name: "Meena" },
    { id: 2, zentrova_id: 7, name: "Ravi" },
  ] as StaffUser[];
  // `approved_by` 2 is Meena's user id and also Ravi's record id, and Meena must win. For 58 no
  // user id is 1, so the name sent along wins over record 1; 57 has no such name and falls through
  // to that record. Request 59 belongs to another user and drops out.
  const requests = [
    { id: 60, staff_id: 7, approved_by: 2 },
    { id: 59, staff_id: 2, approved_by: null },
    { id: 58, staff_id: 7, approved_by: 1, approved_by_name: "Deleted Dev" },
    { id: 57, staff_id: 7, approved_by: 1 },
  ] as LeaveRequest[];
  expect(leaveRows(requests, users, { staffId: 7, noticedId: "57" }).map(({ id, approver }) => [id, approver])).toEqual(
    [
      [57, "Meena"],
      [60, "Meena"],
      [58, "Deleted Dev"],
    ],
  );
});
