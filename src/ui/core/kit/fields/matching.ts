export interface Searchable {
  /** In lower case, as the keywords are. */
  text: string;
  keywords?: readonly string[];
}

/** A letter of Hindi or Tamil may be stored in one piece or in two, which look the same. */
const joined = (text: string) => text.normalize();

/**
 * The first `limit` entries whose text holds every word typed. One whose keyword was typed in full leads, so a scanned
 * code never picks a longer one; then come those that begin with the typed text.
 */
export function bestMatches<Entry extends Searchable>(
  entries: readonly Entry[],
  typed: string,
  limit: number,
): Entry[] {
  const phrase = joined(typed).trim().toLowerCase();
  const words = phrase.split(/\s+/);
  const exact = phrase ? entries.find((entry) => entry.keywords?.map(joined).includes(phrase)) : undefined;
  const leading: Entry[] = exact ? [exact] : [];
  const others: Entry[] = [];
  for (const entry of entries) {
    if (entry === exact) continue;
    const text = joined(entry.text);
    if (text.startsWith(phrase)) {
      if (leading.push(entry) === limit) break;
    } else if (others.length < limit && words.every((word) => text.includes(word))) {
      others.push(entry);
    }
  }
  return [...leading, ...others].slice(0, limit);
}
