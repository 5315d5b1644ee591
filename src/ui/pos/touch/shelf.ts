import type { ProductGraph } from "#shared/records/index.ts";
import { toLocalTime } from "#shared/time/dates.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import type { GoodsEntry } from "../products/goods.ts";

// Every sale renews the list but few of its products, and reading 20,000 dates again would be felt.
const creationTimes = new WeakMap<ProductGraph, number>();

function creationTime(product: ProductGraph): number {
  const time = creationTimes.get(product) ?? toLocalTime(product.created_at)?.valueOf() ?? 0;
  creationTimes.set(product, time);
  return time;
}

export interface ShelfEntry {
  product: ProductGraph;
  text: string;
  category: string;
}

/** The goods as the touch screen lays them out: newest first. */
export function toShelf(entries: readonly GoodsEntry[]): ShelfEntry[] {
  return entries
    .map(({ product, names, code }) => ({
      product,
      text: [...names, code].join(" "),
      category: matchKey(product.category_product?.name),
      time: creationTime(product),
    }))
    .sort((a, b) => b.time - a.time || b.product.id - a.product.id);
}

/** A category of null stands for all of them. */
export function onShelf(shelf: readonly ShelfEntry[], category: string | null, search = ""): ProductGraph[] {
  const wanted = category === null ? null : matchKey(category);
  const words = matchKey(search).split(/\s+/);
  return shelf
    .filter(
      (entry) => (wanted === null || entry.category === wanted) && words.every((word) => entry.text.includes(word)),
    )
    .map(({ product }) => product);
}
