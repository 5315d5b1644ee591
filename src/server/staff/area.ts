/*
 * Brings together the tables and the routes for holidays, attendance and leave of staff. The
 * migrations build on each other: the second alters a table that the first creates, so their order
 * matters.
 */
import type { Area } from "../frame/area.ts";
import { attendanceRoutes } from "./attendance.ts";
import { holidayRoutes } from "./holidays.ts";
import { leaveRoutes } from "./leaveRequests.ts";
import { summaryRoutes } from "./summaries.ts";
import { userRoutes } from "./userRoutes.ts";

/**
 * An `out_at` of NULL marks a session that is still open, and attendance relies on that to find
 * it. `leave_days` is REAL because half days are kept as 0.5. The default of the added column
 * makes holidays that were there before count as the user's own, not as samples.
 */
export const staffArea: Area = {
  name: "staff",
  migrations: [
    // `staff_id` and `approved_by` are user ids. A session belongs to the day of its check-in; times are milliseconds.
    `CREATE TABLE holidays (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT NOT NULL, date TEXT NOT NULL);
     CREATE TABLE staff_sessions (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       staff_id INTEGER NOT NULL,
       day TEXT NOT NULL,
       in_at INTEGER NOT NULL,
       in_location TEXT NOT NULL DEFAULT '',
       in_notes TEXT NOT NULL DEFAULT '',
       out_at INTEGER,
       out_location TEXT NOT NULL DEFAULT '',
       out_notes TEXT NOT NULL DEFAULT ''
     );
     CREATE INDEX staff_sessions_day ON staff_sessions (day, staff_id);
     CREATE TABLE leave_requests (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       staff_id INTEGER NOT NULL,
       leave_from TEXT NOT NULL,
       leave_to TEXT NOT NULL,
       leave_days REAL NOT NULL,
       duration_code TEXT NOT NULL,
       notes TEXT NOT NULL,
       is_approval TEXT NOT NULL DEFAULT 'pending',
       approved_by INTEGER,
       approved_at TEXT,
       created_at TEXT NOT NULL
     );
     CREATE INDEX leave_requests_staff ON leave_requests (staff_id)`,
    "ALTER TABLE holidays ADD COLUMN is_sample_data INTEGER NOT NULL DEFAULT 0",
  ],
  // The users' routes come last: their `:id` would match any other name.
  routes: [...holidayRoutes, ...attendanceRoutes, ...leaveRoutes, ...summaryRoutes, ...userRoutes],
};
