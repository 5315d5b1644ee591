/*
 * Sorts, searches and groups products for the picker, in that order. Each function returns a new
 * array and leaves its input as it was, so the picker can remember the results of the first two.
 */
import { matchKey } from "#shared/values/identifiers.ts";
import { toNumber } from "#shared/values/money.ts";
import { searchKey } from "#ui/core/kit/fields/matching.ts";
import { holdsFigure } from "#ui/core/kit/table/arrange.ts";
import type { LabelProduct } from "../labelRun.ts";

/**
 * Letters that differ only in case count as equal, but accents tell them apart.
 */
const collator = new Intl.Collator(undefined, { sensitivity: "accent" });

export function sortedByName(products: readonly LabelProduct[], isDescending: boolean): LabelProduct[] {
  // Equal names keep their given order in both directions, as only the comparison is turned round.
  return products.toSorted((a, b) => collator.compare(a.name, b.name) * (isDescending ? -1 : 1));
}

export function matching(products: readonly LabelProduct[], search: string): LabelProduct[] {
  const wanted = matchKey(search);
  return products.filter(
    ({ name, code, sale_price }) =>
      searchKey(`${name} (${code})`).includes(wanted) || holdsFigure(toNumber(sale_price), wanted),
  );
}

interface Arrangement {
  chosen: ReadonlySet<number>;
  /** Empty for all categories. */
  categoryId: string;
  selectedOnTop: boolean;
}

/** A chosen product stays listed whatever its category: first, or else after those of the category. */
export function arranged(products: LabelProduct[], { chosen, categoryId, selectedOnTop }: Arrangement): LabelProduct[] {
  const isChosen = ({ id }: LabelProduct) => chosen.has(id);
  const inCategory = (product: LabelProduct) => !categoryId || String(product.category_id) === categoryId;
  // The first test fills the top of the list and the second adds to it, without those already
  // there, so no product appears twice. With product 3 chosen and 1 and 3 in the category, the
  // list is 3, 1.
  const [leads, follows] = selectedOnTop ? [isChosen, inCategory] : [inCategory, isChosen];
  return [...products.filter(leads), ...products.filter((product) => !leads(product) && follows(product))];
}
