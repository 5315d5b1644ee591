/*
 * Registers attendance with the app: its four queries, the overview screen and the menu entry that
 * leads to it.
 */
import type { Feature } from "#ui/core/routing/feature.ts";
import { dayAttendance, membershipVisits, memberVisits, monthAttendance } from "./store.ts";

export const attendance: Feature = {
  slices: [membershipVisits, memberVisits, monthAttendance, dayAttendance],
  routes: [
    {
      path: "member/attendance",
      startsAfresh: true,
      right: "subscription",
      // The dynamic import loads the page's code only when `screen` is called.
      screen: () => import("./AttendanceOverviewPage.tsx"),
    },
  ],
  menu: [
    {
      group: "Subscriptions",
      order: 70,
      label: "Attendance Overview",
      to: "/member/attendance",
      edition: "vestramolin",
    },
  ],
};
