/** Leaves room for a terminal that worked offline with a wrong clock. */
const TOLERANCE_MS = 400 * 24 * 60 * 60_000;

/**
 * New ids are made above the largest one known, so a single id from the far future could use up all that are left.
 * The server refuses ids beyond this one, and terminals do not count on from them.
 */
export function largestPlausibleId(now: number): number {
  return 2 ** 52 + (now + TOLERANCE_MS - Date.UTC(2025, 0, 1)) * 8192;
}
