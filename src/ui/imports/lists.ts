/*
 * Lists the screens that take part in imports, with the kind and document type each one stands
 * for. The feature turns the table into routes, title-bar buttons and failure banners, and the
 * import panel receives an entry's target fields to know what to bring in. Several lists may share
 * a kind, and as the history is fetched by kind alone, a failed voucher import is announced on
 * each voucher list.
 */
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { ImportKind } from "#shared/imports/kinds.ts";
import type { PartyType } from "#shared/records/index.ts";

/** What a panel imports. Parties are customers and vouchers are sales invoices, unless it says otherwise. */
export interface ImportTarget {
  kind: ImportKind;
  /**
   * Left out for customers and also for the list of all parties, so an import started from there
   * brings in customers.
   */
  partyType?: PartyType;
  voucherType?: VoucherType;
}

/** A list that shows the banner of a kind. One with a title also has an import page of its own, at `import` below it. */
export interface ImportList extends ImportTarget {
  path: string;
  /**
   * Without it the list gets no import route and no import button, as with "/catalog/service",
   * which shows just the banner.
   */
  title?: string;
}

/**
 * Each path serves twice: as the screen the additions attach to, and as the base of the import
 * page.
 */
export const importLists: ImportList[] = [
  { path: "/catalog/products", kind: "product", title: "Import Product" },
  { path: "/catalog/service", kind: "product" },
  { path: "/parties/customer", kind: "party", title: "Import Parties" },
  { path: "/parties/supplier", kind: "party", partyType: "supplier", title: "Import Parties" },
  { path: "/parties/allParties", kind: "party", title: "Import Parties" },
  { path: "/voucher/sales_invoice", kind: "voucher", title: "Import Sales" },
  { path: "/voucher/sales_return", kind: "voucher", voucherType: "sales_return", title: "Import Sales Return" },
  { path: "/voucher/credit_note", kind: "voucher", voucherType: "credit_note", title: "Import Credit Note" },
  { path: "/voucher/quotation", kind: "voucher", voucherType: "quote", title: "Import Quotation" },
  {
    path: "/voucher/proforma_invoice",
    kind: "voucher",
    voucherType: "proforma_invoice",
    title: "Import Proforma Invoice",
  },
  {
    path: "/voucher/purchase_invoice",
    kind: "voucher",
    voucherType: "purchase_invoice",
    title: "Import Purchase Invoice",
  },
  {
    path: "/voucher/purchase_return",
    kind: "voucher",
    voucherType: "purchase_return",
    title: "Import Purchase Return",
  },
  { path: "/voucher/purchase_order", kind: "voucher", voucherType: "purchase_order", title: "Import Purchase Order" },
  { path: "/voucher/debit_note", kind: "voucher", voucherType: "debit_note", title: "Import Debit Note" },
  { path: "/voucher/all_sales", kind: "voucher" },
  { path: "/voucher/all_purchase", kind: "voucher" },
  { path: "/subscription/index", kind: "membership" },
  { path: "/enquiry/index", kind: "lead" },
];

/**
 * "/catalog/products" becomes "/catalog/products/import". The banner navigates to this form, while
 * the route table drops its leading slash.
 */
export const importPathOf = (list: ImportList) => `${list.path}/import`;
