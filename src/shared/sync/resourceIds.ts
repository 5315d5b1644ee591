// id = 2^52 + milliseconds since 2025 * 8192 + terminal * 8 + counter. Too wide for bit operators.
export const V2_RESOURCE_ID_MARKER = 2 ** 52;
export const V2_RESOURCE_ID_EPOCH_MS = 1_735_689_600_000;
const V2_RESOURCE_ID_TERMINAL_LIMIT = 1023;
const V2_RESOURCE_ID_COUNTER_LIMIT = 7;
const MAX_SAFE_RESOURCE_ID = Number.MAX_SAFE_INTEGER;
const IDS_PER_TERMINAL = V2_RESOURCE_ID_COUNTER_LIMIT + 1;
const IDS_PER_MILLISECOND = IDS_PER_TERMINAL * (V2_RESOURCE_ID_TERMINAL_LIMIT + 1);

/** A terminal's first id that lies above `lastId`, whoever made that, and is not older than `nowUtcMs`. */
export function resourceIdAfter(lastId: number, terminalId: number | null, nowUtcMs: number): number {
  if (
    terminalId === null ||
    !Number.isInteger(terminalId) ||
    terminalId < 0 ||
    terminalId > V2_RESOURCE_ID_TERMINAL_LIMIT
  ) {
    throw new RangeError("terminalId must be an integer between 0 and 1023");
  }
  const elapsed = nowUtcMs - V2_RESOURCE_ID_EPOCH_MS;
  if (!Number.isInteger(elapsed) || elapsed < 0) throw new Error("System clock is before the v2 resource-ID epoch");

  const lastTimestamp = Math.floor((lastId - V2_RESOURCE_ID_MARKER) / IDS_PER_MILLISECOND);
  const timestamp = Math.max(elapsed, lastTimestamp);
  const counter = timestamp === lastTimestamp ? (lastId % IDS_PER_TERMINAL) + 1 : 0;
  const first = V2_RESOURCE_ID_MARKER + timestamp * IDS_PER_MILLISECOND + terminalId * IDS_PER_TERMINAL;
  // The last id may be a higher terminal's, seen in a pull: only a later millisecond lies above it.
  const isFull = counter > V2_RESOURCE_ID_COUNTER_LIMIT || first + counter <= lastId;
  const id = first + (isFull ? IDS_PER_MILLISECOND : counter);
  if (id > MAX_SAFE_RESOURCE_ID) throw new RangeError("v2 resource-ID range is exhausted");
  return id;
}

/** Whether an id was made here for a record, rather than by another catalogue. */
export const isResourceId = (id: number): boolean => Number.isSafeInteger(id) && id >= V2_RESOURCE_ID_MARKER;

/** Which terminal made an id; null for an id of another form. */
export function terminalOfResourceId(id: number): number | null {
  return id < V2_RESOURCE_ID_MARKER ? null : Math.floor((id % IDS_PER_MILLISECOND) / IDS_PER_TERMINAL);
}

/** When an id of this form was made. One that had to lie above another's may be ahead of the clock. */
export const timeOfResourceId = (id: number): number =>
  V2_RESOURCE_ID_EPOCH_MS + Math.floor((id - V2_RESOURCE_ID_MARKER) / IDS_PER_MILLISECOND);

const LONGEST_LEAP_MS = 10 * 60_000;
/** The ids of one large save run a little ahead of the clock by themselves. */
const USUAL_LEAD_MS = 1000;

/**
 * Counting on from an id that lies ahead of the clock, two databases of one terminal, or one that was put back from a
 * copy, would give the same ids to different records. So each run that starts from such an id first leaps on from it.
 */
export function leapFromFuture(lastId: number, now: number): number {
  if (timeOfResourceId(lastId) <= now + USUAL_LEAD_MS) return lastId;
  return lastId + Math.ceil(Math.random() * LONGEST_LEAP_MS) * IDS_PER_MILLISECOND;
}

const DAY_MS = 24 * 60 * 60_000;

const firstIdAt = (time: number) => V2_RESOURCE_ID_MARKER + (time - V2_RESOURCE_ID_EPOCH_MS) * IDS_PER_MILLISECOND;

/**
 * New ids are made above the largest one known, so a single id from the far future could use up all that are left.
 * Terminals do not count on from ids beyond this one. It leaves room for one that worked offline with a wrong clock.
 */
export const largestPlausibleId = (now: number): number => firstIdAt(now + 400 * DAY_MS);

/** The server takes ids from further ahead, so that what was sold with a clock that is years ahead still arrives. */
export const largestAcceptedId = (now: number): number => firstIdAt(now + 3653 * DAY_MS);
