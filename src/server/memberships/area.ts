/*
 * Offers the count of memberships for each product and the routes that cancel, activate and edit
 * one, and hands the server the renewal billing to run every minute. The three changing routes
 * share one path: change opens the books, finds the membership by the id in the address and passes
 * both to the route's own work. The count leaves out cancelled memberships, but its IS NOT still
 * counts one without a status, which a plain inequality would drop.
 */
import type { Area } from "../frame/area.ts";
import { type Books, changeBooks } from "../frame/books/books.ts";
import { type BusinessCall, businessRoute } from "../frame/route.ts";
import { staffUsers } from "../staff/users.ts";
import { billingClockTable } from "./billingClock.ts";
import { editBody, editMembership } from "./edit.ts";
import {
  codeAllPackages,
  type Membership,
  membershipTables,
  requireMembership,
  saveAllMemberships,
  takenBackTable,
} from "./membership.ts";
import { billAllBusinesses } from "./renewals.ts";
import { activate, cancel } from "./states.ts";

const needs = "subscription";

/**
 * The membership that work returns is what changeBooks gets back from its callback, so a new route
 * has to return the changed one, not the one it was given.
 */
function change(call: BusinessCall, message: string, work: (books: Books, membership: Membership) => Membership) {
  // The look-up is an argument of work and runs inside the callback, so if it throws, work has not
  // begun.
  return { message, data: changeBooks(call, (books) => work(books, requireMembership(call.db, call.pathId()))) };
}

/** What only the server does to a membership. The sale, its payments and a deletion arrive as pushes. */
export const membershipsArea: Area = {
  name: "memberships",
  accountMigrations: [billingClockTable],
  migrations: [membershipTables, saveAllMemberships, codeAllPackages, takenBackTable, saveAllMemberships],
  everyMinute: billAllBusinesses,
  routes: [
    businessRoute("GET subscription-count", { needs }, ({ db }) => ({
      subscription_counts: db.all(
        `SELECT data ->> 'product_id' AS product_id, count(*) AS count FROM records
         WHERE type = 'subscription' AND state = 'live' AND data ->> 'status' IS NOT 'cancelled' GROUP BY 1`,
      ),
    })),
    businessRoute("DELETE subscriptions/subscription-cancell/:id", { needs }, (call) =>
      change(call, "Subscription cancelled successfully", (books, membership) =>
        cancel(books, membership, call.member.role !== "staff"),
      ),
    ),
    businessRoute("PUT subscriptions/subscription-activation/:id", { needs }, (call) =>
      change(call, "Subscription activated successfully", activate),
    ),
    businessRoute("PUT subscriptions/:id", { needs, body: editBody }, (call) =>
      change(call, "Subscription updated successfully", (books, membership) =>
        editMembership(books, membership, call.body, staffUsers(call)),
      ),
    ),
  ],
};
