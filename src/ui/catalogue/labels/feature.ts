/*
 * Registers the barcode generator's route, whose page is loaded on demand.
 */
import type { Feature } from "#ui/core/routing/feature.ts";

export const labelsFeature: Feature = {
  routes: [
    {
      path: "catalog/products/barcode-generator",
      right: "catalog",
      screen: () => import("./BarcodeGeneratorPage.tsx"),
    },
  ],
};
