/**
 * A list whose items have ids, such as a party's addresses, is edited item by item: two people may each change another.
 * Such a list may be given as JSON text too.
 */
import { parseList, recordsIn, type UnknownRecord } from "../values/json.ts";

const itemsOf = (list: unknown): Map<string, UnknownRecord> =>
  new Map(recordsIn(parseList(list)).map((item) => [String(item.id), item]));

/** The ids of the items that two versions of a list have differently, or that only one of them has. */
export function changedItems(before: unknown, after: unknown): string[] {
  const [earlier, later] = [itemsOf(before), itemsOf(after)];
  const ids = [...new Set([...earlier.keys(), ...later.keys()])];
  return ids.filter((id) => JSON.stringify(earlier.get(id)) !== JSON.stringify(later.get(id)));
}

/** A list with some of its items as an `edited` version has them. The answer has that version's form. */
export function withItems<List>(list: unknown, edited: List, ids: readonly string[]): List {
  const [items, editedItems] = [itemsOf(list), itemsOf(edited)];
  for (const id of ids) {
    const item = editedItems.get(id);
    if (item) items.set(id, item);
    else items.delete(id);
  }
  const joined = [...items.values()];
  return (typeof edited === "string" ? JSON.stringify(joined) : joined) as List;
}

/** Keys for entries without ids: each one's text, numbered among equal ones. */
export function keysOf(texts: readonly unknown[]): string[] {
  return texts.map((text, place) => `${texts.slice(0, place).filter((other) => other === text).length} ${text}`);
}

/** What a form opened with, what its user has made of it, and what is stored by now. */
export type Versions<Value> = Record<"opened" | "edited" | "stored", Value>;

/** The same part of each version. */
export const inEach = <Value, Part>(
  { opened, edited, stored }: Versions<Value>,
  part: (value: Value) => Part,
): Versions<Part> => ({ opened: part(opened), edited: part(edited), stored: part(stored) });

/**
 * A list without ids as it is stored now, with what the user added, changed and removed since the form `opened`. `merge`
 * joins an entry that all three versions have; by default it is the user's if they changed it.
 */
export function mergeEntries<Entry>(
  versions: Versions<Entry[]>,
  keysIn: (entries: Entry[]) => string[],
  merge = (entry: Versions<Entry>): Entry =>
    JSON.stringify(entry.opened) === JSON.stringify(entry.edited) ? entry.stored : entry.edited,
): Entry[] {
  const byKey = (entries: Entry[]) => new Map(keysIn(entries).map((key, place) => [key, entries[place] as Entry]));
  const { opened: before, edited: mine, stored: theirs } = inEach(versions, byKey);
  const kept = [...mine].flatMap(([key, entry]) => {
    const [was, is] = [before.get(key), theirs.get(key)];
    if (is && was) return merge({ opened: was, edited: entry, stored: is });
    const isRemoved = was && JSON.stringify(was) === JSON.stringify(entry);
    return isRemoved ? [] : entry;
  });
  const added = [...theirs].filter(([key]) => !before.has(key) && !mine.has(key));
  return [...kept, ...added.map(([, entry]) => entry)];
}
