import { readText } from "#shared/values/texts.ts";

/** What an entry is found by, as `searchKey` gives it. */
export interface Searchable {
  names: readonly string[];
  code: string;
}

/** Like `matchKey`, but with the blanks around a text, which count while it is typed. */
export const searchKey = (text: string | number | null | undefined) => readText(String(text ?? "")).toLowerCase();

/** What may stand around a word: "Sandal (L)" has the word "l", and "Tea 2.5" has no "2". */
export const WORD_BREAKS = /[\s()[\],/-]+/;

/** Finds a word that stands alone. To split each text would take longer. */
function wholeWord(word: string): RegExp {
  const text = word.replace(/[^\p{L}\p{M}\d]/gu, "\\$&");
  return new RegExp(`(?:^|${WORD_BREAKS.source})${text}(?:$|${WORD_BREAKS.source})`);
}

/** Behind or ahead of a name, a letter alone begins a word: "Ravi V" is not Ravi K, though that name holds a V. */
function initialsIn(words: readonly string[]): Map<string, RegExp> {
  const letters = words.length > 1 ? words.filter((word) => /^\p{L}\p{M}*$/u.test(word)) : [];
  return new Map(letters.map((letter) => [letter, new RegExp(`(?:^|[^\\p{L}\\p{M}])${letter}`, "u")]));
}

/** How well an entry fits what was typed, from 0 on. -1 is for one that lacks a word of it. */
function rankBy(phrase: string): (entry: Searchable) => number {
  const words = phrase.split(/\s+/);
  const initials = initialsIn(words);
  const wholeWords = words.length > 1 ? words.map(wholeWord) : [];
  return ({ names, code }) => {
    if (code === phrase) return 0;
    if (names.includes(phrase)) return 1;
    const isInName = (word: string) => names.some((name) => initials.get(word)?.test(name) ?? name.includes(word));
    if (!words.every((word) => isInName(word) || code.includes(word))) return -1;
    const isWhole = (word: RegExp) => names.some((name) => word.test(name)) || word.test(code);
    if (wholeWords.length > 0 && wholeWords.every(isWhole)) return 2;
    if (names.some((name) => name.startsWith(`${phrase} `))) return 3;
    if (names.some((name) => name.startsWith(phrase))) return 4;
    return words.every(isInName) ? 5 : 6;
  };
}

/**
 * The entries that hold every word typed, at most `limit` of each rank. One whose code or else name was typed in full leads,
 * so that it never picks a longer one. Then come those with each of several words whole, be it in the code ("SD-L"), those that
 * begin with the typed text, and the other names. What only a code holds in part comes last, since barcodes hold any figure.
 */
function rankMatches<Entry extends Searchable>(entries: readonly Entry[], typed: string, limit: number): Entry[][] {
  const phrase = searchKey(typed).trim();
  if (!phrase) return [entries.slice(0, limit)];
  const rankOf = rankBy(phrase);
  const ranks: Entry[][] = Array.from({ length: 7 }, () => []);
  for (const entry of entries) {
    const rank = ranks[rankOf(entry)];
    if (rank && rank.length < limit) rank.push(entry);
  }
  return ranks.filter((rank) => rank.length > 0);
}

/** The first `limit` entries that hold every word typed. */
export const bestMatches = <Entry extends Searchable>(entries: readonly Entry[], typed: string, limit: number) =>
  rankMatches(entries, typed, limit).flat().slice(0, limit);

/** Whether the best match shares its name with another one, and nothing that was typed is its alone, such as its number. */
export function hasNamesake([best, ...others]: readonly Searchable[], typed: string): boolean {
  if (!best) return false;
  const bears = ({ names, code }: Searchable, word: string) => code === word || names.includes(word);
  const own = searchKey(typed)
    .split(" ")
    .filter((word) => bears(best, word));
  return others.some((one) => one.names.at(-1) === best.names.at(-1) && own.every((word) => bears(one, word)));
}
