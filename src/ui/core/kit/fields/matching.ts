/** The first `limit` entries whose text holds every word typed. Those that begin with the typed text come first. */
export function bestMatches<Entry extends { text: string }>(
  entries: readonly Entry[],
  typed: string,
  limit: number,
): Entry[] {
  const phrase = typed.trim().toLowerCase();
  const words = phrase.split(/\s+/);
  const leading: Entry[] = [];
  const others: Entry[] = [];
  for (const entry of entries) {
    if (entry.text.startsWith(phrase)) {
      if (leading.push(entry) === limit) break;
    } else if (others.length < limit && words.every((word) => entry.text.includes(word))) {
      others.push(entry);
    }
  }
  return [...leading, ...others].slice(0, limit);
}
