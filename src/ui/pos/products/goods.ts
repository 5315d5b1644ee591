import type { ProductGraph } from "#shared/records/index.ts";
import { searchKey } from "#ui/core/kit/fields/matching.ts";

export interface GoodsEntry {
  product: ProductGraph;
  /** Name and code in lower case. */
  text: string;
}

export interface Goods {
  entries: GoodsEntry[];
  /** The product with exactly this code or name. */
  find(codeOrName: string): ProductGraph | undefined;
}

export const lookupKey = (text: string | null | undefined) => searchKey(text).trim();

/** What the counter sells. A code wins over a name that reads the same. */
export function indexGoods(products: readonly ProductGraph[]): Goods {
  const byCode = new Map<string, ProductGraph>();
  const byName = new Map<string, ProductGraph>();
  const entries: GoodsEntry[] = [];
  for (const product of products) {
    if (lookupKey(product.type) !== "goods") continue;
    const name = lookupKey(product.name);
    const code = lookupKey(product.code);
    byName.set(name, product);
    if (code) byCode.set(code, product);
    entries.push({ product, text: `${name} ${code}` });
  }
  return { entries, find: (text) => byCode.get(lookupKey(text)) ?? byName.get(lookupKey(text)) };
}
