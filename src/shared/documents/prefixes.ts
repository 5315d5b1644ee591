import type { DocumentType } from "../records/index.ts";

/** What the number of each kind of document begins with. */
export const documentPrefixes: Record<DocumentType, string> = {
  sales_invoice: "SI",
  sales_return: "SR",
  credit_note: "CN",
  quote: "QT",
  proforma_invoice: "PFI",
  purchase_order: "PO",
  purchase_invoice: "PI",
  purchase_return: "PR",
  debit_note: "DT",
  payment_in: "PYI",
  payment_out: "PYO",
  member: "MBR",
  subscription: "MEM",
};
