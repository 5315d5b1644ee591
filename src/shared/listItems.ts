/**
 * A list whose items have ids, such as a party's addresses, is edited item by item: two people may each change another.
 * Such a list may be given as JSON text too.
 */
import { parseList, recordsIn, type UnknownRecord } from "./json.ts";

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
