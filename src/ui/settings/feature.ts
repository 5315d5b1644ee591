/*
 * Declares what the settings add to the app: store slices, pages with their paths, and two menu
 * entries. The page table names no right, and the export fills in the shared one. The recycle
 * bin's store supplies the slices and paths of deleted items, and both the routes and the menu are
 * built from those paths, so they stay in step.
 */
import type { Feature, FeatureRoute } from "#ui/core/routing/feature.ts";
import { sampleDataStatus } from "./data/sampleDataStatus.ts";
import { settingsEntries } from "./frame/settingsEntries.ts";
import { binPaths, bins } from "./recycleBin/store.ts";

/**
 * Each screen is a dynamic import, so the code of a page loads only when it is asked for. Paths
 * start without a slash here, while `refusedTo` and the menu links start with one.
 */
const pages: FeatureRoute[] = [
  { path: "setting/business", screen: () => import("./business/BusinessSettingsPage.tsx") },
  { path: "setting/bank-account", screen: () => import("./invoice/InvoiceSettingsPage.tsx") },
  { path: "setting/invoice", screen: () => import("./invoiceThemes/InvoiceThemesPage.tsx") },
  { path: "setting/currency", screen: () => import("./general/LanguageCurrencyPage.tsx") },
  { path: "setting/units", screen: () => import("./general/UnitsSettingsPage.tsx") },
  { path: "setting/tax", screen: () => import("./tax/TaxSettingsPage.tsx") },
  { path: "setting/reward-settings", screen: () => import("./rewards/RewardSettingsPage.tsx") },
  { path: "setting/enquiry-url", screen: () => import("./leadForm/EnquirySettingsPage.tsx") },
  {
    path: "setting/notification-settings",
    refusedTo: "/setting/business",
    ownerOnly: true,
    screen: () => import("./general/NotificationSettingsPage.tsx"),
  },
  { path: "setting/membership-card", screen: () => import("./membership/MembershipSettingsPage.tsx") },
  { path: "setting/holiday", screen: () => import("./general/HolidayListPage.tsx") },
  { path: "setting/attendance-settings", screen: () => import("./general/AttendanceSettingsPage.tsx") },
  { path: "setting/sample-data", screen: () => import("./data/SampleDataPage.tsx") },
  { path: "setting/advance-settings", screen: () => import("./data/AdvanceSettingsPage.tsx") },
  ...binPaths.map((path) => ({ path, ownerOnly: true, screen: () => import("./recycleBin/DeletedItemsPage.tsx") })),
];

/**
 * `right` stands before the spread, so a page that named a right of its own would keep it.
 */
export const settings: Feature = {
  slices: [sampleDataStatus, ...Object.values(bins).map((bin) => bin.list)],
  routes: pages.map((page) => ({ right: "setting", ...page })),
  menu: [
    {
      group: "Settings",
      order: 10,
      label: "Manage Settings",
      to: "/setting/business",
      covers: settingsEntries.map(({ to }) => to),
    },
    {
      group: "Settings",
      order: 30,
      label: "Deleted Items",
      to: "/setting/deleted_party",
      covers: binPaths.map((path) => `/${path}`),
    },
  ],
};
