/*
 * Checks rules that hold across all features together, which no single feature can check for
 * itself. One test guards who may open which screen, the other the uniqueness of the slices' store
 * keys.
 */
import { expect, test } from "vitest";
import { features } from "./features.ts";

test("every screen of a business names a right, but for those that are open to all its users", () => {
  const routes = features.flatMap((feature) => feature.routes ?? []);
  // A route without a frame counts as a window. Those with another frame, a right or an owner-only
  // mark drop out, leaving the screens any user may open.
  const open = routes.filter(({ frame = "window", right, ownerOnly }) => frame === "window" && !right && !ownerOnly);
  // The list is exact, so a new screen that names no right fails here until it is entered on
  // purpose. The sort puts capitals before small letters.
  expect(open.map(({ path }) => path).sort()).toEqual([
    "ManageAccounts",
    "block/details/:id",
    "block/index",
    "dashboard/sales",
    "dashboard/subscription",
    "enquiry/createEnquiry",
    "enquiry/followupcalendar",
    "enquiry/index",
    "expenses",
    "reservation/calendar",
    "reservation/create",
    "reservation/index",
    "reservation/invoice/:id",
    "serviceManagement/serviceinvoice",
    "serviceManagement/servicejob",
    "shared/Myattendance/:tab?",
    "shared/info",
    "shared/logs",
    "shared/my-notifications",
    "shared/queue",
    "slot/index",
  ]);
});

test("no two slices share a store key, which would keep the page from starting", () => {
  const keys = features.flatMap(({ slices = [] }) => slices.map(({ reducerPath }) => reducerPath));
  // Keeps the second and later uses of a key, so a failure names the culprits: a, b, a would leave
  // a.
  expect(keys.filter((key, index) => keys.indexOf(key) !== index)).toEqual([]);
});
