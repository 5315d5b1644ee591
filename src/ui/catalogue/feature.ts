/*
 * Joins the catalogue's slices, routes, menu entries and product dialog into the one feature
 * object that the application registers. Screens and the dialog are imported through functions, so
 * their code loads when first needed. `Resident` renders nothing and exists for its hooks, which
 * keep the lists that other screens rely on up to date.
 */
import type { Feature, FeatureRoute } from "#ui/core/routing/feature.ts";
import { useKeptFresh } from "#ui/core/store/keptList.ts";
import { categories } from "./categories/store.ts";
import { comboById, comboSales, combos, offeredCombos } from "./combos/store.ts";
import { membershipPackages } from "./membershipPackages.ts";
import { priceListById, priceListItems, priceLists } from "./priceLists/store.ts";
import { partyWiseReport, productEdits, productPrices, productStats, stockReport } from "./products/details/store.ts";
import { productMetrics, products, productsReadAhead } from "./products/store.ts";
import { cachedTaxList } from "./taxes/store.ts";
import { useTaxesOfProducts } from "./taxes/useTaxesOfProducts.ts";

/**
 * Gives several paths the same screen, adding the `catalog/` prefix and the "catalog" right. The
 * category route is written out in full because it has a different prefix and right.
 */
const routesTo = (screen: FeatureRoute["screen"], ...paths: string[]) =>
  paths.map((path): FeatureRoute => ({ path: `catalog/${path}`, right: "catalog", screen }));

export const catalogue: Feature = {
  slices: [
    categories,
    cachedTaxList,
    products,
    productsReadAhead,
    productMetrics,
    productStats,
    stockReport,
    partyWiseReport,
    productEdits,
    productPrices,
    priceLists,
    priceListById,
    priceListItems,
    membershipPackages,
    combos,
    offeredCombos,
    comboById,
    comboSales,
  ],
  routes: [
    ...routesTo(() => import("./products/ProductListPage.tsx"), "products", "goods", "service"),
    ...routesTo(() => import("./products/ProductViewPage.tsx"), "products/view/:productId"),
    ...routesTo(() => import("./labels/BarcodeGeneratorPage.tsx"), "products/barcode-generator"),
    ...routesTo(() => import("./priceLists/PriceListPage.tsx"), "priceList"),
    ...routesTo(() => import("./priceLists/PriceListFormPage.tsx"), "priceList/create", "priceList/edit/:id"),
    ...routesTo(() => import("./combos/ComboListPage.tsx"), "combos"),
    ...routesTo(() => import("./combos/ComboFormPage.tsx"), "combos/create", "combos/edit/:id"),
    { path: "setting/category", right: "setting", screen: () => import("./categories/CategoriesPage.tsx") },
  ],
  menu: [
    { group: "Catalog", order: 10, label: "Products", to: "/catalog/products", covers: ["/catalog/service"] },
    { group: "Catalog", order: 20, label: "Price List", to: "/catalog/priceList" },
    { group: "Catalog", order: 30, label: "Combos", to: "/catalog/combos" },
    { group: "Settings", order: 20, label: "Manage Categories", to: "/setting/category" },
  ],
  commands: [
    {
      right: "catalog",
      // One dialog serves both the quick-add entry and the alt+M shortcut, under the same right as
      // the product screens.
      dialog: () => import("./products/form/ProductDialog.tsx"),
      quickAdd: { section: "General", order: 20, label: "Create Product" },
      shortcut: { keys: "alt+M", legend: { order: 90, label: "Product" } },
    },
  ],
  // This is a component, so its hooks must run in the same order on each render and can't be made
  // conditional.
  Resident() {
    useKeptFresh(cachedTaxList);
    useTaxesOfProducts();
    useKeptFresh(priceListItems);
    // Refreshing the combos here means that they are kept even when no screen that calls
    // `useOfferedCombos` has been opened.
    useKeptFresh(offeredCombos);
    return null;
  },
};
