/*
 * Declares the slices, routes and menu entries of the leads. Screens are imported when their route
 * needs them. A menu entry's `to` is its route's path with a leading slash, so the two must change
 * together.
 */
import type { Feature } from "#ui/core/routing/feature.ts";
import { leadList, leadNotes, shownLead } from "./store.ts";

export const leads: Feature = {
  slices: [leadList, shownLead, leadNotes],
  routes: [
    { path: "enquiry/index", screen: () => import("./list/EnquiryListPage.tsx") },
    {
      path: "enquiry/followupcalendar",
      startsAfresh: true,
      screen: () => import("./calendar/FollowUpCalendarPage.tsx"),
    },
    { path: "enquiry/createEnquiry", screen: () => import("./CreateLeadPage.tsx") },
  ],
  menu: [
    { group: "Leads", order: 10, label: "All Leads", to: "/enquiry/index" },
    { group: "Leads", order: 20, label: "Follow-Ups Calendar", to: "/enquiry/followupcalendar" },
  ],
};
