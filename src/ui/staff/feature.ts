/*
 * Describes the staff area to the application: its store slices, its routes, its menu entries and
 * a component without output. The screens are imported only when their route asks for them, so
 * their code stays out of the first load. The menu targets repeat the route paths with a leading
 * slash, so the two have to change together.
 */
import type { Feature, FeatureRoute } from "#ui/core/routing/feature.ts";
import { useKeptFresh } from "#ui/core/store/keptList.ts";
import { daySessions, presenceSummary } from "./attendance/store.ts";
import { holidays } from "./holidays/store.ts";
import { leaveBalances, leaveRequests } from "./leave/store.ts";
import { allUsers, staffUsers, trainers, userDetails } from "./users/store.ts";

/**
 * Each of these gets the "setting" right added when the routes are put together below. A route
 * listed directly there, like the one for a person's own attendance, goes without it.
 */
const ofEverybody: FeatureRoute[] = [
  { path: "setting/user", startsAfresh: true, screen: () => import("./users/StaffListPage.tsx") },
  {
    path: "setting/user/attendance",
    startsAfresh: true,
    screen: () => import("./attendance/AttendanceCalendarPage.tsx"),
  },
  { path: "setting/user/leave-requests", screen: () => import("./leave/StaffLeaveRequestsPage.tsx") },
  { path: "setting/user/leave-summary", screen: () => import("./leave/StaffLeaveSummaryPage.tsx") },
  { path: "shared/Leaverequests", screen: () => import("./leave/LeaveRequestsPage.tsx") },
  { path: "shared/Attendance", startsAfresh: true, screen: () => import("./attendance/StaffAttendancePage.tsx") },
];

export const staff: Feature = {
  slices: [
    staffUsers,
    allUsers,
    userDetails,
    trainers,
    holidays,
    presenceSummary,
    daySessions,
    leaveRequests,
    leaveBalances,
  ],
  routes: [
    ...ofEverybody.map((route) => ({ ...route, right: "setting" as const })),
    { path: "shared/Myattendance/:tab?", screen: () => import("./MyAttendancePage.tsx") },
  ],
  menu: [
    { group: "Staff", order: 10, label: "Staff List", to: "/setting/user" },
    { group: "Staff", order: 20, label: "Attendance Calendar", to: "/setting/user/attendance" },
    { group: "Staff", order: 30, label: "Leave Request", to: "/setting/user/leave-requests" },
    { group: "Staff", order: 40, label: "Leave Summary", to: "/setting/user/leave-summary" },
  ],
  // Draws nothing. It is a component because hooks can only run inside one.
  Resident() {
    useKeptFresh(userDetails);
    useKeptFresh(trainers);
    return null;
  },
};
