/** One visit of a member to the club. Times are local, as "HH:mm:ss". */
export interface MemberAttendance {
  id: number;
  member_id: number;
  subscription_id: number;
  attendance_date: string;
  time_in: string;
  /** Null while the member is checked in. One before `time_in` lies on the next day. */
  time_out: string | null;
  /** The full 24 hours that lie between the two times as well, when a check-out came that late. */
  whole_days?: number;
  /** The length in minutes, despite its name; null while the member is checked in. */
  hours: number | null;
  notes: string;
  member: AttendingMember;
}

export interface AttendingMember {
  id: number;
  /** The member number. */
  member_id: string;
  member_name: string;
  mobile: string;
}

export interface AttendanceDay {
  date: string;
  member_present_count: number;
  attendances: MemberAttendance[];
}

/** Only days with a visit are listed. */
export interface AttendanceDays {
  data: AttendanceDay[];
  active_members: number;
}

/** Hours are decimal, durations "HH:mm:ss". */
export interface AttendanceSummary {
  total_summary: { total_members_present: number; total_hours_logged: number; total_duration_logged: string };
  member_summaries: { member: AttendingMember; total_hours: number; total_duration: string }[];
}
