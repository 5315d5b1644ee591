import { edition } from "#ui/core/branding/edition.ts";
import type { Feature } from "#ui/core/routing/feature.ts";
import * as overviewQueries from "./overviews/store.ts";
import * as salesQueries from "./sales/store.ts";

const dashboard = () => import("./DashboardPage.tsx");

export const dashboards: Feature = {
  slices: [...Object.values(salesQueries), ...Object.values(overviewQueries)],
  routes: [
    { path: "dashboard/sales", screen: dashboard },
    { path: "dashboard/subscription", screen: dashboard },
    { path: "voucher/sales_overview", right: "voucher", screen: () => import("./overviews/SalesOverviewPage.tsx") },
    {
      path: "voucher/purchase_overview",
      right: "voucher",
      screen: () => import("./overviews/PurchaseOverviewPage.tsx"),
    },
    { path: "catalog/overview", right: "catalog", screen: () => import("./overviews/ProductOverviewPage.tsx") },
    { path: "parties/overView", right: "parties", screen: () => import("./overviews/PartyOverviewPage.tsx") },
  ],
  menu: [{ group: "dashboard", order: 10, label: "Dashboard", to: edition.homePath }],
};
