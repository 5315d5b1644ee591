/*
 * Registers the dashboards with the rest of the UI: their query slices, their routes and one menu
 * entry. Screens are given as functions around import(), so a page's code is loaded when its
 * function is called.
 */
import { edition, flavor } from "#ui/core/branding/edition.ts";
import type { Feature } from "#ui/core/routing/feature.ts";
import * as clubQueries from "./club/store.ts";
import * as overviewQueries from "./overviews/store.ts";
import * as salesQueries from "./sales/store.ts";

/**
 * Both dashboard paths share this function, so the flavor alone decides which page they open.
 */
const dashboard = () =>
  flavor === "vestramolin" ? import("./club/ClubDashboardPage.tsx") : import("./DashboardPage.tsx");

/**
 * Object.values takes each runtime export of the three store modules as a slice, so a helper
 * exported from one of them would land in slices too.
 */
export const dashboards: Feature = {
  slices: [salesQueries, clubQueries, overviewQueries].flatMap(Object.values),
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
