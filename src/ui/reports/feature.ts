/*
 * Joins the reports to the application: their slices, routes, menu entries and the tabs above a
 * report. Routes and menu both come from reportGroups, so a report registered there gets its path
 * and its place in the menu together.
 */
import { lazy } from "react";
import type { Feature } from "#ui/core/routing/feature.ts";
import * as clubSlices from "./club/slices.ts";
import { pathOf, reportGroups, screensOf } from "./registry.ts";
import * as reportSlices from "./slices.ts";
import { staffAttendanceSummary, staffLeaveSummary } from "./staff/slices.ts";

/**
 * A menu entry opens the first report of its group and covers the others. The leave summary has
 * its route written out, with a right of its own.
 */
export const reports: Feature = {
  slices: [...Object.values(reportSlices), ...Object.values(clubSlices), staffAttendanceSummary, staffLeaveSummary],
  routes: [
    { path: "reports", right: "reports", screen: () => import("./ReportsPage.tsx") },
    { path: "shared/Leavesummary", right: "setting", screen: () => import("./staff/leaveBalanceReport.ts") },
    ...reportGroups
      .flatMap(screensOf)
      .map(({ key, screen }) => ({ path: `reports/${key}`, right: "reports" as const, screen })),
  ],
  menu: reportGroups.map(({ label, reports: [first, ...others] }, index) => ({
    group: "Reports",
    order: (index + 1) * 10,
    label,
    to: pathOf(first),
    covers: others.map(pathOf),
  })),
  additions: [{ path: "/reports/:key", place: "top", Component: lazy(() => import("./ReportTabs.tsx")) }],
};
