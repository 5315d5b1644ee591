import type { EntryType, StaffAttendance, StaffUser } from "#shared/records/staff.ts";
import { formatHoursAndMinutes, parseClockMinutes } from "#shared/time/clockTime.ts";

/** A session's check-in or check-out. Its time is null until it has happened. */
export function checkOf(session: StaffAttendance, type: EntryType) {
  const time = type === "Check In" ? session.time_in : session.time_out;
  const entry = session.entries.find((other) => other.type === type);
  return { time: time && time !== "--" ? time : null, location: entry?.location ?? "", notes: entry?.notes ?? "" };
}

/** The length between two times, if both are there. A check-out before the check-in is after midnight. */
export function sessionDuration(timeIn: string | null, timeOut: string | null): string | null {
  const [start, end] = [parseClockMinutes(timeIn), parseClockMinutes(timeOut)];
  if (start === null || end === null) return null;
  return formatHoursAndMinutes(end < start ? end - start + 24 * 60 : end - start);
}

export function formatElapsedDuration(seconds: number | undefined): string {
  if (!seconds) return "-";
  if (seconds >= 3600) return formatHoursAndMinutes(seconds / 60);
  return seconds >= 60 ? `${Math.floor(seconds / 60)}m ${seconds % 60}s` : `${seconds}s`;
}

export interface StaffDay {
  user: StaffUser;
  sessions: StaffAttendance[];
  isPresent: boolean;
}

/** Each user, once, with their sessions of the day. */
export function staffDays(users: readonly StaffUser[], ofDay: readonly StaffAttendance[]): StaffDay[] {
  return [...new Map(users.map((user) => [user.id, user])).values()].map((user) => {
    const sessions = ofDay.filter((session) => String(session.staff_id) === String(user.zentrova_id));
    return { user, sessions, isPresent: sessions.some((session) => checkOf(session, "Check In").time) };
  });
}
