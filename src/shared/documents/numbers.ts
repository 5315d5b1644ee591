import { formatDate, type StoredDate } from "../time/dates.ts";

/** What follows the terminal code: the day of issue (or, in older numbers, `0000`), then the sequence. */
const DAY_AND_SEQUENCE = /^(?:\d\d(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])(?=.)|0000)(\d*)/;

/** The law gives the number of a GST invoice this many characters. */
const LONGEST = 16;
/** No terminal issues ten thousand documents of a kind in a day. */
const FEWEST_DIGITS = 4;

const mostDigits = (lengthOfStart: number) => Math.max(FEWEST_DIGITS, LONGEST - lengthOfStart);

/** The printed sequence starts again at 1 when it no longer fits. The counter runs on, and the day tells the two apart. */
export function formatDocNumber(
  prefix: string,
  terminalCode: string,
  sequence: number,
  issued: StoredDate = new Date(),
): string {
  const start = `${prefix}/${terminalCode}${formatDate(issued, "YYMMDD")}`;
  const last = 10 ** mostDigits(start.length) - 1;
  return `${start}${((sequence - 1) % last) + 1}`;
}

/** 0 for a number that this terminal did not issue. One that is too long was made up, and could use up the counter. */
export function extractDocSequenceFromDocNumber(docNumber: string, terminalCode: string): number {
  const afterPrefix = docNumber.slice(docNumber.indexOf("/") + 1);
  if (!afterPrefix.startsWith(terminalCode)) return 0;
  const digits = DAY_AND_SEQUENCE.exec(afterPrefix.slice(terminalCode.length))?.[1] ?? "";
  return digits.length <= mostDigits(docNumber.length - digits.length) ? Number(digits) : 0;
}
