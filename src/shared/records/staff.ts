// Staff, their attendance and leave, and holidays, as the server answers them.

export const staffRoles = { 1: "owner", 2: "admin", 3: "staff" } as const;

export type RoleId = keyof typeof staffRoles;

export interface StaffUser {
  /** The record's number within the business; the owner's is 1. */
  id: number;
  /** The person's user id, which attendance, leave and assignments carry. */
  zentrova_id: number;
  name: string;
  phone: string;
  role_id: RoleId;
  role: { name: string };
  is_active: number;
  reports_to: number | "";
  /** When the user joined the business. */
  created_at: string;
}

export interface Holiday {
  id: number;
  name: string;
  date: string;
}

export interface StaffPresenceSummary {
  total_staff: number;
  present: number;
  absent: number;
}

export const entryTypes = ["Check In", "Check Out"] as const;

export type EntryType = (typeof entryTypes)[number];

export interface AttendanceEntry {
  id: number;
  type: EntryType;
  location: string;
  notes: string;
}

/** One session of one person, from a check-in to its check-out. */
export interface StaffAttendance {
  id: number;
  staff_id: number;
  /** Names a person who is no longer in the user lists. */
  staff_name?: string | null;
  attendance_date: string;
  /** On the twelve-hour clock; null, empty or "--" when there is none. */
  time_in: string | null;
  time_out: string | null;
  total_duration: string;
  total_elapsed_seconds: number;
  entries: AttendanceEntry[];
}

export interface AttendanceDayAnswer {
  success: boolean;
  attendance?: StaffAttendance[];
  total_duration?: string;
  message?: string;
}

export type LeaveDecision = "approve" | "decline";

export interface LeaveRequest {
  id: number;
  staff_id: number;
  staff: { name: string | null; zentrova_id: number };
  leave_from: string;
  leave_to: string;
  leave_days: number | string;
  duration_code: string;
  notes: string;
  is_approval: "pending" | LeaveDecision;
  approved_by: number | null;
  /** Names a decider who is no longer in the user lists. */
  approved_by_name?: string | null;
  approved_at: string | null;
  created_at: string;
}

/** One person's leave in a period, in days. */
export interface LeaveBalanceSummary {
  name: string;
  allowed_leave: number;
  leave_balance: number;
  taken_leave: number;
  declined_leave: number;
  pending_leave: number;
  total_requested: number;
  /** Days of loss of pay. */
  lop: number;
  total_working_days: number;
}

export interface AttendanceSummaryRow {
  staff_id: number;
  staff_name: string;
  total_days: number;
  present_days: number;
  absent_days: number;
  leave_days: number;
  attendance_percent: number;
  /** "HH:mm:ss", with as many hours as there are. */
  total_hours: string;
}

export interface LeaveSummaryRow {
  staff_id: number;
  staff_name: string;
  leave_days: number;
  leave_dates: string;
}

export interface StaffReportItems<Row> {
  staff_summaries?: Row[];
  total_summary: Record<string, number>;
}
