/*
 * Sums up visits by day and by member. The full reports read their visits through selectVisits and
 * group them in memory, while the light one lets SQLite count and loads no visits. Both kinds of
 * day report add the number of active members, which is taken from the memberships as they are now
 * and does not depend on the days asked for.
 */
import type { AttendanceDays, AttendanceSummary, MemberAttendance } from "#shared/records/index.ts";
import { formatHoursMinutesSeconds } from "#shared/time/clockTime.ts";
import { toFixed2 } from "#shared/values/money.ts";
import { visitSeconds } from "#shared/visits.ts";
import type { Database } from "../frame/database.ts";
import { memberIdsOf } from "../members/holders.ts";
import { selectVisits } from "./visits.ts";

/** An empty day sets no limit. */
interface Days {
  start_date: string;
  end_date: string;
}

/**
 * Days compare as text: an empty start sorts before every date, and "9999" stands in for an empty
 * end because it sorts after any date of an earlier year.
 */
const visitsOn = (db: Database, { start_date, end_date }: Days) =>
  selectVisits(db, "attendance_date BETWEEN ? AND ?", start_date, end_date || "9999");

/** Keeps the count of active members from reading every membership with all its lines. */
export const activeHoldersIndex = `
  CREATE INDEX records_active_holders ON records (data ->> 'member_id', data ->> 'membership_member')
    WHERE type = 'subscription' AND state = 'live' AND data ->> 'status' = 'active'`;

/**
 * INDEXED BY makes SQLite refuse the query if the index cannot serve it, so the WHERE here must
 * keep matching that of activeHoldersIndex.
 */
function countActiveMembers(db: Database): number {
  const holders = db.all<{ member_id: number | null; members: string | null }>(
    `SELECT data ->> 'member_id' AS member_id, data ->> 'membership_member' AS members
     FROM records INDEXED BY records_active_holders
     WHERE type = 'subscription' AND state = 'live' AND data ->> 'status' = 'active'`,
  );
  // A person on several memberships is counted once, through the set below. A membership without a
  // list of members counts as having an empty one.
  const ids = holders.flatMap(({ member_id, members }) =>
    memberIdsOf({ member_id, membership_member: JSON.parse(members ?? "[]") }),
  );
  return new Set(ids).size;
}

export function attendanceDays(db: Database, days: Days): AttendanceDays {
  // Groups keep the order in which they first appear, so the days come out oldest first, as
  // selectVisits sorts them.
  const byDay = Map.groupBy(visitsOn(db, days), (visit) => visit.attendance_date);
  return {
    data: [...byDay].map(([date, attendances]) => ({
      date,
      member_present_count: new Set(attendances.map((visit) => visit.member_id)).size,
      attendances,
    })),
    active_members: countActiveMembers(db),
  };
}

/** The days without their visits, of which a large club has tens of thousands in a month. */
export function attendanceCounts(db: Database, { start_date, end_date }: Days): AttendanceDays {
  // Leaves out purged members, as selectVisits does, so that both reports count alike. The days
  // are used as they are: an empty end would match nothing, so both must be filled, as the month
  // route does.
  const days = db.all<{ date: string; member_present_count: number }>(
    `SELECT attendance_date AS date, count(DISTINCT member_id) AS member_present_count FROM attendance
     WHERE attendance_date BETWEEN ? AND ? AND member_id NOT IN (
       SELECT id FROM records INDEXED BY records_gone WHERE state <> 'live' AND state = 'purged' AND type = 'member')
     GROUP BY date`,
    start_date,
    end_date,
  );
  return { data: days.map((day) => ({ ...day, attendances: [] })), active_members: countActiveMembers(db) };
}

function timeSpent(visits: MemberAttendance[]) {
  // A visit that is still open has no length and adds nothing.
  const seconds = visits.reduce((sum, visit) => sum + (visitSeconds(visit) ?? 0), 0);
  return {
    total_hours: toFixed2(seconds / 3600),
    total_duration: formatHoursMinutesSeconds(seconds),
  };
}

export function attendanceSummary(db: Database, days: Days): AttendanceSummary {
  const visits = visitsOn(db, days);
  // Grouping by the member object works because membersById makes one object for each id, which
  // all visits of that member share. A copy for each visit would split the groups.
  const byMember = Map.groupBy(visits, (visit) => visit.member);
  const { total_hours, total_duration } = timeSpent(visits);
  return {
    total_summary: {
      total_members_present: byMember.size,
      total_hours_logged: total_hours,
      total_duration_logged: total_duration,
    },
    member_summaries: [...byMember].map(([member, own]) => ({ member, ...timeSpent(own) })),
  };
}
