import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { formatDate, type StoredDate } from "#shared/time/dates.ts";
import { subtractMoney, sumMoney } from "#shared/values/money.ts";
import type { AdjustmentKey, BankAccount, Invoice, InvoiceLine, InvoiceTotals } from "./invoice.ts";

export type Detail = readonly [label: string, value: string];

export function filled(details: Detail[]): Detail[] {
  return details.filter(([, value]) => value);
}

const dateLabels: Record<Exclude<VoucherType, "sales_invoice">, string> = {
  proforma_invoice: "Invoice Date",
  sales_return: "Return Date",
  purchase_return: "Return Date",
  quote: "Quotation Date",
  credit_note: "Credit Note Date",
  debit_note: "Debit Note Date",
  purchase_invoice: "Purchase Date",
  purchase_order: "PO Date",
};

const dateWording = { sale: "Invoice Date", due: "Due Date", expiry: "Expiry Date", reservation: "Reservation Date" };

export function printedDate(date: StoredDate, pattern = "DD-MM-YYYY"): string {
  return formatDate(date, pattern) || "-";
}

const expires = (type: VoucherType) => type === "quote" || type === "purchase_order";

/** Offers, orders and purchases always name their last day; a sale does so while a rupee or more is owed. */
export function printsDueDate({ type, totals }: Invoice): boolean {
  if (type === "sales_invoice") return totals.balance >= 1;
  return expires(type) || type === "proforma_invoice" || type === "purchase_invoice";
}

/** What stands under a voucher's number: its reference, its date, and its last day and its reservation date if any. */
export function detailsUnderNumber(
  invoice: Invoice,
  pattern: string,
  ownWording?: Partial<typeof dateWording>,
): Detail[] {
  const { type } = invoice;
  const wording = { ...dateWording, ...ownWording };
  const dates: [string, StoredDate][] = [[type === "sales_invoice" ? wording.sale : dateLabels[type], invoice.date]];
  if (printsDueDate(invoice)) dates.push([expires(type) ? wording.expiry : wording.due, invoice.dueDate]);
  if (invoice.isSlot) dates.push([wording.reservation, invoice.reservationDate]);
  return [
    ...filled([["Reference", invoice.reference]]),
    ...dates.map(([label, date]): Detail => [label, printedDate(date, pattern)]),
  ];
}

/** With `keepBlanks` every row but the holder's stands even when it is empty. */
export function bankDetails(account: BankAccount, { keepBlanks = false } = {}): Detail[] {
  const holder: Detail = ["Name", account.holder];
  const rest: Detail[] = [
    ["Account No", account.number],
    ["IFSC", account.ifsc],
    ["Bank", account.bank],
    ["Branch", account.branch],
  ];
  const set = filled([holder, ...rest]);
  return keepBlanks && set.length > 0 ? [...filled([holder]), ...rest] : set;
}

/** The holder's name alone is not an account. */
export function hasAccount({ number, ifsc, bank, branch }: BankAccount): boolean {
  return Boolean(number || ifsc || bank || branch);
}

export interface ChargedTax {
  key: "cgst" | "sgst" | "igst";
  name: string;
  /** Its share of a line's rate. */
  rateOf(line: InvoiceLine): number;
}

/** IGST, or CGST and SGST. What was charged decides, since the business may have moved since. */
export function chargedTaxes({ totals }: Invoice, isInterState = totals.igst > 0): ChargedTax[] {
  const keys = isInterState ? (["igst"] as const) : (["cgst", "sgst"] as const);
  return keys.map((key) => ({ key, name: key.toUpperCase(), rateOf: (line) => line.taxRate / keys.length }));
}

/** `taxRounding` for rows that show GST as one figure, which may differ by some paise from CGST and SGST together. */
export function wholeTaxRounding({ taxRounding, cgst, sgst, igst, tax }: InvoiceTotals): number {
  return sumMoney([taxRounding, cgst, sgst, igst, -tax]);
}

export interface TotalsRow {
  key: string;
  label: string;
  amount: number;
}

/** What has settled the total. A cancelled bill was set off against its credit note as far as no money came in. */
export function settledRows({ totals }: Invoice, received: string, setOff = "Set Off"): TotalsRow[] {
  const rows = [{ key: "received", label: received, amount: subtractMoney(totals.paid, totals.setOff) }];
  return totals.setOff > 0 ? [...rows, { key: "setOff", label: setOff, amount: totals.setOff }] : rows;
}

const adjustmentLabels: Record<AdjustmentKey, string> = {
  slotDiscount: "Discount",
  cgst: "CGST",
  sgst: "SGST",
  igst: "IGST",
  cess: "CESS",
  charges: "Additional Charges",
  roundOff: "Round Off",
  memberDiscount: "Member Discount",
  groupDiscount: "Group Discount",
  discount: "Discount",
  otherDeductions: "Other Deductions",
};

export interface AdjustmentWording {
  /** The rows to print, in order; all that follow the taxable value unless given. */
  order?: AdjustmentKey[];
  /** Which labels are written in capitals. */
  capitals?: AdjustmentKey[] | "all";
}

/** One row for each tax, charge and discount that is not 0. */
export function adjustmentRows(invoice: Invoice, { order, capitals = [] }: AdjustmentWording = {}): TotalsRow[] {
  const { discountPercent, taxRounding } = invoice.totals;
  const keys = order ?? (Object.keys(adjustmentLabels) as AdjustmentKey[]).filter((key) => key !== "slotDiscount");
  const adjustments = { ...invoice.totals.adjustments };
  // CGST and SGST are each rounded, so rows that list them miss the total by some paise. The round-off takes these in.
  if (keys.includes("cgst")) adjustments.roundOff = sumMoney([adjustments.roundOff, taxRounding]);
  const labelOf = (key: AdjustmentKey) => {
    if (key === "slotDiscount" && invoice.coveringPlan) return `${invoice.coveringPlan} Discount (100%)`;
    const label = key === "discount" ? `${adjustmentLabels[key]} (${discountPercent}%)` : adjustmentLabels[key];
    return capitals === "all" || capitals.includes(key) ? label.toUpperCase() : label;
  };
  return keys
    .filter((key) => adjustments[key] !== 0)
    .map((key) => ({ key, label: labelOf(key), amount: adjustments[key] }));
}

/** The taxable value. A booking's discount comes off before tax, so the gross value and that discount lead up to it. */
export function taxableRows(invoice: Invoice, label: string, { capitals }: AdjustmentWording = {}): TotalsRow[] {
  const taxable = { key: "taxable", label, amount: invoice.totals.taxable };
  const [discount] = adjustmentRows(invoice, { order: ["slotDiscount"], capitals });
  if (!discount) return [taxable];
  const amount = subtractMoney(taxable.amount, discount.amount);
  return [{ key: "gross", label: capitals === "all" ? "GROSS VALUE" : "Gross Value", amount }, discount, taxable];
}
