import type { ProductGraph } from "#shared/records/index.ts";
import { toLocalTime } from "#shared/time/dates.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { judgeBy } from "#ui/core/kit/fields/matching.ts";
import type { GoodsEntry } from "../products/goods.ts";

// Every sale renews the list but few of its products, and reading 20,000 dates again would be felt.
const creationTimes = new WeakMap<ProductGraph, number>();

function creationTime(product: ProductGraph): number {
  const time = creationTimes.get(product) ?? toLocalTime(product.created_at)?.valueOf() ?? 0;
  creationTimes.set(product, time);
  return time;
}

interface ShelfEntry extends GoodsEntry {
  category: string;
}

/** The goods as the touch screen lays them out: newest first. */
export function toShelf(entries: readonly GoodsEntry[]): ShelfEntry[] {
  return entries
    .map((entry) => ({
      ...entry,
      category: matchKey(entry.product.category_product?.name),
      time: creationTime(entry.product),
    }))
    .sort((a, b) => b.time - a.time || b.product.id - a.product.id);
}

/** A category of null stands for all of them. */
export function onShelf(shelf: readonly ShelfEntry[], category: string | null, search = ""): ProductGraph[] {
  const wanted = category === null ? null : matchKey(category);
  const judge = search.trim() ? judgeBy(search) : () => true;
  return shelf
    .filter((entry) => (wanted === null || entry.category === wanted) && judge(entry))
    .map(({ product }) => product);
}
