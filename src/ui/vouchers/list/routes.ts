/*
 * Builds the routes and the menu entries of the voucher screens. Each list gets a list route and a
 * layout view route, and each voucher type a view route too. A screen's code is imported only when
 * its `screen` function runs, and the component it returns passes on the list or type that the
 * route was built for.
 */
import { createElement } from "react";
import { type VoucherType, voucherTypes } from "#shared/documents/voucherTypes.ts";
import type { FeatureRoute, MenuEntry } from "#ui/core/routing/feature.ts";
import { familyOf, type ListType, layoutViewPath, listPath, viewPath } from "../families.ts";

function listRoute(list: ListType): FeatureRoute {
  // `slice(1)` takes off the leading slash of a path that is made for links.
  return {
    path: listPath(list).slice(1),
    right: "voucher",
    async screen() {
      const { VoucherListPage } = await import("./VoucherListPage.tsx");
      return { default: () => createElement(VoucherListPage, { list }) };
    },
  };
}

function viewRoute(type: VoucherType): FeatureRoute {
  // With ":id" in the place of a real id, the link helper yields the route's pattern.
  return {
    path: viewPath(type, ":id").slice(1),
    right: "voucher",
    loadsAhead: type === "sales_invoice",
    // The page and the PDF kit load side by side, and the screen is ready only when both are; if
    // either fails, `screen` rejects.
    async screen() {
      const [{ VoucherViewPage }] = await Promise.all([
        import("../view/VoucherViewPage.tsx"),
        import("../view/preload.ts").then(({ preloadPdfKit }) => preloadPdfKit()),
      ]);
      return { default: () => createElement(VoucherViewPage, { type }) };
    },
  };
}

function layoutViewRoute(list: ListType): FeatureRoute {
  return {
    path: layoutViewPath(list, ":id").slice(1),
    right: "voucher",
    async screen() {
      const { InvoiceLayoutViewPage } = await import("../layoutView/InvoiceLayoutViewPage.tsx");
      return { default: () => createElement(InvoiceLayoutViewPage, { list }) };
    },
  };
}

/**
 * The combined lists are no voucher types, so they get no view route: their rows open under their
 * own type.
 */
const lists: ListType[] = [...voucherTypes, "all_sales", "all_purchase"];

export const listRoutes: FeatureRoute[] = [
  ...lists.flatMap((list) => [listRoute(list), layoutViewRoute(list)]),
  ...voucherTypes.map(viewRoute),
];

/**
 * `order` counts within a group, which is why 10 occurs once for Sales and once for Purchases.
 */
const menuRows: { type: VoucherType; order: number; label: string }[] = [
  { type: "sales_invoice", order: 10, label: "Sales Invoices" },
  { type: "sales_return", order: 30, label: "Sales Return" },
  { type: "quote", order: 40, label: "Quotation / Estimate" },
  { type: "credit_note", order: 50, label: "Credit Note" },
  { type: "proforma_invoice", order: 60, label: "Proforma Invoice" },
  { type: "purchase_order", order: 10, label: "Purchase Orders" },
  { type: "purchase_invoice", order: 20, label: "Purchase Invoices" },
  { type: "purchase_return", order: 40, label: "Purchase Return" },
  { type: "debit_note", order: 50, label: "Debit Note" },
];

export const listMenu = menuRows.map(
  ({ type, ...row }): MenuEntry => ({
    ...row,
    group: familyOf(type).side === "sales" ? "Sales" : "Purchases",
    to: listPath(type),
  }),
);
