import { type Amount, toNumber } from "#shared/money.ts";

export type PaperWidth = "58mm" | "80mm";

export const receiptColumns = (paper: PaperWidth) => (paper === "58mm" ? 32 : 48);

export const toMoneyText = (value: Amount) => toNumber(value).toFixed(2);

export function centerLine(text: string, width: number): string {
  const cut = text.slice(0, width);
  return " ".repeat(Math.floor((width - cut.length) / 2)) + cut;
}

/** Breaks at blanks; a word longer than the width is cut into pieces. A blank text is one empty line. */
export function wrapLine(text: string, width: number): string[] {
  const lines: string[] = [];
  let current = "";
  for (let word of text.trim().split(/\s+/)) {
    if (current && current.length + 1 + word.length <= width) {
      current += ` ${word}`;
      continue;
    }
    if (current) lines.push(current);
    for (; word.length > width; word = word.slice(width)) lines.push(word.slice(0, width));
    current = word;
  }
  return [...lines, current];
}

/** The label at the left and the value at the right: on the label's last line if there is room, else below it. */
export function twoColumnLine(label: string, value: string, width: number): string[] {
  const figure = value.trim();
  const column = width - figure.length - 1;
  const lines = wrapLine(label, width);
  const last = lines.at(-1) ?? "";
  const hasRoom = column >= (width === 48 ? 16 : 12) && last.length <= column;
  return hasRoom
    ? [...lines.slice(0, -1), `${last.padEnd(column)} ${figure}`]
    : [...lines, figure.slice(0, width).padStart(width)];
}
