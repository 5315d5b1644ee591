import type { Feature } from "#ui/core/routing/feature.ts";

export const invoices: Feature = {
  routes: [{ path: "setting/invoice", right: "setting", screen: () => import("./gallery/InvoiceThemesPage.tsx") }],
};
