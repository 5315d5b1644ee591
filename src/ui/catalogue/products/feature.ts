/*
 * Describes the product catalogue to the app: its store slices, routes, menu entry and the command
 * that creates a product. Pages and dialog are given as functions around a dynamic import, so
 * their code is requested only when one is called.
 */
import type { Feature } from "#ui/core/routing/feature.ts";
import { partyWiseReport, productEdits, productPrices, productStats, stockReport } from "./details/store.ts";
import { productMetrics, products } from "./store.ts";

/**
 * Shared by the three list routes, which all open the same page.
 */
const listPage = () => import("./ProductListPage.tsx");

export const productsFeature: Feature = {
  slices: [products, productMetrics, productStats, stockReport, partyWiseReport, productEdits, productPrices],
  routes: [
    { path: "catalog/products", right: "catalog", screen: listPage },
    { path: "catalog/goods", right: "catalog", screen: listPage },
    { path: "catalog/service", right: "catalog", screen: listPage },
    { path: "catalog/products/view/:productId", right: "catalog", screen: () => import("./ProductViewPage.tsx") },
  ],
  menu: [{ group: "Catalog", order: 10, label: "Products", to: "/catalog/products" }],
  commands: [
    {
      right: "catalog",
      // With no product among its props, this dialog creates one instead of editing.
      dialog: () => import("./form/ProductDialog.tsx"),
      quickAdd: { section: "General", order: 20, label: "Create Product" },
      shortcut: { keys: "alt+M", legend: { order: 90, label: "Product" } },
    },
  ],
};
