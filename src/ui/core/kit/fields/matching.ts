import { readText } from "#shared/values/texts.ts";

export interface Searchable {
  /** As `searchKey` gives it, like the keywords. */
  text: string;
  /** The names come first, and a code last. */
  keywords?: readonly string[];
}

/** Like `matchKey`, but with the blanks around a text, which count while it is typed. */
export const searchKey = (text: string | number | null | undefined) => readText(String(text ?? "")).toLowerCase();

/**
 * The first `limit` entries whose text holds every word typed. One whose code or else name was typed in full leads,
 * so that it never picks a longer one; then come those that begin with the typed text.
 */
export function bestMatches<Entry extends Searchable>(
  entries: readonly Entry[],
  typed: string,
  limit: number,
): Entry[] {
  const phrase = searchKey(typed).trim();
  const words = phrase.split(/\s+/);
  const exact = phrase
    ? (entries.find(({ keywords }) => keywords?.at(-1) === phrase) ??
      entries.find(({ keywords }) => keywords?.includes(phrase)))
    : undefined;
  const leading: Entry[] = exact ? [exact] : [];
  const others: Entry[] = [];
  for (const entry of entries) {
    if (entry === exact) continue;
    if (entry.text.startsWith(phrase)) {
      if (leading.push(entry) === limit) break;
    } else if (others.length < limit && words.every((word) => entry.text.includes(word))) {
      others.push(entry);
    }
  }
  return [...leading, ...others].slice(0, limit);
}
