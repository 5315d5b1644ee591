import type { Feature, FeatureRoute } from "#ui/core/routing/feature.ts";
import { useKeptFresh } from "#ui/core/store/keptList.ts";
import { attributes } from "./attributes/store.ts";

const pages: FeatureRoute[] = [
  { path: "setting/business", screen: () => import("./business/BusinessSettingsPage.tsx") },
  { path: "setting/bank-account", screen: () => import("./invoice/InvoiceSettingsPage.tsx") },
  { path: "setting/currency", screen: () => import("./general/LanguageCurrencyPage.tsx") },
  { path: "setting/units", screen: () => import("./general/UnitsSettingsPage.tsx") },
  { path: "setting/tax", screen: () => import("./tax/TaxSettingsPage.tsx") },
  { path: "setting/reward-settings", screen: () => import("./rewards/RewardSettingsPage.tsx") },
  { path: "setting/custom-attributes", ownerOnly: true, screen: () => import("./attributes/CustomAttributesPage.tsx") },
];

export const settings: Feature = {
  slices: [attributes],
  routes: pages.map((page) => ({ right: "setting", ...page })),
  menu: [
    { group: "Settings", order: 10, label: "Manage Settings", to: "/setting/business" },
    { group: "Settings", order: 40, label: "Custom Attributes", to: "/setting/custom-attributes" },
  ],
  Resident() {
    useKeptFresh(attributes);
    return null;
  },
};
