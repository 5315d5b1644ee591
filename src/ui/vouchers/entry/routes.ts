/*
 * Declares the pages for entering and editing vouchers, and the commands that open a new one. Each
 * voucher family gets a create and an edit route under its own list, and the two combined lists
 * get a pair as well, with one fixed voucher type each. Both routes and commands take their paths
 * from the same helpers, so they stay in step.
 */
import { createElement } from "react";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { Command, FeatureRoute } from "#ui/core/routing/feature.ts";
import { combinedLists, createPath, editPath, familyOf, type ListType, voucherFamilies } from "../families.ts";

function routesOf(list: ListType, type: VoucherType): FeatureRoute[] {
  return [
    {
      path: createPath(list).slice(1),
      right: "voucher",
      loadsAhead: list === "sales_invoice",
      // The page's module is imported only when the screen is asked for, then wrapped so that it
      // already has its type and list.
      async screen() {
        const { VoucherCreatePage } = await import("./VoucherCreatePage.tsx");
        // Under all_purchase the new voucher's own type stands in as the list; the edit page below
        // keeps all_purchase.
        return {
          default: () => createElement(VoucherCreatePage, { type, list: list === "all_purchase" ? type : list }),
        };
      },
    },
    {
      path: editPath(list, ":id").slice(1),
      right: "voucher",
      async screen() {
        const { VoucherEditPage } = await import("./VoucherEditPage.tsx");
        return { default: () => createElement(VoucherEditPage, { type, list }) };
      },
    },
  ];
}

export const entryRoutes: FeatureRoute[] = [
  ...voucherFamilies.flatMap(({ type }) => routesOf(type, type)),
  ...routesOf("all_sales", combinedLists.all_sales),
  ...routesOf("all_purchase", combinedLists.all_purchase),
];

/**
 * The order here belongs to the quick-add section. The legend of a shortcut has an order of its
 * own: sales_return has 30 here and 50 there.
 */
function newVoucher(type: VoucherType, order: number, shortcut?: Command["shortcut"]): Command {
  const { side, button } = familyOf(type);
  return {
    to: createPath(type),
    quickAdd: { section: side === "sales" ? "Sales" : "Purchase", order, label: button },
    shortcut,
  };
}

export const entryCommands: Command[] = [
  newVoucher("sales_invoice", 10, { keys: "alt+S", legend: { order: 10, label: "Sales Invoice" } }),
  newVoucher("sales_return", 30, { keys: "alt+C", legend: { order: 50, label: "Sales return" } }),
  newVoucher("quote", 40, { keys: "alt+Q", legend: { order: 70, label: "Quotations" } }),
  newVoucher("credit_note", 50),
  newVoucher("purchase_order", 10),
  newVoucher("purchase_invoice", 20, { keys: "alt+P", legend: { order: 20, label: "Purchase Invoice" } }),
  newVoucher("purchase_return", 40, { keys: "alt+R", legend: { order: 60, label: "Purchase Return" } }),
  newVoucher("debit_note", 50),
];
