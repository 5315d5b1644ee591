import type { MemberAttendance } from "#shared/records/index.ts";
import { type VisitTimes, visitSeconds } from "#shared/visits.ts";

const split = (minutes: number) => [Math.floor(minutes / 60), Math.floor(minutes % 60)] as const;

/** As the calendar writes a visit: "1 hr 5 mins". */
export function formatSessionLength(visit: VisitTimes): string {
  const [hours, minutes] = split((visitSeconds(visit) ?? 0) / 60);
  return hours > 0 ? `${hours} hr ${minutes} mins` : `${minutes} mins`;
}

/** As the reports write a visit: "1 h 5 min", or "45 s". */
export function formatDuration(visit: VisitTimes): string {
  const seconds = visitSeconds(visit);
  if (seconds === null) return "-";
  if (seconds < 60) return `${seconds} s`;
  const [hours, minutes] = split(seconds / 60);
  return hours > 0 ? `${hours} h ${minutes} min` : `${minutes} min`;
}

/** As the histories write a number of minutes: "2 hr 15 min", "2 hr" or "45 min". */
export function formatAttendanceMinutes(total: number | null): string {
  const [hours, minutes] = split(total ?? 0);
  return [hours && `${hours} hr`, minutes && `${minutes} min`].filter(Boolean).join(" ") || "-";
}

export function summariseVisits(visits: readonly Pick<MemberAttendance, "hours">[]) {
  const minutes = visits.reduce((sum, visit) => sum + Number(visit.hours), 0);
  return {
    total: formatAttendanceMinutes(minutes),
    average: formatAttendanceMinutes(visits.length && Math.round(minutes / visits.length)),
  };
}
