import dayjs, { type Dayjs } from "dayjs";
import { addDays, localDay, today } from "#shared/time/dates.ts";
import { eachDay } from "#shared/time/periods.ts";
import { accountOf } from "../accounts/accounts.ts";
import { addMember } from "../businesses/businesses.ts";
import type { Database } from "../frame/database.ts";
import type { BusinessCall } from "../frame/route.ts";
import { holidayDays } from "../staff/holidays.ts";
import { workingDays } from "../staff/summaries.ts";
import { removeUser, staffUsers } from "../staff/users.ts";
import type { SampleSet } from "./sampleSet.ts";

/** It stands in place of a mobile number. Only ten digits can sign in, so nobody can as a sample user. */
const PHONE_MARK = "DEMO";

const EMPLOYED_DAYS = 60;

/** A leave's `from` counts the days from today. */
const employees = [
  {
    name: "Divya Menon",
    startHour: 6,
    leave: [
      { from: -20, days: 2, status: "approve", notes: "Sister's wedding" },
      { from: 9, days: 1, status: "pending", notes: "Bank work" },
    ],
  },
  {
    name: "Vikram Singh",
    startHour: 6,
    leave: [
      { from: -6, days: 1, status: "decline", notes: "Cricket match" },
      { from: 14, days: 3, status: "pending", notes: "Trainer's course" },
    ],
  },
  { name: "Salim Khan", startHour: 13, leave: [{ from: -3, days: 1, status: "approve", notes: "Fever" }] },
] as const;

type Employee = (typeof employees)[number];

const nationalHolidays = { "01-26": "Republic Day", "08-15": "Independence Day", "10-02": "Gandhi Jayanti" };

/** Each when it next comes, unless the business keeps that day already. */
function addHolidays(db: Database): void {
  const kept = holidayDays(db);
  const year = Number(today().slice(0, 4));
  for (const [monthAndDay, name] of Object.entries(nationalHolidays)) {
    const date = `${`${year}-${monthAndDay}` > today() ? year : year + 1}-${monthAndDay}`;
    if (!kept.has(date)) db.run("INSERT INTO holidays (name, date, is_sample_data) VALUES (?, ?, 1)", name, date);
  }
}

/** Answers the days that were granted. */
function addLeave({ books, now }: SampleSet, staffId: number, { leave }: Employee): string[] {
  return leave.flatMap(({ from, days, status, notes }) => {
    const span = { firstDay: addDays(today(), from), lastDay: addDays(today(), from + days - 1) };
    const asked = now.add(Math.min(from, 0) - 1, "day");
    const decision = status === "pending" ? [null, null] : [books.user.id, localDay(asked.toDate())];
    books.db.run(
      `INSERT INTO leave_requests
         (staff_id, leave_from, leave_to, leave_days, duration_code, notes, created_at, is_approval, approved_by, approved_at)
       VALUES (?, ?, ?, ?, '1', ?, ?, ?, ?, ?)`,
      staffId,
      span.firstDay,
      span.lastDay,
      days,
      notes,
      asked.toISOString(),
      status,
      ...decision,
    );
    return status === "approve" ? eachDay(span) : [];
  });
}

/** Two sessions with a break between them, as far as the day has come. */
function addShift(set: SampleSet, staffId: number, start: Dayjs): void {
  for (const hoursIn of [0, 4.5]) {
    const arrival = start.add(hoursIn * 60 + set.between(-10, 10), "minute");
    const leaving = arrival.add(set.between(220, 245), "minute");
    if (arrival.isAfter(set.now)) return;
    const out = leaving.isAfter(set.now) ? [null, ""] : [leaving.valueOf(), "Front desk"];
    set.books.db.run(
      `INSERT INTO staff_sessions (staff_id, day, in_at, in_location, out_at, out_location)
       VALUES (?, ?, ?, 'Front desk', ?, ?)`,
      staffId,
      localDay(start.toDate()),
      arrival.valueOf(),
      ...out,
    );
  }
}

/** Holidays, and three employees with their hours and leave. No real user's record is touched. */
export function addStaff(call: BusinessCall, set: SampleSet): void {
  const { accounts, db, member } = call;
  const { tenantId } = member;
  const kept = new Set(staffUsers(call).map(({ phone }) => phone));
  addHolidays(db);
  const joined = set.now.subtract(EMPLOYED_DAYS, "day");
  const working = workingDays(db, { firstDay: localDay(joined.toDate()), lastDay: today() });

  employees.forEach((employee, index) => {
    const { name, startHour } = employee;
    const phone = `${PHONE_MARK}000${index + 1}`;
    if (kept.has(phone)) return;
    const userId = accountOf(accounts, phone, name).id;
    addMember(accounts, { tenantId, userId, name, role: "staff", reportsTo: set.books.user.id });
    const backdate = "UPDATE memberships SET joined_at = ? WHERE tenant_id = ? AND user_id = ?";
    accounts.run(backdate, joined.toISOString(), tenantId, userId);

    const onLeave = addLeave(set, userId, employee);
    for (const day of working) {
      const staysAway = onLeave.includes(day) || (day < today() && set.between(1, 15) === 1);
      if (!staysAway) addShift(set, userId, dayjs(day).hour(startHour));
    }
  });
}

/**
 * The employees go as any deleted user does, so that their names stay on real records that were given to them. One to
 * whom the business has given another name or role stays.
 */
export function removeStaff(call: BusinessCall): void {
  const { accounts, db, member } = call;
  const samples = accounts.all<{ id: number }>(
    `SELECT id FROM users JOIN memberships ON user_id = id
     WHERE tenant_id = ? AND phone GLOB ? AND role = 'staff' AND memberships.name IN (SELECT value FROM json_each(?))`,
    member.tenantId,
    `${PHONE_MARK}*`,
    JSON.stringify(employees.map(({ name }) => name)),
  );
  for (const { id } of samples) {
    db.run("DELETE FROM staff_sessions WHERE staff_id = ?", id);
    db.run("DELETE FROM leave_requests WHERE staff_id = ?", id);
    removeUser(call, id);
  }
  db.run("DELETE FROM holidays WHERE is_sample_data");
}
