import type { ProductChanges, ProductGraph } from "#shared/records/index.ts";

export interface ProductList {
  revision: number;
  products: ProductGraph[];
}

/** The list with the changes worked in. What has not changed keeps its identity and its place, so little is redrawn. */
export function withChanges(held: ProductGraph[], { products, removedIds }: ProductChanges): ProductGraph[] {
  if (products.length === 0 && removedIds.length === 0) return held;
  const byId = new Map([...held, ...products].map((product) => [product.id, product]));
  for (const id of removedIds) byId.delete(id);
  return [...byId.values()];
}
