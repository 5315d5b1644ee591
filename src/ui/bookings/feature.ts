/*
 * Gathers what the bookings area gives to the application: its store slices, its screens by path
 * and its menu entries. The routes are listed plainly first and get their shared edition when the
 * feature object is built.
 */
import type { Feature, FeatureRoute } from "#ui/core/routing/feature.ts";
import { blocks } from "./blocks/store.ts";
import { maintenance } from "./maintenance/store.ts";
import { blockPriceRules } from "./priceRules/store.ts";
import { slotRevenue, slotSummary } from "./reportSlices.ts";
import { partyMembership, reservationInvoice, reservations, reservedSeats } from "./reservations/store.ts";
import { blockSeats } from "./seats/store.ts";
import { slots } from "./slots/store.ts";

/**
 * Each screen is a function around a dynamic import, so a page's module is loaded when the
 * function is called, not when this list is read.
 */
const routes: FeatureRoute[] = [
  { path: "block/index", screen: () => import("./blocks/BlocksPage.tsx") },
  { path: "block/details/:id", screen: () => import("./blocks/BlockDetailPage.tsx") },
  { path: "slot/index", screen: () => import("./slots/SlotsPage.tsx") },
  { path: "reservation/index", startsAfresh: true, screen: () => import("./reservations/ReservationsPage.tsx") },
  { path: "reservation/create", screen: () => import("./form/CreateReservationPage.tsx") },
  { path: "reservation/invoice/:id", screen: () => import("./invoice/ReservationInvoicePage.tsx") },
  { path: "reservation/calendar", startsAfresh: true, screen: () => import("./calendar/ReservationCalendarPage.tsx") },
];

/**
 * The edition is spread over the routes here, so a route added above needs none of its own. A
 * slice left out of the list is not handed over with the feature.
 */
export const bookings: Feature = {
  slices: [
    blocks,
    blockSeats,
    slots,
    maintenance,
    blockPriceRules,
    reservations,
    reservationInvoice,
    reservedSeats,
    partyMembership,
    slotSummary,
    slotRevenue,
  ],
  routes: routes.map((route) => ({ ...route, edition: "vestramolin" })),
  menu: [
    { group: "SlotManagement", order: 10, label: "Blocks", to: "/block/index", covers: ["/block/*", "/slot/*"] },
    {
      group: "SlotManagement",
      order: 20,
      label: "Slot Reservations",
      to: "/reservation/index",
      covers: ["/reservation/*"],
    },
  ],
};
