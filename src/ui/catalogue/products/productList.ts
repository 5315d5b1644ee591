import { unpackRows } from "#shared/bridge/packedRows.ts";
import { joinProducts, type ProductChanges } from "#shared/bridge/productTables.ts";
import type { ProductGraph } from "#shared/records/index.ts";

export interface ProductList {
  revision: number;
  products: ProductGraph[];
}

export const changedProducts = (changes: ProductChanges) =>
  joinProducts({ ...changes, products: unpackRows(changes.products), inventories: unpackRows(changes.inventories) });

/** The list with the changes worked in. What has not changed keeps its identity and its place, so little is redrawn. */
export function withChanges(held: ProductGraph[], changed: ProductGraph[], removedIds: number[]): ProductGraph[] {
  if (changed.length === 0 && removedIds.length === 0) return held;
  const byId = new Map([...held, ...changed].map((product) => [product.id, product]));
  for (const id of removedIds) byId.delete(id);
  return [...byId.values()];
}
