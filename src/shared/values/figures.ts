import { readText } from "./texts.ts";

export interface FigureKind {
  isPercentage?: boolean;
  allowsMinus?: boolean;
}

/** Words, colons and signs of money. A point right after a word belongs to the word, as in "Rs.500". */
const BEFORE = String.raw`(?:[\p{L}\p{M}\p{Sc}:\s]|(?<=[\p{L}\p{M}])\.)*`;
/** Commas count only where they group digits, as in 1,50,000 or 1,234,567: elsewhere one may stand for a decimal point. */
const WHOLE = String.raw`(?:\d+|[1-9]\d{0,2}(?:,\d{3})+|[1-9]\d?(?:,\d{2})+,\d{3})`;
const AFTER = String.raw`(?:\s*(?:/-|only|each|pcs|%))*`;
const FIGURE = new RegExp(`^([+-]?)${BEFORE}(${WHOLE}(?:\\.\\d*)?|\\.\\d+)${AFTER}$`, "iu");

/** It may have been meant for a digit: O and P lie below 9 and 0. */
const LONE_LETTER = /(?<![\p{L}\p{M}])\p{L}(?![\p{L}\p{M}])/u;

/** The start of a figure right after a name, as in "Tea12": only the word for rupees is written so. */
const GLUED = /(?<=[\p{L}\p{M}]\.?)(?<!(?<![\p{L}\p{M}])(?:Rs|INR|रु|ரூ)\.?)\d/iu;

/**
 * The one figure that a text names, as it is typed or copied: null for an empty text, and NaN for one that might mean
 * another figure or none, such as a blank. Its time grows no faster than the text.
 */
export function readFigure(typed: string, { isPercentage, allowsMinus }: FigureKind = {}): number | null {
  if (!typed) return null;
  const text = readText(typed);
  const [, sign, digits = ""] = text.trim().match(FIGURE) ?? [];
  if (!digits || LONE_LETTER.test(text) || GLUED.test(text)) return Number.NaN;
  if ((sign === "-" && !allowsMinus) || (text.includes("%") && !isPercentage)) return Number.NaN;
  const figure = Number(`${sign}${digits.replaceAll(",", "")}`);
  return Math.abs(figure) <= Number.MAX_SAFE_INTEGER ? figure : Number.NaN;
}
