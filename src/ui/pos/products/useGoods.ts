/*
 * Turns the product query into one of searchable goods, indexing again only when the product list
 * is replaced and passing the rest through.
 */
import { useMemo } from "react";
import { useProducts } from "#ui/catalogue/index.ts";
import type { Query } from "#ui/core/store/querySlice.ts";
import { type Goods, indexGoods } from "./goods.ts";

export function useGoods(): Query<Goods> {
  const { data: products, loading, error, refresh } = useProducts();
  const data = useMemo(() => products && indexGoods(products), [products]);
  return useMemo(() => ({ data, loading, error, refresh }), [data, loading, error, refresh]);
}
