/*
 * Records when staff come and go, and answers who was there on a day and for how long. A check-in
 * inserts a session and a check-out closes that same row, so one row stands for both entries shown
 * to the client. The day's list and the answer to a check pass through the same presentation,
 * which keeps their times and durations alike.
 */
import { z } from "zod";
import {
  type AttendanceDayAnswer,
  type AttendanceEntry,
  entryTypes,
  type StaffAttendance,
  type StaffPresenceSummary,
} from "#shared/records/staff.ts";
import { formatHoursAndMinutes } from "#shared/time/clockTime.ts";
import { formatDate, localDay } from "#shared/time/dates.ts";
import { dayField, idField } from "../frame/fields.ts";
import { invalid, notFound } from "../frame/refusal.ts";
import { type BusinessCall, businessRoute } from "../frame/route.ts";
import { noteText, optionalId } from "./fields.ts";
import { overseeing, staffName, staffUsers, visibleUser } from "./users.ts";

interface Session {
  id: number;
  staff_id: number;
  day: string;
  in_at: number;
  in_location: string;
  in_notes: string;
  out_at: number | null;
  out_location: string;
  out_notes: string;
}

const dayQuery = z.object({ date: dayField, staff_id: optionalId });
const check = z.object({ type: z.enum(entryTypes), location: noteText, notes: noteText });
const notesUpdate = z.object({ attendance_id: idField, type: z.enum(entryTypes), notes: noteText });

const timeOf = (instant: number | null) => formatDate(instant, "hh:mm A") || null;

/**
 * One session becomes one or two entries, whose ids are derived from its own: session 7 gives 13
 * and 14, so no two sessions share an entry id.
 */
function present(call: BusinessCall, session: Session): StaffAttendance {
  const { id, staff_id, day, in_at, out_at } = session;
  // An open session counts from its check-in to its check-in, which is 0 seconds.
  const seconds = Math.floor(((out_at ?? in_at) - in_at) / 1000);
  const entries: AttendanceEntry[] = [
    { id: 2 * id - 1, type: "Check In", location: session.in_location, notes: session.in_notes },
    { id: 2 * id, type: "Check Out", location: session.out_location, notes: session.out_notes },
  ];
  return {
    id,
    staff_id,
    staff_name: staffName(call, staff_id),
    attendance_date: day,
    time_in: timeOf(in_at),
    time_out: timeOf(out_at),
    total_duration: out_at === null ? "" : formatHoursAndMinutes(seconds / 60),
    total_elapsed_seconds: seconds,
    entries: out_at === null ? entries.slice(0, 1) : entries,
  };
}

/**
 * A `staffId` of null takes in everybody's sessions; the routes pass what `visibleUser` lets the
 * caller see.
 */
function dayAnswer(call: BusinessCall, day: string, staffId: number | null): AttendanceDayAnswer {
  const attendance = call.db
    .all<Session>(
      "SELECT * FROM staff_sessions WHERE day = :day AND (:staffId IS NULL OR staff_id = :staffId) ORDER BY in_at, id",
      { day, staffId },
    )
    .map((session) => present(call, session));
  // Adds whole seconds and formats only the sum, so that the seconds cut off in each line are not
  // lost from the total.
  const seconds = attendance.reduce((sum, session) => sum + session.total_elapsed_seconds, 0);
  return { success: true, attendance, total_duration: formatHoursAndMinutes(seconds / 60) };
}

const LONGEST_SHIFT_MS = 16 * 3_600_000;

/**
 * A shift may end after midnight, but a check-in looks at its own day alone: yesterday's check-out may have been forgotten.
 * Such a session stays open, and so without hours.
 */
function checkInOrOut(call: BusinessCall & { body: z.output<typeof check> }) {
  const { db, user, body } = call;
  const now = Date.now();
  const values = { ...body, now, day: localDay(now), staffId: user.id };
  // A check-out also finds a session of the day before if it began less than 16 hours ago: 17:00
  // to 08:59 works, 09:00 is too late. With several open, the latest check-in wins.
  const open = db.get<Session>(
    `SELECT * FROM staff_sessions WHERE staff_id = :staffId AND out_at IS NULL
       AND (day = :day OR (:type = 'Check Out' AND in_at > :now - ${LONGEST_SHIFT_MS})) ORDER BY in_at DESC`,
    values,
  );
  if (body.type === "Check In" && open) throw invalid("You are already checked in.");
  if (body.type === "Check Out" && !open) throw invalid("You are not checked in.");
  // After the two refusals an open session can only mean a check-out, and none a check-in. Closing
  // leaves `day` untouched, so a night shift stays with the day it began. The `max` keeps a clock
  // that was set back from giving negative hours.
  const session = db.one<Session>(
    open
      ? `UPDATE staff_sessions SET out_at = max(in_at, :now), out_location = :location, out_notes = :notes
         WHERE id = :id RETURNING *`
      : `INSERT INTO staff_sessions (staff_id, day, in_at, in_location, in_notes)
         VALUES (:staffId, :day, :now, :location, :notes) RETURNING *`,
    { ...values, id: open?.id },
  );
  return { success: true, data: present(call, session) };
}

/**
 * Someone with several sessions counts once, and sessions of people outside the staff list do not
 * count. Absent is simply the rest, so it includes those on leave.
 */
function presenceSummary(call: BusinessCall, day: string): StaffPresenceSummary {
  const users = staffUsers(call);
  const sessions = call.db.all<Session>("SELECT staff_id FROM staff_sessions WHERE day = ?", day);
  const came = new Set(sessions.map((session) => session.staff_id));
  const present = users.filter((user) => came.has(user.zentrova_id)).length;
  return { total_staff: users.length, present, absent: users.length - present };
}

export const attendanceRoutes = [
  businessRoute("POST tenant-users/staff-attendance", { body: check }, checkInOrOut),

  businessRoute("GET tenant-users/get-staff-attendance-details", { query: dayQuery }, (call) =>
    dayAnswer(call, call.query.date, visibleUser(call, call.query.staff_id ?? call.user.id)),
  ),

  businessRoute("GET tenant-users/get-all-staff-attendance-details", { query: dayQuery }, (call) =>
    dayAnswer(call, call.query.date, visibleUser(call)),
  ),

  businessRoute("GET tenant-users/staff-attendance-summary", { needs: overseeing, query: dayQuery }, (call) => ({
    data: presenceSummary(call, call.query.date),
  })),

  businessRoute("PUT tenant-users/staff-update-attendance", { needs: "setting", body: notesUpdate }, ({ db, body }) => {
    // `attendance_id` is the session's id, not that of an entry. An open session has no check-out
    // to annotate, so the update changes no row and the answer is "not found".
    const sql =
      body.type === "Check In"
        ? "UPDATE staff_sessions SET in_notes = :notes WHERE id = :attendance_id"
        : "UPDATE staff_sessions SET out_notes = :notes WHERE id = :attendance_id AND out_at IS NOT NULL";
    if (!db.run(sql, body)) throw notFound("Attendance entry");
    return { success: true, message: "Notes updated successfully" };
  }),
];
