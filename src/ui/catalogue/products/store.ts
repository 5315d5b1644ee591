import { createSelector } from "@reduxjs/toolkit";
import type { ProductGraph, ProductType } from "#shared/records/index.ts";
import { api, dataOf, savedData } from "#ui/core/bridge.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { type ActionTools, asyncAction } from "#ui/core/store/asyncAction.ts";
import { type Query, type QuerySlice, querySlice, useQuery } from "#ui/core/store/querySlice.ts";
import type { AppThunk, RootState } from "#ui/core/store/store.ts";
import { selectActiveTaxList } from "../taxes/store.ts";
import { type ProductFormValues, toProductEdit, toProductRecord } from "./form/productForm.ts";
import { prefetchProductThumbnails } from "./images/thumbnails.ts";
import { changedProducts, type ProductList, withChanges } from "./productList.ts";

async function readProducts(held?: ProductList): Promise<ProductList> {
  const changes = await dataOf(api.getProductChanges(held?.revision ?? null));
  const changed = changedProducts(changes);
  void prefetchProductThumbnails(changed);
  const list = held ? withChanges(held.products, changed, changes.removedIds) : changed;
  return { revision: changes.revision, products: list };
}

/** The catalogue as read behind the dashboard. The first screen that needs it then fetches only the changes since. */
export const productsReadAhead = querySlice("productsReadAhead", "products/readAhead", () => readProducts());

/** A screen that opens meanwhile waits for it, or the catalogue would be read twice. */
let readingAhead: Promise<unknown> | undefined;

/** Goods and services alike. After the first read only what has changed is fetched, so a sale's new stock costs little. */
export const products: QuerySlice<ProductList> = querySlice<ProductList>(
  "products",
  "products/fetchProducts",
  async (_, { getState }) => {
    await readingAhead;
    return readProducts(products.select(getState()).data ?? productsReadAhead.select(getState()).data);
  },
  {
    logAs: "Unable to fetch Product",
    failure: "Error while fetching products. Please try again later.",
    watches: ["catalog_product", "category", "voucher"],
    cached: true,
  },
);

/** The whole catalogue but its combos and memberships, loaded on first use and kept current. */
export function useProducts(): Query<ProductGraph[]> {
  const query = useQuery(products);
  return { ...query, data: query.data?.products };
}

/** Does nothing once the catalogue has been asked for. */
export const readProductsAhead = (): AppThunk => (dispatch, getState) => {
  const isAskedFor = [products, productsReadAhead].some((list) => list.select(getState()).revision !== undefined);
  if (!isAskedFor) readingAhead = dispatch(productsReadAhead.fetch());
};

const noProducts: ProductGraph[] = [];

/** Empty until a screen has called `useProducts`. */
export const selectProducts = (state: RootState) => products.select(state).data?.products ?? noProducts;

export const selectProductsById = createSelector(
  [selectProducts],
  (list): ReadonlyMap<number, ProductGraph> => new Map(list.map((product) => [product.id, product])),
);

export const productMetrics = querySlice(
  "productMetrics",
  "metrics/fetchProduct",
  async (productType: ProductType, { getState }) => {
    const taxes = selectActiveTaxList(getState());
    const metrics = await dataOf(api.getMetrics({ scope: "product", productType, taxes }));
    if (metrics.scope !== "product") throw new Error("Unable to retrieve metrics");
    return metrics;
  },
  { watches: ["catalog_product", "voucher"] },
);

function userOf({ getState }: ActionTools): number {
  const userId = selectUserId(getState());
  if (userId === undefined) throw new Error("The business is no longer open");
  return userId;
}

export const addProduct = asyncAction(
  "productEntity/addProduct",
  async (values: ProductFormValues, tools) =>
    savedData(api.createProduct({ products: toProductRecord(values, userOf(tools)) }), "Sale error"),
  { logAs: "Unable to create product", changes: ["catalog_product"] },
);

export const editProduct = asyncAction(
  "productEntity/edit",
  async ({ id, opened, values }: { id: number; opened: ProductFormValues; values: ProductFormValues }, tools) => {
    const stored = await dataOf(api.getProductById(id));
    const singleProduct = toProductEdit(opened, values, stored, userOf(tools));
    return savedData(api.updateProduct({ id, singleProduct }), "Sale error");
  },
  { logAs: "Unable to update Product", changes: ["catalog_product"] },
);

export const deleteProduct = asyncAction("products/deleteProduct", (id: number) => dataOf(api.deleteProduct(id)), {
  logAs: "Unable to delete Product",
  changes: ["catalog_product"],
});
