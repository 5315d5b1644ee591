/*
 * Stores visits and reads them back with their member and length. A visit is one row, and it is
 * open while time_out is null. recordVisit looks at the member's latest row up to the given day to
 * choose between closing it and adding another, and refuses what would collide. selectVisits is
 * the way back out, and works out the fields that the table does not hold.
 */
import type { AttendingMember, MemberAttendance } from "#shared/records/index.ts";
import { parseClockSeconds, SECONDS_PER_DAY } from "#shared/time/clockTime.ts";
import { daysBetween } from "#shared/time/dates.ts";
import { visitSeconds } from "#shared/visits.ts";
import type { Database } from "../frame/database.ts";
import { Refusal } from "../frame/refusal.ts";

type Visit = Omit<MemberAttendance, "member" | "hours">;

/**
 * These go into the SQL as they are. Each is also a column of records_member_names; with a field
 * that the index lacks, SQLite would have to read the whole record.
 */
const MEMBER_FIELDS = ["member_id", "member_name", "mobile"];

/**
 * The column whole_days is not made here: a later migration of the area adds it, with 0 for
 * existing rows.
 */
export const attendanceTables = `
  CREATE TABLE attendance (
    id INTEGER PRIMARY KEY,
    member_id INTEGER NOT NULL,
    subscription_id INTEGER NOT NULL,
    attendance_date TEXT NOT NULL,
    time_in TEXT NOT NULL,
    time_out TEXT,
    notes TEXT NOT NULL
  );
  CREATE INDEX attendance_by_date ON attendance (attendance_date);
  CREATE INDEX attendance_by_member ON attendance (member_id, attendance_date);
  CREATE INDEX attendance_by_membership ON attendance (subscription_id);
  -- Names are read from this index, since a member's record holds the photo too.
  CREATE INDEX records_member_names ON records (id, data ->> 'member_id', data ->> 'member_name', data ->> 'mobile')
    WHERE type = 'member' AND state <> 'purged';`;

/**
 * The ids travel as one JSON parameter, so their number does not run into SQLite's limit on
 * parameters.
 */
function membersById(db: Database, ids: number[]): Map<number, AttendingMember> {
  const members = db.all<AttendingMember>(
    `SELECT id, ${MEMBER_FIELDS.map((field) => `data ->> '${field}' AS ${field}`).join()}
     FROM records INDEXED BY records_member_names
     WHERE type = 'member' AND state <> 'purged' AND id IN (SELECT value FROM json_each(?))`,
    JSON.stringify([...new Set(ids)]),
  );
  return new Map(members.map((member) => [member.id, member]));
}

/** The visits that an SQL condition selects, oldest first. Those of a member who is gone for good are left out. */
export function selectVisits(db: Database, condition: string, ...values: unknown[]): MemberAttendance[] {
  // The condition becomes part of the SQL, so it must be fixed text, with its values passed apart.
  const visits = db.all<Visit>(
    `SELECT * FROM attendance WHERE ${condition} ORDER BY attendance_date, time_in, id`,
    ...values,
  );
  const members = membersById(
    db,
    visits.map((visit) => visit.member_id),
  );
  return visits.flatMap((visit) => {
    const [member, seconds] = [members.get(visit.member_id), visitSeconds(visit)];
    // Despite its name, hours holds whole minutes: 2,730 seconds give 45. It is null while the
    // visit is open.
    return member ? [{ ...visit, hours: seconds === null ? null : Math.floor(seconds / 60), member }] : [];
  });
}

type Action = Omit<Visit, "id" | "time_in" | "whole_days"> & {
  time: string;
  /** What the sender means to do, if it says so. Another desk may have been quicker. */
  direction?: "in" | "out";
};

/** Seconds from a visit's arrival to the action; below 0 when the action is the earlier. */
function sinceArrival(visit: Visit, { attendance_date, time }: Action): number {
  // From 23:30:00 to 00:15:30 on the next day: 86,400 + 930 - 84,600 = 2,730 seconds.
  const days = daysBetween(visit.attendance_date, attendance_date);
  return days * SECONDS_PER_DAY + Number(parseClockSeconds(time)) - Number(parseClockSeconds(visit.time_in));
}

const collision = () =>
  new Refusal(409, "attendance.overlap", "The member already has an attendance record for this time period.");

/**
 * Closes the member's last visit if it is open, or else opens one. Answers its id. A check-in goes by its own day alone: a
 * check-out may have been forgotten, and that visit stays open.
 */
export function recordVisit(db: Database, action: Action): number {
  const { member_id, subscription_id, attendance_date: day, time, time_out, notes } = action;
  const last = db.get<Visit>(
    `SELECT * FROM attendance WHERE member_id = ? AND attendance_date <= ?
     ORDER BY attendance_date DESC, time_in DESC LIMIT 1`,
    member_id,
    day,
  );
  // Only an explicit check-in passes over an open visit of an earlier day. An entry without a
  // direction closes it, however old it is.
  const isForgotten = action.direction === "in" && last && last.attendance_date < day;
  const open = last?.time_out === null && !isForgotten ? last : null;
  // Refuses a check-in while a visit is open and a check-out when none is. Without a direction
  // neither can match.
  if (action.direction === (open ? "in" : "out")) throw collision();
  if (open) {
    const stay = sinceArrival(open, action);
    if (stay < 0) throw collision();
    const allNotes = [open.notes, notes].filter(Boolean).join("\n");
    const close = "UPDATE attendance SET time_out = ?, whole_days = ?, notes = ? WHERE id = ?";
    // The time alone cannot tell how many days have passed, so full days are kept beside it: 1
    // March 18:00 to 4 March 07:00 is 219,600 seconds, hence 2. The visit keeps the membership it
    // was opened on; only the time and notes of the action are used.
    db.run(close, time, Math.floor(stay / SECONDS_PER_DAY), allNotes, open.id);
    return open.id;
  }

  // Looks at arrivals on this day and the day before, since a visit may run past midnight.
  const nearby = `SELECT * FROM attendance
    WHERE member_id = ? AND julianday(?) - julianday(attendance_date) BETWEEN 0 AND 1`;
  for (const visit of db.all<Visit>(nearby, member_id, day)) {
    const since = sinceArrival(visit, action);
    // The end is exclusive: in a visit of 7,200 seconds from 23:00, an arrival at 00:30 (5,400)
    // collides and one at 01:00 (7,200) does not. An open visit has null seconds, which become 0,
    // so it bars only its own second.
    if (since === 0 || (since > 0 && since < Number(visitSeconds(visit)))) throw collision();
  }
  const values = [member_id, subscription_id, day, time, time_out, notes];
  const insert = `INSERT INTO attendance (member_id, subscription_id, attendance_date, time_in, time_out, notes)
    VALUES (?, ?, ?, ?, ?, ?) RETURNING id`;
  return db.one<{ id: number }>(insert, ...values).id;
}
