/*
 * Checks what a notification turns into for its reader: the page it opens, the lead it names, and
 * its title and body. Each table pairs raw events, many of them incomplete or malformed, with the
 * exact result, so a changed wording or route shows up as a failing row.
 */
import { expect, test } from "vitest";
import { getBusinessNotificationContent, leadNameFromNotification } from "./content.ts";
import { getNotificationDestination } from "./destinations.ts";
import type { BusinessNotification, HistoryType } from "./notification.ts";

// An id that is not a plain number must not shape the route: "../../setting/device" falls back to
// the product list. "constructor" stands for names that every object inherits, which must not pass
// as known types.
test.each<[BusinessNotification, string | undefined]>([
  [{ type: "voucher.created", details: { resource_type: "quote" } }, "/voucher/quotation"],
  [{ type: "voucher.created", details: { resource_type: "payment_in" } }, undefined],
  [{ type: "low_stock", id: 42 }, "/catalog/products/view/42"],
  [{ type: "low_stock", id: "../../setting/device" }, "/catalog/products"],
  [{ type: "sales.summary", details: { date: "2026-03-05", flavor: "vestramolin" } }, "/dashboard/subscription"],
  [{ type: "sales.summary", details: {} }, undefined],
  [{ type: "constructor" }, undefined],
])("%j leads to %s", (notification, route) => {
  // A notification without a destination has no object to read, so the optional chaining makes it
  // compare as undefined.
  expect(getNotificationDestination(notification)?.route).toBe(route);
});

// The name in the details wins over the message, whose prefix matches in any letter case. A
// message that names nobody, or is not text, gives "" and not an error.
test.each([
  [{ details: { name: " Asha " }, message: "New lead: Other" }, "Asha"],
  [{ message: "new lead:  Ravi Kumar" }, "Ravi Kumar"],
  [{ message: "Ravi Kumar not interested in Yoga" }, "Ravi Kumar"],
  [{ message: "New lead interested in Yoga" }, ""],
  [{ message: 7 }, ""],
])("the lead of %j is named %j", (notification, name) => {
  expect(leadNameFromNotification(notification)).toBe(name);
});

// Amounts use Indian grouping, as in 1,23,456.50. 20:00 UTC on 5 March is already 6 March in
// India, yet the text says 05 Mar, so the written day counts; equal first and last days read as
// one. The impossible 2026-02-30 is left out of the sentence.
test.each<[HistoryType, BusinessNotification, string]>([
  ["sales_invoice", { message: "INVOICE #7 • Asha" }, "Sales invoice #7 · Asha"],
  ["quote", {}, "New quotation created."],
  ["sales_summary", { details: { total: 123456.5 } }, "Sales: ₹1,23,456.50 · Payments: ₹0.00"],
  [
    "sales_summary",
    { details: { flavor: "vestramolin", membership: 123456, payments: 0, lead: 3 } },
    "Memberships: ₹1,23,456.00 · Payments: ₹0.00 · Leads: 3",
  ],
  [
    "leave",
    { title: "New leave request by Mala", details: { leave_from: "2026-03-05T20:00:00Z", leave_to: "2026-03-05" } },
    "New leave request by Mala for 05 Mar 2026",
  ],
  [
    "leave.approved",
    { title: "Your leave request (01 Mar 2026 to 03 Mar 2026) has been approved." },
    "Leave request approved for 01 Mar 2026 – 03 Mar 2026.",
  ],
  ["leave.rejected", { details: { leave_from: "2026-02-30" } }, "Leave request declined."],
])("a %s of %j reads %s", (type, notification, body) => {
  expect(getBusinessNotificationContent(type, notification).body).toBe(body);
});

// These types keep the title they were sent with, and the message becomes the body. A "quote"
// without either gets a standard sentence in the table above.
test.each<[HistoryType, string, string]>([
  ["quote", "voucher.doubled", "Billed at two terminals"],
  ["membership", "membership.unbilled", "Membership not billed"],
  ["product", "product.doubled", "Two products with one code"],
])("a %s notification of type %s is headed %j", (historyType, type, title) => {
  const notification = { type, title, message: "#7 • Asha" };
  // The whole object is compared, so an additional field with a value would fail here too.
  expect(getBusinessNotificationContent(historyType, notification)).toEqual({ title, body: "#7 · Asha" });
});
