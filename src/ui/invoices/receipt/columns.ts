import { wrapTextToWidth } from "#shared/labels/text.ts";
import { type Amount, toNumber } from "#shared/values/money.ts";

export type PaperWidth = "58mm" | "80mm";

export const receiptColumns = (paper: PaperWidth) => (paper === "58mm" ? 32 : 48);

export const toMoneyText = (value: Amount) => toNumber(value).toFixed(2);

/** The bundled fonts of the Indian scripts are not fixed in width. A letter or sign of theirs is given this much room. */
const INDIAN_LETTER_COLUMNS = 1.4;

function columnsOf(text: string): number {
  const indian = text.match(/[\u0900-\u0D7F]/g)?.length ?? 0;
  return Math.ceil(text.length + indian * (INDIAN_LETTER_COLUMNS - 1));
}

const blanks = (count: number) => " ".repeat(Math.max(count, 0));

export const centerLine = (text: string, width: number) => blanks(Math.floor((width - columnsOf(text)) / 2)) + text;

/** Breaks at blanks; a word longer than the width is cut into pieces. A blank text is one empty line. */
export function wrapLine(text: string, width: number): string[] {
  const lines = wrapTextToWidth(text, width, columnsOf);
  return lines.length > 0 ? lines : [""];
}

/** Indian letters differ in width: several lines set to the right by counting them would run down like stairs. */
function belowLabel(value: string, width: number): string[] {
  const lines = wrapLine(value, width);
  if (lines.length > 1 && columnsOf(value) > value.length) return lines;
  return lines.map((line) => blanks(width - columnsOf(line)) + line);
}

/** The label at the left and the value at the right: on the label's last line if there is room, else below it. */
export function twoColumnLine(label: string, value: string, width: number): string[] {
  const figure = value.trim();
  const column = width - columnsOf(figure) - 1;
  const lines = wrapLine(label, width);
  const last = lines.at(-1) ?? "";
  const hasRoom = column >= (width === 48 ? 16 : 12) && last.length <= column;
  return hasRoom
    ? [...lines.slice(0, -1), `${last.padEnd(column)} ${figure}`]
    : [...lines, ...belowLabel(figure, width)];
}
