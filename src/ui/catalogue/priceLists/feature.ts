/*
 * Ties the price list slices, screens and menu entry into the routing, with each screen's code
 * loaded on demand.
 */
import type { Feature } from "#ui/core/routing/feature.ts";
import { priceListById, priceListItems, priceLists } from "./store.ts";

/**
 * Create and edit share this page; only the edit path carries an `:id`.
 */
const formPage = () => import("./PriceListFormPage.tsx");

export const priceListsFeature: Feature = {
  slices: [priceLists, priceListById, priceListItems],
  routes: [
    { path: "catalog/priceList", right: "catalog", screen: () => import("./PriceListPage.tsx") },
    { path: "catalog/priceList/create", right: "catalog", screen: formPage },
    { path: "catalog/priceList/edit/:id", right: "catalog", screen: formPage },
  ],
  menu: [{ group: "Catalog", order: 20, label: "Price List", to: "/catalog/priceList" }],
};
