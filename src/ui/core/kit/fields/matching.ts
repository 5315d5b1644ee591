import { readText } from "#shared/values/texts.ts";

/** What an entry is found by, as `searchKey` gives it. */
export interface Searchable {
  /** Its name comes last, behind others such as a number. */
  names: readonly string[];
  code: string;
}

/** Like `matchKey`, but with the blanks around a text, which count while it is typed. */
export const searchKey = (text: string | number | null | undefined) => readText(String(text ?? "")).toLowerCase();

const LETTER = "[\\p{L}\\p{M}]";
/** The rest of a fraction, as in 1/2 inch. The 90/100 of a tyre are two figures. */
const PART = "/(?:2|4|8|16|32)(?!\\d)";
/** Each size is one figure: neither 12 nor 2.5 nor 1 1/2 holds a 2. */
const SIZE_BEGINS = `(?<!\\d\\.?|\\d(?=${PART})/|(?<!/)\\d[ -](?=\\d+${PART}))`;
const SIZE_ENDS = `(?!\\.\\d|(?:[ -]\\d+)?${PART})`;
const WORDS = /\d+[ .-]\d+\/\S*|\S+/g;

const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");

interface Word {
  text: string;
  isFigure: boolean;
  whole: RegExp;
  /** Also finds what the word is only a part of, such as 500 for a 5. */
  part: RegExp;
}

function readWord(text: string, place: number, words: readonly string[]): Word {
  // 2L is also written 2 L, and 1 1/2 as 1-1/2.
  const source = escaped(text)
    .replace(/(?<=\d)(?=\p{L})/gu, " ?")
    .replace(/^(\d+)\\?[ .-](?=\d+\/)/, "$1[ .-]");
  const begins = /^\d/.test(text) && SIZE_BEGINS;
  // The 8 of 8x25 is a size of its own, and that of M8 is not.
  const wholeBegins = begins ? `${begins}(?<!(?<!\\d)${LETTER})` : `(?<!${LETTER})`;
  const ends = /\d$/.test(text) ? SIZE_ENDS : "";
  // Beside others, a short word begins one: "old" is not in "Gold". It may go on from the last, as in "Venkatrao".
  const isShort = words.length > 1 && /^(?:\p{L}\p{M}*){1,3}$/u.test(text);
  const last = words[place - 1];
  const shortBegins = `(?<!${LETTER}${last ? `(?<!${escaped(last)})` : ""})`;
  return {
    text,
    isFigure: !/\p{L}/u.test(text),
    whole: new RegExp(`${wholeBegins}${source}${ends}(?!${ends ? "\\d" : LETTER})`, "u"),
    part: new RegExp(`${begins || (isShort ? shortBegins : "")}${source}${ends}`, "u"),
  };
}

/** A short figure that is only a part of one in the name, such as the 10 of 100 ml. It may be a quantity. */
const PART_OF_FIGURE = 4;
/** In numbers such as barcodes, any figure is found. */
const ONLY_IN_CODE = 5;

function rankOfWord({ text, isFigure, whole, part }: Word, { names, code }: Searchable): number {
  const isInName = names.some((name) => part.test(name));
  if (isInName && names.some((name) => whole.test(name))) return 1;
  if (!isFigure && whole.test(code)) return 2;
  if (isInName) return isFigure && text.length < 3 ? PART_OF_FIGURE : 3;
  const isInNumber = isFigure ? [code, ...names.slice(0, -1)].some((one) => one.includes(text)) : part.test(code);
  return isInNumber ? ONLY_IN_CODE : -1;
}

/** How well an entry fits what was typed, from 0 on: as well as the word that fits least. -1 is for one that lacks a word. */
function rankBy(phrase: string): (entry: Searchable) => number {
  const words = (phrase.match(WORDS) ?? []).map(readWord);
  return (entry) => {
    if (entry.code === phrase) return 0;
    let worst = 1;
    if (entry.names.includes(phrase)) return worst;
    for (const word of words) {
      const rank = rankOfWord(word, entry);
      if (rank === -1) return rank;
      worst = Math.max(worst, rank);
    }
    return worst;
  };
}

/**
 * The first `limit` entries that hold every word typed. One whose code was typed in full leads. Then come those with each word
 * whole, be it the L of a code "SD-L", those with a part of it, and at last what only a code holds. Of equals, names that begin
 * with the typed text lead, and the shortest of them, which say the least besides.
 */
export function bestMatches<Entry extends Searchable>(
  entries: readonly Entry[],
  typed: string,
  limit: number,
): Entry[] {
  const phrase = searchKey(typed).trim();
  if (!phrase) return entries.slice(0, limit);
  const rankOf = rankBy(phrase);
  const ranks: Entry[][] = Array.from({ length: 2 * ONLY_IN_CODE + 2 }, () => []);
  for (const entry of entries) {
    const isBegun = entry.names.some((name) => name.startsWith(phrase));
    ranks[2 * rankOf(entry) + (isBegun ? 0 : 1)]?.push(entry);
  }
  const lengthOf = ({ names }: Entry) => names.at(-1)?.length ?? 0;
  return ranks.flatMap((rank) => rank.sort((a, b) => lengthOf(a) - lengthOf(b))).slice(0, limit);
}

/**
 * Whether an entry has each word typed in its name, or whole in its code. The 2 in "soap 2" is a quantity if only a code has it,
 * and so is one of those in "5 atta 5 kg".
 */
export function isNamed(entry: Searchable, typed: string): boolean {
  const phrase = searchKey(typed).trim();
  const rank = rankBy(phrase)(entry);
  const timesIn = (text: string, figure: string) => text.split(new RegExp(`(?<![\\d.])${escaped(figure)}`)).length;
  const hasPlace = (figure: string) => timesIn(entry.names.join(" "), figure) >= timesIn(phrase, figure);
  return rank >= 0 && rank < PART_OF_FIGURE && (phrase.match(/(?<!\S)[\d.]+(?!\S)/g) ?? []).every(hasPlace);
}

/** Whether the best match shares its name with another one, and nothing that was typed is its alone, such as its number. */
export function hasNamesake([best, ...others]: readonly Searchable[], typed: string): boolean {
  if (!best) return false;
  const bears = ({ names, code }: Searchable, word: string) => code === word || names.includes(word);
  const own = searchKey(typed)
    .split(" ")
    .filter((word) => bears(best, word));
  return others.some((one) => one.names.at(-1) === best.names.at(-1) && own.every((word) => bears(one, word)));
}
