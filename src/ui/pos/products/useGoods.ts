import { useMemo } from "react";
import { useProducts } from "#ui/catalogue/index.ts";
import type { Query } from "#ui/core/store/querySlice.ts";
import { type Goods, indexGoods } from "./goods.ts";

export function useGoods(): Query<Goods> {
  const query = useProducts();
  const data = useMemo(() => query.data && indexGoods(query.data), [query.data]);
  return { ...query, data };
}
