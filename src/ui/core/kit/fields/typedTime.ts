import { parseClockMinutes } from "#shared/time/clockTime.ts";

const TIME = /^(\d{1,2})(?:[:.]?(\d\d))?\s*(?:([ap])m?)?$/i;

/**
 * The time that a text such as "6:15 pm", "6 pm" or "18:15" names. It is certain unless it may be before or after noon, or
 * goes on, as "20" does to "205".
 */
export function typedTime(text: string): { minutes: number; isCertain: boolean } | null {
  const [, hour, minute, half] = TIME.exec(text.trim()) ?? [];
  const minutes = parseClockMinutes(`${hour}:${minute ?? "00"}${half ? `${half}m` : ""}`);
  const isOn24Hours = minute && (Number(hour) > 12 || /^0[0:.]/.test(text.trim()));
  return minutes === null ? null : { minutes, isCertain: Boolean(half || isOn24Hours) };
}
