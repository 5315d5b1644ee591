import { matchKey } from "#shared/values/identifiers.ts";

/** What has been typed in a list, and the place of the entry that was chosen ahead of it. */
export interface TypedEntry {
  text: string;
  before: number;
}

/** "GST @ 18%" is typed as "gst 18". */
const keyOf = (text: string) => matchKey(text).replace(/[\s@%+]/g, "");

/** Whether a text begins an entry's name, or what follows from its first figure on. Of a figure, a part names none: 1 is not 18. */
function names(text: string, entry: string): boolean {
  const name = keyOf(entry);
  const rest = /^\d/.test(text) ? name.slice(Math.max(name.search(/\d/), 0)) : name;
  const isPart = /[\d.]$/.test(text) && /^\.?\d/.test(rest.slice(text.length));
  return text !== "" && rest.startsWith(text) && !isPart;
}

/** One letter, also pressed again, goes on from the entry that is chosen. */
function findNamed(entries: readonly string[], typed: string, chosen: number): number {
  const isOneLetter = /^(\D)\1*$/u.test(typed);
  const text = keyOf(isOneLetter ? typed.slice(0, 1) : typed);
  const next = isOneLetter ? entries.findIndex((entry, place) => place > chosen && names(text, entry)) : -1;
  return next === -1 ? entries.findIndex((entry) => names(text, entry)) : next;
}

/** Adds a key to what was typed, and answers the place of the first entry that this names, or -1. */
export function typeInList(entries: readonly string[], chosen: number, begun: TypedEntry, key: string) {
  const letter = key.toLowerCase();
  const text = key === "Backspace" ? begun.text.slice(0, -1) : begun.text + letter;
  const place = findNamed(entries, text, chosen);
  // Whoever corrects "upi" at once types "card" right behind it.
  const isWhole = entries.some((entry) => keyOf(entry) === keyOf(begun.text));
  const next = place === -1 && isWhole && /^\p{L}$/u.test(letter) ? findNamed(entries, letter, chosen) : -1;
  if (next !== -1) return { text: letter, before: chosen, place: next };
  return { text, before: begun.text ? begun.before : chosen, place };
}
