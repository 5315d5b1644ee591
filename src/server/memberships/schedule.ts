// The days on which each membership needs attention, so that a run with nothing to do reads no membership.
import { addDays, localDay, today } from "#shared/time/dates.ts";
import { toNumber } from "#shared/values/money.ts";
import type { Effect } from "../frame/books/books.ts";
import type { Database } from "../frame/database.ts";
import { readSetting } from "../settings/settings.ts";
import { findMembership, type Membership } from "./membership.ts";

export const later = (one: string, other: string) => (one > other ? one : other);

/** The next bill waits for its date and for the start of the cycle before it, so no more than one is raised ahead. */
export function renewalDay({ status, bill_queue: cycle }: Membership): string | null {
  if (status !== "active" || !cycle?.next_bill_date) return null;
  return later(localDay(cycle.next_bill_date), localDay(cycle.cycle_start_date)) || null;
}

/** For a plan of fixed length that has had all its bills. */
export function endingDay({ status, bill_queue: cycle }: Membership): string | null {
  const isRunning = status === "active" || status === "pending";
  return (isRunning && !cycle?.next_bill_date && localDay(cycle?.cycle_end_date)) || null;
}

/** The due date of the oldest unpaid bill, or the day of a later activation. */
function owesSince(db: Database, { id, status, active_since = "" }: Membership): string | null {
  const sql = "SELECT min(owed_since) AS day FROM membership_bills WHERE membership_id = ?";
  const day = status === "active" && db.one<{ day: string | null }>(sql, id).day;
  return day ? later(day, active_since) : null;
}

function gracePeriod(db: Database): number | null {
  const days = String(readSetting(db, "grace_period") ?? "").trim();
  return days === "" ? null : Math.max(Math.trunc(toNumber(days)), 0);
}

/** The last day on which an unpaid bill is still borne with; null when there is no such limit. */
export function lastDayOfGrace(db: Database, membership: Membership): string | null {
  const [since, grace] = [owesSince(db, membership), gracePeriod(db)];
  return since && grace !== null ? addDays(since, grace) : null;
}

export const reschedule: Effect = ({ db }, { id }) => {
  const membership = findMembership(db, id);
  const actsOn = membership && (renewalDay(membership) ?? endingDay(membership));
  db.run(
    "REPLACE INTO membership_schedule (id, acts_on, owes_since) VALUES (?, ?, ?)",
    id,
    actsOn ?? null,
    membership ? owesSince(db, membership) : null,
  );
};

export function putOffUntilTomorrow(db: Database, id: number): void {
  db.run("UPDATE membership_schedule SET acts_on = ?, owes_since = NULL WHERE id = ?", addDays(today(), 1), id);
}

export function dueMemberships(db: Database): number[] {
  const grace = gracePeriod(db);
  const sql = "SELECT id FROM membership_schedule WHERE acts_on <= ? OR owes_since < ? ORDER BY id";
  return db.all<{ id: number }>(sql, today(), grace === null ? "" : addDays(today(), -grace)).map(({ id }) => id);
}
