import type { Feature } from "#ui/core/routing/feature.ts";
import { useKeptFresh } from "#ui/core/store/keptList.ts";
import { categories } from "./categories/store.ts";
import { cachedTaxList } from "./taxes/store.ts";

export const catalogue: Feature = {
  slices: [categories, cachedTaxList],
  routes: [{ path: "setting/category", right: "setting", screen: () => import("./categories/CategoriesPage.tsx") }],
  menu: [{ group: "Settings", order: 20, label: "Manage Categories", to: "/setting/category" }],
  Resident() {
    useKeptFresh(cachedTaxList);
    return null;
  },
};
