/*
 * Builds, for four places where a name can be typed, a function from the typed text to the name
 * that would be taken. Each entry of `places` receives the records first and prepares them once,
 * then returns a function that can be called with one text after another. The form and the party
 * place run the matching and the choosing step themselves, while the two counter places hand both
 * to a lookup on the goods index.
 */
import type { ProductGraph } from "#shared/records/index.ts";
import { searchedText } from "#shared/values/identifiers.ts";
import { findMatches, takeFirst, toSearchable } from "#ui/core/kit/fields/matching.ts";
import { findNamed, findOnly, type Goods, indexGoods } from "#ui/pos/products/goods.ts";
import { holdsSerial, takeItem } from "#ui/vouchers/entry/cart/typedItem.ts";

type NamedRecord = Pick<ProductGraph, "id" | "name"> & Partial<Record<"code" | "type" | "phone_number", string>>;

/** As many as a picker lists. */
const MOST_LISTED = 40;

const entriesOf = (records: readonly NamedRecord[]) =>
  records.map((record) => ({ record, ...toSearchable(record.name, record.code ?? record.phone_number) }));

const atCounter =
  (take: (goods: Goods, typed: string) => ProductGraph | undefined) => (products: readonly NamedRecord[]) => {
    const goods = indexGoods(products as ProductGraph[]);
    return (typed: string) => take(goods, typed)?.name ?? null;
  };

/** What Enter takes where a name is typed: that of a record, "" for new goods, or null for nothing. */
export const places = {
  form(goods: readonly NamedRecord[]) {
    const entries = entriesOf(goods);
    return (typed: string) => {
      const matches = findMatches(entries, typed, MOST_LISTED, true);
      const taken = takeItem(matches, typed);
      if (taken === "first") return matches[0]?.entry.record.name ?? null;
      // A text for which `holdsSerial` is true gives null here, so it does not count as new goods.
      return taken === "new" && !holdsSerial(typed, goods) ? "" : null;
    };
  },
  keyboard: atCounter(findNamed),
  touch: atCounter(findOnly),
  party(people: readonly NamedRecord[]) {
    const entries = entriesOf(people);
    return (typed: string) => {
      const matches = findMatches(entries, searchedText(typed), MOST_LISTED);
      // The `||` also turns an empty name into null, so a party is never answered with "".
      return (takeFirst(matches, typed, true) === "first" && matches[0]?.entry.record.name) || null;
    };
  },
};
