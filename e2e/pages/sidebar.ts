/*
 * Gives the two sides of a comparison of the sidebar: `shownMenu` reads what the page holds, and
 * `expectedMenu` builds the labels due to a flavor and a role. Both list labels from top to
 * bottom, so order counts as well as content.
 */
import type { Page } from "@playwright/test";
import type { Flavor } from "#shared/editions.ts";

/** The sidebar's groups and entries from top to bottom, folded or not, and where the entries lead. */
export async function shownMenu(page: Page): Promise<{ labels: string[]; paths: string[] }> {
  const menu = page.getByRole("complementary").getByRole("navigation");
  // Text is read from the elements whether they are visible or not, which takes in folded groups.
  // A path is the part after "#": "#/touch-pos" gives "/touch-pos", and a link without "#" gives
  // the text "undefined".
  return {
    labels: await menu.locator("a, button").allTextContents(),
    paths: await menu
      .locator("a")
      .evaluateAll((links) => links.map((link) => `${link.getAttribute("href")?.split("#")[1]}`)),
  };
}

/** What the sidebar must hold. A row is a group and its entries. */
export function expectedMenu(flavor: Flavor, role: "owner" | "staff"): string[] {
  const [isClub, isOwner] = [flavor === "vestramolin", role === "owner"];
  // A row whose condition fails is `false` and adds nothing; the others are split at ", ", so
  // "Quotation / Estimate" stays one label. Staff of a flavor other than "vestramolin" get the Job
  // Orders row, but no Reports, Manage Staffs or Settings.
  return [
    "Dashboard",
    "Parties, Customers, Suppliers",
    "Catalog, Products, Price List, Combos",
    "Sales, Sales Invoices, Payment In, Sales Return, Quotation / Estimate, Credit Note, Proforma Invoice, Generate Statement, Open POS, Touch POS",
    "Purchases, Purchase Orders, Purchase Invoices, Payment Out, Purchase Return, Debit Note",
    "Expenses",
    isOwner && "Reports, GST, Transaction, Item, Party, Subscription, Staff, Slot, Job Order",
    "Subscriptions, Packages, Memberships, Invoices, Member",
    isClub && "Assigned Members, Training Plan, Attendance Overview",
    "Leads, All Leads, Follow-Ups Calendar",
    isOwner && "Manage Staffs, Staff List, Attendance Calendar, Leave Request, Leave Summary",
    isClub ? "Slot Management, Blocks, Slot Reservations" : "Job Orders, Service Jobs, Service Invoices",
    isOwner && "Settings, Manage Settings, Manage Categories, Deleted Items, Custom Attributes, Manage Devices, Import",
  ].flatMap((row) => (row ? row.split(", ") : []));
}
