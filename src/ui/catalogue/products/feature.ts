import type { Feature } from "#ui/core/routing/feature.ts";
import { products } from "./store.ts";

export const productsFeature: Feature = {
  slices: [products],
  commands: [
    {
      right: "catalog",
      dialog: () => import("./form/ProductDialog.tsx"),
      quickAdd: { section: "General", order: 20, label: "Create Product" },
      shortcut: { keys: "alt+M", legend: { order: 90, label: "Product" } },
    },
  ],
};
