import type { ProductGraph } from "#shared/records/index.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { findMatches, isAlone, type Match, type Searchable, toSearchable } from "#ui/core/kit/fields/matching.ts";
import { WHOLE } from "#ui/core/kit/fields/sizes.ts";

export interface GoodsEntry extends Searchable {
  product: ProductGraph;
}

export interface Goods {
  entries: GoodsEntry[];
  /** The product with exactly this code or name. */
  find(codeOrName: string): ProductGraph | undefined;
}

/** What the counter sells. A code wins over a name that reads the same. */
export function indexGoods(products: readonly ProductGraph[]): Goods {
  const byCode = new Map<string, ProductGraph>();
  const byName = new Map<string, ProductGraph>();
  const entries: GoodsEntry[] = [];
  for (const product of products) {
    if (matchKey(product.type) !== "goods") continue;
    const code = matchKey(product.code);
    byName.set(matchKey(product.name), product);
    if (code) byCode.set(code, product);
    entries.push({ product, ...toSearchable(product.name, product.code) });
  }
  return { entries, find: (text) => byCode.get(matchKey(text)) ?? byName.get(matchKey(text)) };
}

/** What Enter takes at the keyboard counter. A figure beside a name may be a quantity that went to the search. */
export function findNamed(
  { find, entries }: Goods,
  typed: string,
  matches?: Match<GoodsEntry>[],
): ProductGraph | undefined {
  // A scanner waits for nothing, so a whole code is looked up alone.
  const exact = typed.trim() ? find(typed) : undefined;
  if (exact) return exact;
  const [best] = matches ?? findMatches(entries, typed, 1);
  return best?.verdict === "named" ? best.entry.product : undefined;
}

/** What Enter takes at the touch counter, where a finger chooses among several: goods that alone fit, or alone have it all whole. */
export function findOnly({ find, entries }: Goods, typed: string): ProductGraph | undefined {
  if (!typed.trim()) return undefined;
  const matches = findMatches(entries, typed, 2);
  const [best, other] = matches;
  // The A of A4 is no name.
  const isWhole = best?.fit === WHOLE && typed.trim().length > 1;
  const isOnly = other?.verdict !== "named" || (isWhole && isAlone(matches));
  return find(typed) ?? (best?.verdict === "named" && isOnly ? best.entry.product : undefined);
}
