import type { VoucherType } from "../documents/voucherTypes.ts";

/**
 * One taxed line of a GSTR-1 section; untaxed lines are in the exempt supplies instead.
 * Amounts are the line's own. In B2CS the amounts of a return or credit note are negative.
 */
export interface Gstr1Line {
  /** The same on all lines of a voucher, whose value must be counted once. */
  voucherId: number;
  is_sample_data: number;
  /** Null for an unregistered party. */
  gstin: string | null;
  /** The party was billed as a consumer, and has a GSTIN by now. */
  has_gstin_since: number;
  partyName: string | null;
  /** The voucher's state code, else the business's own. */
  place_of_supply: number | null;
  sply_ty: "INTRA" | "INTER";
  itemName: string | null;
  quantity: number;
  taxRate: number;
  taxable_value: number;
  igst: number;
  cgst: number;
  sgst: number;
  cess: number;
}

export interface Gstr1InvoiceLine extends Gstr1Line {
  invNo: string | null;
  invDate: string | null;
  invType: VoucherType;
  invoiceValue: number;
  supply_type: string | null;
}

export interface Gstr1NoteLine extends Gstr1Line {
  noteNo: string | null;
  noteDate: string | null;
  noteType: VoucherType;
  noteValue: number;
  supplyType: string | null;
}

/** Sums over lines, less returns and credit notes. */
export interface HsnTotals {
  totalValue: number;
  totalTaxableValue: number;
  totalQuantity: number;
  totalIGST: number;
  totalCGST: number;
  totalSGST: number;
  totalCess: number;
}

/** The supplies of one HSN code at one rate and in one unit. */
export interface Gstr1HsnRow extends HsnTotals {
  /** Stored as a number, so a code such as 0401 has lost its leading zero. Null for the lines without one. */
  hsn: number | null;
  taxRate: number;
  description: string | null;
  /** As the portal spells it; "NA" for services, which have no quantity. */
  unit: string;
  type: "goods" | "service";
  /** The share of registered parties, and of the others; null where there were no such supplies. */
  b2b: HsnTotals | null;
  b2c: HsnTotals | null;
}

export interface Gstr1ExemptRow {
  gstin: string | null;
  supply_type: string | null;
  place_of_supply: number | null;
  taxRate: number;
  taxCode: "GST_ZERO" | "GST_EXEMPT" | "GST_NONE";
  totalValue: number;
  /** The part that was billed without GST, of goods that bear it by now. */
  taxedSince: number;
}

export interface Gstr1ExemptSupplies {
  /** Inter-state, to registered parties. */
  withGSTIN: Gstr1ExemptRow[];
  /** Inter-state, to unregistered parties. */
  withoutGSTIN: Gstr1ExemptRow[];
  intrawithReg: Gstr1ExemptRow[];
  intrawithoutReg: Gstr1ExemptRow[];
}
