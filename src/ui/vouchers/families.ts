import { type VoucherType, voucherRules, voucherTypes, voucherTypesWhere } from "#shared/documents/voucherTypes.ts";

type Screen = "list" | "create" | "edit" | "manage";

interface FamilyDefinition {
  /** The family's part of every address. */
  segment: string;
  titles: Record<Screen, string>;
  /** The text of the button and of the Quick Add entry that start a new voucher. */
  button: string;
  /** Whether the voucher carries a due date while it is not paid. */
  hasDueDate?: true;
  convertsTo?: VoucherType;
}

const definitions: Record<VoucherType, FamilyDefinition> = {
  sales_invoice: {
    segment: "sales_invoice",
    titles: { list: "Sales", create: "Create Sales", edit: "Edit Sales", manage: "Manage Sales" },
    button: "Create Sales",
    hasDueDate: true,
  },
  sales_return: {
    segment: "sales_return",
    titles: {
      list: "Sales Return",
      create: "Create Sales Return",
      edit: "Edit Sales Return",
      manage: "Manage Sales Return",
    },
    button: "Create Sales Return",
  },
  credit_note: {
    segment: "credit_note",
    titles: {
      list: "Credit Note",
      create: "Create Credit Note",
      edit: "Edit Credit Note",
      manage: "Manage Credit Note",
    },
    button: "Create Credit Note",
  },
  quote: {
    segment: "quotation",
    titles: {
      list: "Quotation",
      create: "Create Quotation / Estimate",
      edit: "Edit Quotation",
      manage: "Manage Quotation",
    },
    button: "Create Quotation",
    hasDueDate: true,
    convertsTo: "sales_invoice",
  },
  proforma_invoice: {
    segment: "proforma_invoice",
    titles: {
      list: "Proforma Invoice",
      create: "Create Proforma Invoice",
      edit: "Edit Proforma Invoice",
      manage: "Manage Proforma Invoice",
    },
    button: "Create Proforma Invoice",
    hasDueDate: true,
    convertsTo: "sales_invoice",
  },
  purchase_invoice: {
    segment: "purchase_invoice",
    titles: { list: "Purchase", create: "Create Purchase", edit: "Edit Purchase", manage: "Manage Purchase" },
    button: "Create Purchase",
    hasDueDate: true,
  },
  purchase_return: {
    segment: "purchase_return",
    titles: {
      list: "Purchase Return",
      create: "Create Purchase Return",
      edit: "Edit Purchase Return",
      manage: "Manage Purchase Return",
    },
    button: "Create Purchase Return",
  },
  purchase_order: {
    segment: "purchase_order",
    titles: {
      list: "Purchase Order",
      create: "Create Purchase Order",
      edit: "Edit Purchase Order",
      manage: "Manage Purchase Order",
    },
    button: "Create Purchase Order",
    hasDueDate: true,
    convertsTo: "purchase_invoice",
  },
  debit_note: {
    segment: "debit_note",
    titles: { list: "Debit Note", create: "Create Debit Note", edit: "Edit Debit Note", manage: "Manage Debit Note" },
    button: "Create Debit Note",
  },
};

export interface VoucherFamily extends FamilyDefinition {
  type: VoucherType;
  side: "sales" | "purchase";
  /** Offers and orders take none. */
  takesPayment: boolean;
}

export function familyOf(type: VoucherType): VoucherFamily {
  const { side, balance } = voucherRules[type];
  return { ...definitions[type], type, side, takesPayment: balance !== 0 };
}

/** The nine kinds of voucher. One form, one list and one view serve them all. */
export const voucherFamilies = voucherTypes.map(familyOf);

/** The lists of a whole side, with the type that their create button starts. */
export const combinedLists = { all_sales: "sales_invoice", all_purchase: "purchase_invoice" } as const;

export type ListType = VoucherType | keyof typeof combinedLists;

export const isCombined = (list: ListType): list is keyof typeof combinedLists => list in combinedLists;

/** The types of voucher that a list holds. */
export function typesOf(list: ListType): VoucherType[] {
  return isCombined(list) ? voucherTypesWhere(({ side }) => side === familyOf(combinedLists[list]).side) : [list];
}

export const listPath = (list: ListType) => `/voucher/${isCombined(list) ? list : definitions[list].segment}`;
export const createPath = (list: ListType) => `${listPath(list)}/create`;
export const editPath = (list: ListType, id: number | ":id") => `${listPath(list)}/edit/${id}`;
export const viewPath = (type: VoucherType, id: number | ":id") => `${listPath(type)}/invoice/${id}`;
export const layoutViewPath = (list: ListType, id: number | ":id") => `${listPath(list)}/view/${id}`;

/** The form of the invoice that a quote, a proforma invoice or a purchase order becomes. */
export function convertPath(source: { type: VoucherType; id: number }): string {
  return `${createPath(definitions[source.type].convertsTo ?? source.type)}?convert=${source.id}`;
}
