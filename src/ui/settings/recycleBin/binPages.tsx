/*
 * Describes the recycle bin's pages as data: where each gets its records, which of them it keeps,
 * and its columns, filter and texts. The list page finds its entry by path and builds the tabs and
 * the table from these definitions, while the row actions take the bin and the notices from the
 * same entry. Some pages share a bin: Catalog and Package divide the products, Sales and Purchases
 * the vouchers. What such pages have in common is spread into their entries, which add only what
 * differs.
 */
import { Badge, Group } from "@mantine/core";
import { isFlagOn } from "#shared/values/flags.ts";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import {
  byDay,
  byText,
  type Column,
  dateTimeColumn,
  type FilterOption,
  moneyColumn,
  textColumn,
} from "#ui/core/kit/table/columns.tsx";
import { translate } from "#ui/i18n/index.ts";
import { bins, type DeletedRecord, type RecycleBin } from "./store.ts";

/**
 * Texts for the notice after an action. The failure text gives way to the error's own message when
 * the error's code ends in ".in_use" and a message is present.
 */
interface Outcome {
  success: string;
  failure: string;
}

export interface BinPage {
  /**
   * The full path of the page. It is compared with the current path for equality and is also the
   * target of the tab, so it has to be unique: the first match wins.
   */
  to: string;
  /** The name of its tab. */
  label: string;
  title: string;
  bin: RecycleBin;
  /** Which of the bin's records are this page's. */
  holds?(record: DeletedRecord): boolean;
  columns: Column<DeletedRecord>[];
  /** A select over the records' `type`, with the text of its first entry, which keeps them all. */
  typeFilter?: { label: string; options: FilterOption[] };
  empty: string;
  restored: Outcome;
  purged: Outcome;
}

/**
 * A record may carry its name under either field. The second is used only if the first is null or
 * undefined, so an empty name stays empty.
 */
const name = textColumn<DeletedRecord>("Name", (record) => record.name ?? record.member_name, byText);
/**
 * With both numbers present, phone_number is the one shown.
 */
const phone = textColumn<DeletedRecord>("Phone No", (record) => record.phone_number ?? record.mobile, byText);
const createdAt = dateTimeColumn<DeletedRecord>("Created At", (record) => record.created_at, byDay);
const deletedAt = dateTimeColumn<DeletedRecord>("Deleted At", (record) => record.deleted_at, byDay);
/**
 * Reads the same field as the "Created At" column; only the heading differs, for parties and
 * members.
 */
const customerSince = dateTimeColumn<DeletedRecord>("Customer Since", (record) => record.created_at, byDay);

/**
 * Shared by Catalog and Package. The bin holds both kinds of product, so each page has to add its
 * own holds to this.
 */
const products = {
  title: "Products",
  bin: bins.products,
  columns: [
    name,
    textColumn<DeletedRecord>("Code", (product) => product.code, byText),
    textColumn<DeletedRecord>("Type", (product) => product.type, byText),
    moneyColumn<DeletedRecord>("Price", (product) => product.sale_price, byText),
    createdAt,
    deletedAt,
  ],
  empty: "No deleted products found.",
};

/**
 * Builds the part that the two voucher pages share. One list of options feeds the select, the
 * badge and holds, so a type left out of the list is missing from the page altogether, not just
 * from the filter.
 */
function vouchersOf(typeFilter: { label: string; options: FilterOption[] }) {
  // Puts a badge beside the number. A service voucher reads "Service" whatever its type is;
  // otherwise the badge shows the option's label, so "sales_return" reads "Sales Return". A
  // missing type becomes an empty string for the lookup.
  const numberWithType = ({ voucher_number, type = "", is_service }: DeletedRecord) => (
    <Group gap="xs">
      {voucher_number}
      <Badge color="gray">{isFlagOn(is_service) ? translate("Service") : labelOf(typeFilter.options, type)}</Badge>
    </Group>
  );
  return {
    bin: bins.vouchers,
    typeFilter,
    // Sorts the shared bin by type: a "quote" lands under Sales and a "purchase_order" under
    // Purchases.
    holds: (voucher: DeletedRecord) => typeFilter.options.some(({ value }) => value === voucher.type),
    columns: [
      textColumn<DeletedRecord>("Party", (voucher) => voucher.party?.name, byText),
      textColumn<DeletedRecord>("TXN No", (voucher) => voucher.voucher_number, { ...byText, cell: numberWithType }),
      moneyColumn<DeletedRecord>("Paid Amount", (voucher) => voucher.paid_amount, byText),
      createdAt,
      deletedAt,
    ],
  };
}

/**
 * The tabs are made from this array in its order, so moving an entry moves its tab.
 */
export const binPages: BinPage[] = [
  {
    to: "/setting/deleted_party",
    label: "Parties",
    title: "Parties",
    bin: bins.parties,
    columns: [name, phone, customerSince, deletedAt],
    typeFilter: {
      label: "All",
      options: [
        { value: "supplier", label: "Supplier" },
        { value: "customer", label: "Customer" },
      ],
    },
    empty: "No deleted parties found.",
    restored: { success: "Party restored successfully", failure: "Error restoring party" },
    purged: { success: "Party deleted permanently", failure: "Error deleting party" },
  },
  {
    to: "/setting/deleted_catalog",
    label: "Catalog",
    ...products,
    // The exact opposite of the rule for Package, so a deleted product appears on one of the two
    // pages and not on both.
    holds: (product) => !isFlagOn(product.is_subscribable),
    restored: { success: "Product restored successfully", failure: "Error restoring product" },
    purged: { success: "Product deleted permanently", failure: "Error deleting product" },
  },
  {
    to: "/setting/deleted_sales",
    label: "Sales",
    title: "Sales",
    ...vouchersOf({
      label: "All Sales",
      options: [
        { value: "sales_invoice", label: "Sales Invoice" },
        { value: "sales_return", label: "Sales Return" },
        { value: "credit_note", label: "Credit Note" },
        { value: "quote", label: "Quote" },
        { value: "proforma_invoice", label: "Proforma Invoice" },
      ],
    }),
    empty: "No deleted sales found.",
    restored: { success: "Sale restored successfully", failure: "Error restoring sale" },
    purged: { success: "Sale deleted permanently", failure: "Error deleting sale" },
  },
  {
    to: "/setting/deleted_purchase",
    label: "Purchases",
    title: "Purchases",
    ...vouchersOf({
      label: "All Purchases",
      options: [
        { value: "purchase_invoice", label: "Purchase Invoice" },
        { value: "purchase_return", label: "Purchase Return" },
        { value: "debit_note", label: "Debit Note" },
        { value: "purchase_order", label: "Purchase Order" },
      ],
    }),
    empty: "No deleted purchases found.",
    restored: { success: "Purchase restored successfully", failure: "Error restoring purchase" },
    purged: { success: "Purchase deleted permanently", failure: "Error deleting purchase" },
  },
  {
    to: "/setting/deleted_package",
    label: "Package",
    ...products,
    // Change this only together with the rule for Catalog. If the two overlapped, a product would
    // be listed twice; if they left a gap, it could not be restored from either page.
    holds: (product) => isFlagOn(product.is_subscribable),
    restored: { success: "Package restored successfully", failure: "Error restoring product" },
    purged: { success: "Package deleted permanently", failure: "Error deleting product" },
  },
  {
    to: "/setting/deleted_member",
    label: "Member",
    title: "Members",
    bin: bins.members,
    columns: [name, phone, customerSince, deletedAt],
    empty: "No deleted members found.",
    restored: { success: "Member restored successfully", failure: "Error restoring member" },
    purged: { success: "Member deleted permanently", failure: "Error deleting member" },
  },
  {
    to: "/setting/deleted_enquiries",
    label: "Leads",
    title: "Leads",
    bin: bins.leads,
    columns: [name, textColumn<DeletedRecord>("Mobile", (lead) => lead.mobile, byText), deletedAt],
    empty: "No Deleted Leads found.",
    restored: { success: "Lead restored successfully", failure: "Error restoring Lead" },
    purged: { success: "Lead deleted permanently", failure: "Error deleting Lead" },
  },
];
