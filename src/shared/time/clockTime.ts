/** A time of day: a text on either clock, or the minutes since midnight. */
type ClockTime = string | number | null | undefined;

export const SECONDS_PER_DAY = 24 * 3600;

const CLOCK_TEXT = /^(\d{1,2}):([0-5]\d)(?::([0-5]\d))?\s*([ap]m)?$/i;

const twoDigits = (value: number) => String(value).padStart(2, "0");

/** The seconds since midnight of "17:05", "17:05:30" or "5:05 PM"; null for what is no time. "24:00" ends the day. */
export function parseClockSeconds(text: string | null | undefined): number | null {
  const [, hours, minutes, seconds = 0, half] = CLOCK_TEXT.exec(text?.trim() ?? "") ?? [];
  if (hours === undefined || (half && Number(hours) > 12)) return null;
  const hour = half ? (Number(hours) % 12) + (half.toLowerCase() === "pm" ? 12 : 0) : Number(hours);
  const total = hour * 3600 + Number(minutes) * 60 + Number(seconds);
  return total <= SECONDS_PER_DAY ? total : null;
}

/** The same in whole minutes. */
export function parseClockMinutes(text: string | null | undefined): number | null {
  const seconds = parseClockSeconds(text);
  return seconds === null ? null : Math.floor(seconds / 60);
}

function written(time: ClockTime, write: (hour: number, minutes: string) => string): string {
  const total = typeof time === "number" ? time : parseClockMinutes(time);
  return total === null ? "" : write(Math.floor(total / 60) % 24, twoDigits(total % 60));
}

/** "09:05 AM", or "9:05 AM" without `padHour`; the empty text for what is no time. */
export function to12HourTime(time: ClockTime, { padHour = true } = {}): string {
  return written(time, (hour, minutes) => {
    const shown = hour % 12 || 12;
    return `${padHour ? twoDigits(shown) : shown}:${minutes} ${hour < 12 ? "AM" : "PM"}`;
  });
}

/** "17:05"; the empty text for what is no time. */
export function to24HourTime(time: ClockTime): string {
  return written(time, (hour, minutes) => `${twoDigits(hour)}:${minutes}`);
}

/** A length of time as "7h 5m". */
export function formatHoursAndMinutes(minutes: number): string {
  return `${Math.floor(minutes / 60)}h ${Math.floor(minutes % 60)}m`;
}

/** A length of time as "07:05:00". */
export function formatHoursMinutesSeconds(seconds: number): string {
  return [seconds / 3600, (seconds / 60) % 60, seconds % 60].map((part) => twoDigits(Math.floor(part))).join(":");
}
