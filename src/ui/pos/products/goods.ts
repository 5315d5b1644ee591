import type { ProductGraph } from "#shared/records/index.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import type { Searchable } from "#ui/core/kit/fields/matching.ts";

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
    const name = matchKey(product.name);
    const code = matchKey(product.code);
    byName.set(name, product);
    if (code) byCode.set(code, product);
    entries.push({ product, names: [name], code });
  }
  return { entries, find: (text) => byCode.get(matchKey(text)) ?? byName.get(matchKey(text)) };
}
