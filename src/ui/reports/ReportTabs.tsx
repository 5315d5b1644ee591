/*
 * Finds the report group that the open path belongs to and shows its reports as tabs, followed by
 * the group's extra tabs if it has some. The period travels along as route state.
 */
import { use } from "react";
import { matchPath, useLocation } from "react-router";
import { RouteTabsHeader } from "#ui/core/kit/page/tabs.tsx";
import { PeriodOnTabs } from "./frame/useChoice.tsx";
import { pathOf, reportGroups, screensOf } from "./registry.ts";

/** The reports of the open one's group. */
export default function ReportTabs() {
  const { pathname } = useLocation();
  const period = use(PeriodOnTabs);
  // The first group with a matching screen wins; a path that fits none draws no tabs.
  const group = reportGroups.find((each) => screensOf(each).some((report) => matchPath(pathOf(report), pathname)));
  if (!group) return null;
  const tabs = group.reports.map((report) => ({ title: report.title, to: pathOf(report) }));
  return <RouteTabsHeader tabs={[...tabs, ...(group.moreTabs ?? [])]} state={{ period }} />;
}
