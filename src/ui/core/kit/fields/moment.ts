import { formatDate, type StoredDate } from "#shared/time/dates.ts";

/** A day and a time of day on the local clock, as their two fields hold them. */
export interface Moment {
  day: string | null;
  /** "HH:mm", or empty while it is incomplete. */
  time: string;
}

/** Without a date there is no day, and the time is the present one. */
export const momentOf = (date: StoredDate): Moment => ({
  day: formatDate(date, "YYYY-MM-DD") || null,
  time: formatDate(date ?? Date.now(), "HH:mm"),
});
