export const SECONDS_PER_DAY = 24 * 3600;

/** The seconds since midnight of "HH:mm" or "HH:mm:ss"; null for what is no time. */
export function timeToSeconds(time: string | null | undefined): number | null {
  const [, hours, minutes, seconds = 0] = /^(\d{1,2}):(\d{2})(?::(\d{2}))?$/.exec(time ?? "") ?? [];
  return hours === undefined ? null : Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds);
}

/** How long a visit lasted, or null while it is open. A leaving before the arrival lies on the next day. */
export function visitSeconds({ time_in, time_out }: { time_in: string; time_out: string | null }): number | null {
  const [start, end] = [timeToSeconds(time_in), timeToSeconds(time_out)];
  return start === null || end === null ? null : (end - start + SECONDS_PER_DAY) % SECONDS_PER_DAY;
}
