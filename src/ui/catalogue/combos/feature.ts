/*
 * Registers the combo screens with their store slices and menu entry. Creating and editing share
 * one lazily loaded form page, told apart by the `:id` in the path.
 */
import type { Feature } from "#ui/core/routing/feature.ts";
import { comboById, comboSales, combos } from "./store.ts";

const formPage = () => import("./ComboFormPage.tsx");

export const combosFeature: Feature = {
  slices: [combos, comboById, comboSales],
  routes: [
    { path: "catalog/combos", right: "catalog", screen: () => import("./ComboListPage.tsx") },
    { path: "catalog/combos/create", right: "catalog", screen: formPage },
    { path: "catalog/combos/edit/:id", right: "catalog", screen: formPage },
  ],
  menu: [{ group: "Catalog", order: 30, label: "Combos", to: "/catalog/combos" }],
};
