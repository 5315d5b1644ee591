import { formatDate } from "./dates.ts";

/** What follows the terminal code: the day of issue (or, in older numbers, `0000`), then the sequence. */
const DAY_AND_SEQUENCE = /^(?:\d\d(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])(?=.)|0000)(\d*)/;

export function formatDocNumber(prefix: string, terminalCode: string, sequence: number): string {
  return `${prefix}/${terminalCode}${formatDate(new Date(), "YYMMDD")}${sequence}`;
}

/** 0 for a number that this terminal did not issue. */
export function extractDocSequenceFromDocNumber(docNumber: string, terminalCode: string): number {
  const afterPrefix = docNumber.slice(docNumber.indexOf("/") + 1);
  if (!afterPrefix.startsWith(terminalCode)) return 0;
  const sequence = Number(DAY_AND_SEQUENCE.exec(afterPrefix.slice(terminalCode.length))?.[1]);
  return Number.isSafeInteger(sequence) ? sequence : 0;
}
