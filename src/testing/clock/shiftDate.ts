/**
 * When every test starts, whatever the machine's calendar says: a Wednesday in the middle of a month, at an hour when
 * India and UTC are on different days, and just after the terminals' five-minute schedule.
 */
export const TEST_START = "2026-12-16T03:00:01+05:30";

/**
 * Makes `Date` run ahead of the machine by so many milliseconds, in place of any earlier shift. Timers and the times of
 * events stay true. Pages get this function as text, so it uses nothing outside itself.
 */
export function shiftDate(shift: () => number): void {
  const isShifted = "dateShift" in globalThis;
  const shared = Object.assign(globalThis, { dateShift: shift });
  if (isShifted) return;
  const trueNow = Date.now;
  const now = () => trueNow() + shared.dateShift();
  Date.now = now;
  globalThis.Date = new Proxy(Date, {
    construct: (target, args, subclass) => Reflect.construct(target, args.length > 0 ? args : [now()], subclass),
  });
}

/** The settings that put a Node process, and those that it starts, on a test's clock: a fixed shift, or one in a file. */
export function clockSettings(source: { TIME_SHIFT: string } | { TIME_SHIFT_FILE: string }): Record<string, string> {
  return { ...source, NODE_OPTIONS: `--import ${new URL("follow.ts", import.meta.url)}` };
}
