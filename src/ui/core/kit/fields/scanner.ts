import type { KeyboardEvent as FieldKeyEvent } from "react";
import { flushSync } from "react-dom";
import { matchKey } from "#shared/values/identifiers.ts";
import type { TextProps } from "./inputFilters.ts";
import { typedDay } from "./typedDay.ts";

/** A scanner types faster than anyone can; a longer pause starts a new code. */
const LONGEST_PAUSE_MS = 80;

/** So many keys within the pause above are a code even in a figure field, and even if no product has it. */
const SHORTEST_UNKNOWN_CODE = 6;

/** A few keys and Enter can be rolled by hand within the pause above, but not within this one. */
const ROLLED = { keys: 2, pauseMs: 20 };

interface Scan<State> {
  code: string;
  longestPause: number;
  /** The state ahead of the code's first key. */
  before: State;
}

type Burst = Omit<Scan<unknown>, "before">;

type Key = Pick<KeyboardEvent, "key" | "code" | "shiftKey" | "timeStamp">;

/** What the keys of signs and digits write without and with Shift. */
const signs: Record<string, string> = {
  ...Object.fromEntries(Array.from(")!@#$%^&*(", (sign, digit) => [`Digit${digit}`, `${digit}${sign}`])),
  Minus: "-_",
  Period: ".>",
  Slash: "/?",
  Equal: "=+",
  Space: "  ",
};

/** A scanner presses the keys of an English keyboard, and a Hindi or Tamil layout makes other letters of them. */
function scannedKey({ key, code, shiftKey }: Key): string {
  if (/^[ -~]*$/.test(key)) return key;
  const place = /^(?:Key|Numpad)(.)$/.exec(code)?.[1];
  return (shiftKey ? place : place?.toLowerCase()) ?? signs[code]?.[Number(shiftKey)] ?? key;
}

/**
 * Gathers key presses into codes, and answers one when Enter ends it. At each further key of a code, `keep` says what
 * still holds of the state ahead of it, and is told the keys before.
 */
export function createScanReader<State>(keep: (before: State, now: State, begun: string) => State) {
  let scan: Scan<State> | null = null;
  let lastPress = 0;
  return (press: Key, now: State): Scan<State> | null => {
    const key = scannedKey(press);
    const { timeStamp } = press;
    const pause = timeStamp - lastPress;
    scan =
      scan && pause <= LONGEST_PAUSE_MS
        ? { ...scan, longestPause: Math.max(scan.longestPause, pause), before: keep(scan.before, now, scan.code) }
        : null;
    lastPress = timeStamp;
    if (key.length === 1) scan = { before: now, longestPause: 0, ...scan, code: `${scan?.code ?? ""}${key}` };
    if (key.length === 1 || key === "Shift" || key === "CapsLock") return null;
    const ended = key === "Enter" ? scan : null;
    scan = null;
    return ended;
  };
}

const isRolled = ({ code, longestPause }: Burst) => code.length <= ROLLED.keys && longestPause > ROLLED.pauseMs;

/** Whether a burst of keys in a figure field came from a scanner, and is not the field's figure. */
export function isCodeInFigure(burst: Burst, isKnown: boolean): boolean {
  if (isKnown) return !isRolled(burst);
  const { code, longestPause } = burst;
  const isAmount = /^[\d,]*[,.][\d,]*$/.test(code);
  const isScanned = code.length > ROLLED.keys && longestPause <= ROLLED.pauseMs;
  return (code.length >= SHORTEST_UNKNOWN_CODE || isScanned) && !isAmount;
}

/**
 * The same for a search, a picker or a date. Quick typists write words into these, so letters alone are a scan only if a
 * product has them for its code, and not for its name.
 */
export function isCodeInSearch(burst: Burst, product: { code?: string | null } | undefined): boolean {
  const { code, longestPause } = burst;
  if (!/\d/.test(code)) return matchKey(product?.code) === matchKey(code) && !isRolled(burst);
  if (product) return !isRolled(burst);
  // Of digits alone, a code may look like a day.
  const isDay = /\D/.test(code) && typedDay(code) !== null;
  return (code.length >= SHORTEST_UNKNOWN_CODE || longestPause <= ROLLED.pauseMs) && !isDay;
}

const readCode = createScanReader<null>(() => null);

/** Has the code of goods, if it is scanned, stored as it will be scanned again, whichever letters the keyboard writes. */
export const scannedInput = <Props extends TextProps>(props: Props) => ({
  ...props,
  onKeyDown({ nativeEvent, currentTarget }: FieldKeyEvent<HTMLInputElement>) {
    const scan = readCode(nativeEvent, null);
    if (!scan || !isCodeInFigure(scan, false) || currentTarget.value.endsWith(scan.code)) return;
    flushSync(() => props.onChange(scan.code));
  },
});
