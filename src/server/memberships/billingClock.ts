// A clock that is a year ahead for a minute would raise a year of renewals, which no screen takes back. So after a leap
// billing waits, until the server has run for some time by the new date.
import { addDays, today } from "#shared/time/dates.ts";
import type { Database } from "../frame/database.ts";

const LONGEST_LEAP_DAYS = 31;
const WAIT_MS = 60 * 60_000;
/** The server asks every minute. What lies further apart was a closure, or the clock has been moved. */
const LONGEST_STEP_MS = 60_000;

export const billingClockTable = `
  CREATE TABLE billing_clock (billed_on TEXT NOT NULL, waited INTEGER NOT NULL, seen_at INTEGER NOT NULL);`;

interface Note {
  /** The latest day on which billing ran. */
  billed_on: string;
  /** How long the server has run since a leap, over all its restarts, and when it last counted. */
  waited: number;
  seen_at: number;
}

/** Whether the date can be trusted with bills. While it cannot, the last good day stays noted. */
export function isBillingDay(accounts: Database): boolean {
  const [day, now] = [today(), Date.now()];
  const note = accounts.get<Note>("SELECT billed_on, waited, seen_at FROM billing_clock");
  if (!note) {
    accounts.run("INSERT INTO billing_clock (billed_on, waited, seen_at) VALUES (?, 0, 0)", day);
    return true;
  }
  // A clock that has gone back raises nothing, and says nothing about the next leap.
  if (day < note.billed_on) return true;
  const step = note.seen_at ? Math.min(Math.max(now - note.seen_at, 0), LONGEST_STEP_MS) : 0;
  const waited = note.waited + step;
  const isTrusted = day <= addDays(note.billed_on, LONGEST_LEAP_DAYS) || waited >= WAIT_MS;
  if (!isTrusted) {
    accounts.run("UPDATE billing_clock SET waited = ?, seen_at = ?", waited, now);
    if (!note.seen_at) console.warn("The date is over a month ahead of the last billing. Renewals wait for an hour.");
  } else if (day !== note.billed_on || note.seen_at) {
    accounts.run("UPDATE billing_clock SET billed_on = ?, waited = 0, seen_at = 0", day);
  }
  return isTrusted;
}
