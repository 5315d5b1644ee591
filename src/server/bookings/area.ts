/*
 * Joins the bookings tables and the routes for blocks, slots, price rules, maintenance,
 * reservations and reports into one value of the frame's `Area` type; it holds no logic of its
 * own.
 */
import type { Area } from "../frame/area.ts";
import { reportRoutes } from "./reports.ts";
import { reservationRoutes } from "./reservations/routes.ts";
import { blockRoutes } from "./setup/blocks.ts";
import { maintenanceRoutes } from "./setup/maintenance.ts";
import { priceRuleRoutes } from "./setup/priceRules.ts";
import { slotRoutes } from "./setup/slots.ts";
import { bookingTables } from "./tables.ts";

export const bookingsArea: Area = {
  name: "bookings",
  migrations: [bookingTables],
  routes: [
    ...blockRoutes,
    ...slotRoutes,
    ...priceRuleRoutes,
    ...maintenanceRoutes,
    ...reservationRoutes,
    ...reportRoutes,
  ],
};
