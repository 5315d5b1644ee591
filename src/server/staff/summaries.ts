/*
 * Computes three summaries per user over a period: leave balances, attendance and leave taken.
 * Each starts from daysAskedFor, reads the users and their leave, and counts in whole days written
 * as text. Working days leave out week-offs and holidays, and daysSoFar keeps an open period from
 * reaching back before the first user or on past today. The attendance and leave reports go
 * through report, which adds totals over the rows.
 */
import { settingList } from "#shared/records/settings.ts";
import type { AttendanceSummaryRow, LeaveBalanceSummary, LeaveSummaryRow } from "#shared/records/staff.ts";
import { formatHoursMinutesSeconds } from "#shared/time/clockTime.ts";
import { formatDate, localDay, today } from "#shared/time/dates.ts";
import { type DayRange, eachDay } from "#shared/time/periods.ts";
import { toFixed2 } from "#shared/values/money.ts";
import type { Database } from "../frame/database.ts";
import { type BusinessCall, businessRoute } from "../frame/route.ts";
import { readSetting } from "../settings/settings.ts";
import { daysAskedFor, type SummaryQuery, summaryQuery } from "./fields.ts";
import { holidayDays } from "./holidays.ts";
import { leaveDaysWithin, leaveOf, partWithin, type StoredLeave, yearlyAllowance, yearOf } from "./leaveDays.ts";
import { overseeing, staffUsers, visibleUser } from "./users.ts";

type SummaryCall = BusinessCall & { query: SummaryQuery };

/**
 * Gives the day itself if it lies in the period, otherwise the nearer end. For the period
 * 2024-01-01 to 2024-12-31, any day in 2026 becomes 2024-12-31.
 */
const clamp = (day: string, { firstDay, lastDay }: DayRange) =>
  day < firstDay ? firstDay : day > lastDay ? lastDay : day;

/** The days of a period that are neither a week-off nor a holiday. */
export function workingDays(db: Database, period: DayRange): string[] {
  // Week-offs are matched by weekday name, so the setting has to spell the names as formatDate
  // writes them for "dddd".
  const weekOff = settingList(String(readSetting(db, "week_off") ?? ""));
  const holidays = holidayDays(db);
  return eachDay(period).filter((day) => !weekOff.includes(formatDate(day, "dddd")) && !holidays.has(day));
}

/** The part of a period from the day on which the first user joined up to today. */
function daysSoFar(call: BusinessCall, { firstDay, lastDay }: DayRange): DayRange {
  // The days sort as text, earliest first, so the first element is the earliest joining day. An
  // empty list falls back on today.
  const [founded = today()] = staffUsers(call)
    .map(({ created_at }) => localDay(created_at))
    .sort();
  // If the first user joined on 2026-02-10 and today is 2026-03-05, the period 2026-01-01 to
  // 2026-12-31 shrinks to 2026-02-10 to 2026-03-05.
  return { firstDay: firstDay > founded ? firstDay : founded, lastDay: lastDay < today() ? lastDay : today() };
}

function leaveWithStatus(db: Database, staffId: number, status: StoredLeave["is_approval"]): StoredLeave[] {
  return leaveOf(db, staffId).filter(({ is_approval }) => is_approval === status);
}

/** The allowance is a year's: balance and loss of pay are those of the period's year, or of its year nearest to today. */
function leaveBalances(call: SummaryCall): LeaveBalanceSummary[] {
  const { db, query } = call;
  const period = daysAskedFor(query);
  // A period that holds today uses the current year. One that ended in 2024 uses 2024, and one
  // that starts in a later year uses that year.
  const year = yearOf(clamp(today(), period));
  const allowance = yearlyAllowance(db);
  // With both bounds given, the whole period counts, days still to come included. With a bound
  // missing, the period reaches to an end of ALL_DAYS and has to be cut to the days so far.
  const working = workingDays(db, query.start_date && query.end_date ? period : daysSoFar(call, period));
  // Null here means that no single user was picked, and the filter below then keeps everybody.
  const only = visibleUser(call, query.zentrova_id);
  return staffUsers(call)
    .filter((user) => only === null || user.zentrova_id === only)
    .map(({ name, zentrova_id }) => {
      const approved = leaveWithStatus(db, zentrova_id, "approve");
      const taken = leaveDaysWithin(approved, period);
      const declined = leaveDaysWithin(leaveWithStatus(db, zentrova_id, "decline"), period);
      const pending = leaveDaysWithin(leaveWithStatus(db, zentrova_id, "pending"), period);
      // Taken, declined and pending days are counted in the period, but the balance uses approved
      // days of the whole year, so it need not equal allowance minus taken. With an allowance of
      // 12 and 14 approved days, left is -2: the balance shows 0 and lop shows 2. Pending days do
      // not lower it here, unlike in checkBalance.
      const left = allowance - leaveDaysWithin(approved, year);
      return {
        name,
        allowed_leave: allowance,
        leave_balance: toFixed2(Math.max(0, left)),
        taken_leave: taken,
        declined_leave: declined,
        pending_leave: pending,
        total_requested: taken + declined + pending,
        lop: toFixed2(Math.max(0, -left)),
        total_working_days: working.length,
      };
    });
}

/** Each working day on which a user was active counts as present, else as leave, else as absent. */
function attendanceSummary(call: SummaryCall): AttendanceSummaryRow[] {
  const period = daysAskedFor(call.query);
  const working = workingDays(call.db, daysSoFar(call, period));
  // One row per user who had sessions in the period: the days joined by commas, which are split
  // again below, and the seconds added up. A session without an out_at adds its day but no
  // seconds, since total skips NULL.
  const worked = call.db.all<{ staff_id: number; days: string; seconds: number }>(
    `SELECT staff_id, group_concat(day) AS days, total((out_at - in_at) / 1000) AS seconds
     FROM staff_sessions WHERE day BETWEEN :firstDay AND :lastDay GROUP BY staff_id`,
    period,
  );
  const inactive = call.accounts.all<{ user_id: number; from_day: string; until_day: string | null }>(
    "SELECT user_id, from_day, until_day FROM inactive_spells WHERE tenant_id = ?",
    call.member.tenantId,
  );
  return staffUsers(call).map(({ zentrova_id: staff_id, name, created_at }) => {
    const joined = localDay(created_at);
    const spells = inactive.filter(({ user_id }) => user_id === staff_id);
    // Both ends are exclusive: a spell from the 10th until the 14th excuses the 11th to the 13th.
    // A spell without an until_day is still running.
    const wasInactive = (day: string) =>
      spells.some(({ from_day, until_day }) => from_day < day && (until_day === null || day < until_day));
    // Days before the user joined or during an inactive spell are not held against them, so
    // total_days can differ between users.
    const due = working.filter((day) => day >= joined && !wasInactive(day));
    const sessions = worked.find((row) => row.staff_id === staff_id);
    // The set drops repeats when a user had several sessions on one day. A user without sessions
    // gets an empty set.
    const came = new Set(sessions?.days.split(","));
    const approved = leaveWithStatus(call.db, staff_id, "approve");
    // Leave is looked for only among the days without a session, so no day counts twice, and
    // present, leave and absent days add up to total_days. A session on a holiday adds to the
    // hours but not to the present days.
    const away = due.filter((day) => !came.has(day));
    const onLeave = away.filter((day) => approved.some((leave) => leave.leave_from <= day && day <= leave.leave_to));
    const present = due.length - away.length;
    // The percentage is 0 when no day was due, which avoids dividing by zero. With 10 days due and
    // 7 present it is 70.
    return {
      staff_id,
      staff_name: name,
      total_days: due.length,
      present_days: present,
      absent_days: away.length - onLeave.length,
      leave_days: onLeave.length,
      attendance_percent: due.length && toFixed2((100 * present) / due.length),
      total_hours: formatHoursMinutesSeconds(sessions?.seconds ?? 0),
    };
  });
}

function leaveSummary(call: SummaryCall): LeaveSummaryRow[] {
  const period = daysAskedFor(call.query);
  return staffUsers(call).map(({ zentrova_id: staff_id, name }) => {
    const approved = leaveWithStatus(call.db, staff_id, "approve");
    // Requests outside the period yield null and drop out through the empty array. The rest are
    // cut to the period and sorted by first day; the set makes a one-day leave show one date
    // instead of "x to x".
    const dates = approved
      .flatMap((request) => partWithin(request, period) ?? [])
      .sort((a, b) => a.firstDay.localeCompare(b.firstDay))
      .map(({ firstDay, lastDay }) => [...new Set([firstDay, lastDay])].map((day) => formatDate(day)).join(" to "));
    return { staff_id, staff_name: name, leave_days: leaveDaysWithin(approved, period), leave_dates: dates.join(", ") };
  });
}

/**
 * Adds up each field named in summed over the rows. Rows with leave_days 2 and 3 give total_staff
 * 2 and leave_days 5; without rows the totals are 0.
 */
function report<Field extends string>(rows: Record<Field, number>[], summed: Field[]) {
  const totals = summed.map((field) => [field, rows.reduce((sum, row) => sum + row[field], 0)]);
  return {
    data: { staff_summaries: rows, total_summary: { total_staff: rows.length, ...Object.fromEntries(totals) } },
  };
}

/**
 * The leave balance route does not use this: it is open to callers without the overseeing right,
 * and visibleUser settles there whose rows they get.
 */
const ofEverybody = { needs: overseeing, query: summaryQuery };

export const summaryRoutes = [
  businessRoute("GET tenant-users/get-leave-balance-summary", { query: summaryQuery }, (call) => ({
    data: leaveBalances(call),
  })),
  businessRoute("GET tenant-users/get-staff-attendance-summary-reports", ofEverybody, (call) =>
    report(attendanceSummary(call), ["present_days", "absent_days", "leave_days"]),
  ),
  businessRoute("GET tenant-users/get-staff-leave-summary-reports", ofEverybody, (call) =>
    report(leaveSummary(call), ["leave_days"]),
  ),
];
