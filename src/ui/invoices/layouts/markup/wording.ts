/*
 * Keeps the English heading and field labels of each voucher type in one table, and builds from it
 * the label and value pairs that stand under a voucher's number. The table holds plain English;
 * `wordedDetails` translates the labels it takes from there when it is called.
 */
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { translate } from "#ui/i18n/index.ts";
import type { Invoice } from "../../model/invoice.ts";
import { type Detail, printedDate, printsDueDate } from "../../model/rows.ts";

export const documentLabels: Record<VoucherType, { heading: string; number: string; date: string; due?: string }> = {
  sales_invoice: { heading: "TAX INVOICE", number: "Invoice No", date: "Invoice Date", due: "Due Date" },
  proforma_invoice: { heading: "PROFORMA INVOICE", number: "Invoice No", date: "Invoice Date", due: "Due Date" },
  sales_return: { heading: "SALES RETURN", number: "Return No", date: "Return Date" },
  credit_note: { heading: "CREDIT NOTE", number: "Credit Note No", date: "Credit Note Date" },
  quote: { heading: "QUOTATION", number: "Quotation No", date: "Quotation Date", due: "Expiry Date" },
  purchase_invoice: { heading: "PURCHASE", number: "Purchase No", date: "Purchase Date", due: "Due Date" },
  purchase_return: { heading: "PURCHASE RETURN", number: "Return No", date: "Return Date" },
  purchase_order: { heading: "PURCHASE ORDER", number: "PO No", date: "PO Date", due: "Expiry Date" },
  debit_note: { heading: "DEBIT NOTE", number: "Debit Note No", date: "Debit Note Date" },
};

/** What stands under a voucher's number: its reference, its date, and its last day where one applies. */
export function wordedDetails(invoice: Invoice, saleDateLabel?: string): Detail[] {
  const { date, due } = documentLabels[invoice.type];
  // A label from the caller replaces the date label of a sales invoice only, and is used as given,
  // without translation. An empty one falls back to the table.
  const dateLabel = (invoice.type === "sales_invoice" && saleDateLabel) || translate(date);
  const details: Detail[] = [
    [translate("Reference"), invoice.reference],
    [dateLabel, printedDate(invoice.date)],
  ];
  // A type without a `due` label, such as `credit_note`, never gets this pair, whatever due date
  // it carries.
  if (due && printsDueDate(invoice)) details.push([translate(due), printedDate(invoice.dueDate)]);
  return details;
}
