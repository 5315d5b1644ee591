import { matchKey } from "#shared/values/identifiers.ts";

/** What has been typed in a list, and the place of the entry that was chosen ahead of it. */
export interface TypedEntry {
  text: string;
  before: number;
}

/** Whether a letter was typed, and no other. */
export const isOneLetter = (typed: string) => /^(\D)\1*$/iu.test(typed);

/** "GST @ 18%" is typed as "gst 18". */
const keyOf = (text: string) => matchKey(text).replace(/[\s@%+]/g, "");

/** Whether a text begins an entry's name, or what follows from its first figure on. Of a figure, a part names none: 1 is not 18. */
function names(text: string, entry: string): boolean {
  const name = keyOf(entry);
  const rest = /^\d/.test(text) ? name.slice(Math.max(name.search(/\d/), 0)) : name;
  const isPart = /[\d.]$/.test(text) && /^\.?\d/.test(rest.slice(text.length));
  return text !== "" && rest.startsWith(text) && !isPart;
}

/** One letter keeps the entry that is chosen if it names that. Pressed again, it goes on to the next. */
function findNamed(entries: readonly string[], typed: string, chosen: number): number {
  const text = keyOf(isOneLetter(typed) ? typed.slice(0, 1) : typed);
  const from = typed.length === 1 ? chosen : chosen + 1;
  const next = isOneLetter(typed) ? entries.findIndex((entry, place) => place >= from && names(text, entry)) : -1;
  return next === -1 ? entries.findIndex((entry) => names(text, entry)) : next;
}

/** Adds a key to what was typed, and answers the place of the first entry that this names, or -1. */
export function typeInList(entries: readonly string[], chosen: number, begun: TypedEntry, key: string) {
  const text = key === "Backspace" ? begun.text.slice(0, -1) : begun.text + key;
  const place = findNamed(entries, text, chosen);
  // Whoever corrects "upi" at once types "card" right behind it.
  const isWhole = entries.some((entry) => keyOf(entry) === keyOf(begun.text));
  const next = place === -1 && isWhole && /^\p{L}$/u.test(key) ? findNamed(entries, key, chosen) : -1;
  if (next !== -1) return { text: key, before: chosen, place: next };
  return { text, before: begun.text ? begun.before : chosen, place };
}
