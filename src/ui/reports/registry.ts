/*
 * Holds the catalogue of report screens, arranged in groups, from which the navigation is built. A
 * report's key gives its path, and its loader brings in the screen when the route needs it. The
 * two helpers at the end derive paths and the full list of a group's screens, so that callers need
 * not assemble either by hand.
 */
import type { FeatureRoute } from "#ui/core/routing/feature.ts";

export interface ReportEntry {
  /**
   * The last part of the report's path, so changing it changes the address and breaks links
   * written out by hand. Two reports with the same key would claim the same path.
   */
  key: string;
  /** Its tab. */
  title: string;
  /** Its line on the menu page, where that differs. */
  label?: string;
  /** The menu page lists it among the favourites instead of with its group. */
  isFavourite?: boolean;
  /**
   * A function, not a promise: the import runs when the function is called, so listing a report
   * here does not load its module.
   */
  screen: FeatureRoute["screen"];
}

/**
 * The title is a closed union, so a new group must first be added there. Title and label may
 * differ: "Membership" on the menu page is "Subscription" in the sidebar.
 */
export interface ReportGroup {
  /** Heads its card on the menu page. */
  title: "GST" | "Transactions" | "Item" | "Party" | "Membership" | "Staff" | "Slot" | "Job Order";
  /** Its sidebar entry, which opens the first report. */
  label: string;
  /**
   * The type demands at least one report, which guarantees that the sidebar entry has somewhere to
   * lead. Reordering the list can change which report that is.
   */
  reports: [ReportEntry, ...ReportEntry[]];
  /** Screens under the same tabs, to which no link leads. */
  unlisted?: ReportEntry[];
  /** Further tabs, which lead to reports of other groups. */
  moreTabs?: { title: string; to: string }[];
}

/** Every report. The routes, the sidebar entries, the tab strips and the menu page are all drawn from this. */
export const reportGroups: ReportGroup[] = [
  {
    title: "GST",
    label: "GST",
    reports: [
      { key: "gstr1Sales", title: "GSTR-1 (Sales)", screen: () => import("./gst/gstr1/Gstr1SalesReportPage.tsx") },
      { key: "gstr2Purchase", title: "GSTR-2 (Purchase)", screen: () => import("./gst/gstr2Purchase.ts") },
      { key: "gstPurchase", title: "GST Purchase (With HSN)", screen: () => import("./gst/gstPurchase.ts") },
      { key: "gstSales", title: "GST Sales (With HSN)", screen: () => import("./gst/gstSales.ts") },
      { key: "hsnWiseSale", title: "HSN wise sales summary", screen: () => import("./gst/hsnWiseSale.ts") },
    ],
  },
  {
    title: "Transactions",
    label: "Transaction",
    reports: [
      { key: "billWise", title: "Bill Wise Profit", screen: () => import("./transactions/billWise.tsx") },
      { key: "dayBook", title: "Daybook Report", label: "Daybook", screen: () => import("./transactions/dayBook.tsx") },
      {
        key: "profitAndLoss",
        title: "Profit And Loss Report",
        screen: () => import("./transactions/profitAndLoss.tsx"),
      },
      {
        key: "salesSummary",
        title: "Sales Summary",
        isFavourite: true,
        // Being a favourite changes its place on the menu page; it still belongs to this group's
        // reports.
        screen: () => import("./transactions/salesSummary.ts"),
      },
      { key: "purchaseSummary", title: "Purchase Summary", screen: () => import("./transactions/purchaseSummary.ts") },
    ],
  },
  {
    title: "Item",
    label: "Item",
    reports: [
      { key: "itemReportByParty", title: "Item Report By Party", screen: () => import("./items/itemReportByParty.ts") },
      {
        key: "itemSaleAndPurchase",
        title: "Item Sales and Purchase Summary",
        screen: () => import("./items/itemSaleAndPurchase.ts"),
      },
      { key: "rateList", title: "Rate List", screen: () => import("./items/rateList.ts") },
      { key: "stockDetail", title: "Stock Detail Report", screen: () => import("./items/stockDetail.ts") },
      { key: "stockSummary", title: "Stock Summary", screen: () => import("./items/stockSummary.ts") },
    ],
  },
  {
    title: "Party",
    label: "Party",
    reports: [
      {
        key: "receivableAgeing",
        title: "Receivable Ageing Report",
        screen: () => import("./parties/receivableAgeing.ts"),
      },
      {
        key: "partyReportByItem",
        title: "Party Report By Item",
        screen: () => import("./parties/partyReportByItem.ts"),
      },
      { key: "partyLedger", title: "Party Statement (Ledger)", screen: () => import("./parties/partyLedger.tsx") },
      { key: "partyWise", title: "Party Wise Outstanding", screen: () => import("./parties/partyWise.ts") },
      {
        key: "saleSummaryCategoryWise",
        title: "Sales Summary - Category Wise",
        // Key and module name differ here. The path is /reports/saleSummaryCategoryWise, so the
        // module can be moved or renamed without changing the address.
        screen: () => import("./parties/categoryWise.tsx"),
      },
    ],
  },
  {
    title: "Membership",
    label: "Subscription",
    reports: [
      { key: "packageSummary", title: "Package Summary", screen: () => import("./club/packageSummary.ts") },
      { key: "planSummary", title: "Plan Summary", screen: () => import("./club/planSummary.ts") },
      { key: "attendanceSummary", title: "Attendance Summary", screen: () => import("./club/attendanceSummary.ts") },
      {
        key: "daywiseAttendance",
        title: "Day Wise Attendance Summary",
        screen: () => import("./club/daywiseAttendance.tsx"),
      },
      {
        key: "activeMembersSummary",
        title: "Active Members Summary",
        screen: () => import("./club/activeMembers.tsx"),
      },
      { key: "billsReport", title: "Bills Report", screen: () => import("./club/upcomingBills.tsx") },
    ],
    moreTabs: [{ title: "Job Order Report", to: "/reports/jobOrderReport" }],
  },
  {
    title: "Staff",
    label: "Staff",
    reports: [
      {
        key: "staffAttendanceSummary",
        title: "Staff Attendance Summary",
        screen: () => import("./staff/attendanceSummary.ts"),
      },
      { key: "staffLeaveSummary", title: "Staff Leave Summary", screen: () => import("./staff/leaveSummary.ts") },
    ],
  },
  {
    title: "Slot",
    label: "Slot",
    reports: [
      {
        key: "slotReservationSummary",
        title: "Slot Reservation Summary",
        screen: () => import("./slots/reservationSummary.ts"),
      },
      {
        key: "slotReservationRevenue",
        title: "Slot Reservation Revenue",
        screen: () => import("./slots/reservationRevenue.tsx"),
      },
    ],
    unlisted: [{ key: "slotReservation", title: "Slot Summary", screen: () => import("./slots/slotSummary.ts") }],
  },
  {
    title: "Job Order",
    label: "Job Order",
    reports: [{ key: "jobOrderReport", title: "Job Order Report", screen: () => import("./jobs/jobOrderReport.tsx") }],
  },
];

/**
 * The jobOrderReport key gives "/reports/jobOrderReport". The Membership group's extra tab spells
 * out that same path as a literal, so the two must be changed together.
 */
export const pathOf = ({ key }: ReportEntry) => `/reports/${key}`;

/**
 * Includes the unlisted screens, which need routes although no link leads to them. The Slot group
 * yields three entries, its two reports and then slotReservation; a group without unlisted screens
 * yields just its reports.
 */
export const screensOf = ({ reports, unlisted = [] }: ReportGroup) => [...reports, ...unlisted];
