import type { PaymentStatus, VoucherType } from "#shared/documents/voucherTypes.ts";
import type { StoredDate } from "#shared/time/dates.ts";

// What the themes draw. A text that is not set is empty and an amount that is not set is 0.

export interface Place {
  code: string;
  name: string;
}

export interface Address {
  name: string;
  street: string;
  city: string;
  state: Place;
  pincode: string;
  phone: string;
}

/** Who a bill or its goods are addressed to. */
export interface Recipient extends Address {
  /** The name in the address of a bill, where it is not the party's own. */
  contact: string;
}

export interface TaxIds {
  gstin: string;
  pan: string;
}

export interface BankAccount {
  holder: string;
  number: string;
  ifsc: string;
  bank: string;
  branch: string;
}

export interface Member {
  name: string;
  mobile: string;
}

export interface TaxFigures {
  taxable: number;
  cgst: number;
  sgst: number;
  igst: number;
  /** GST without cess. */
  tax: number;
  cess: number;
}

export interface InvoiceLine extends TaxFigures {
  serial: number;
  name: string;
  code: string;
  hsn: string;
  /** "Plan", "Addon" or "Setup Fee" on a membership line. */
  kind: string;
  quantity: number;
  unit: string;
  price: number;
  discountPercent: number;
  discount: number;
  taxRate: number;
  cessRate: number;
  total: number;
}

/** What leads from the taxable value to the grand total. */
export type AdjustmentKey =
  /** Unlike the others, it has come off the lines and the taxable value already. */
  | "slotDiscount"
  | "cgst"
  | "sgst"
  | "igst"
  | "cess"
  | "charges"
  | "roundOff"
  | "memberDiscount"
  | "groupDiscount"
  | "discount"
  | "otherDeductions";

export interface InvoiceTotals extends TaxFigures {
  quantity: number;
  /** The foot of the discount column. */
  discount: number;
  discountPercent: number;
  /** The foot of the amount column. */
  lines: number;
  /** Signed: deductions are below 0. */
  adjustments: Record<AdjustmentKey, number>;
  /** The paise by which the lines exceed their taxable values and taxes, each of which was rounded on its own. */
  taxRounding: number;
  grand: number;
  paid: number;
  /** The part of `paid` that no money settled but a credit note. */
  setOff: number;
  balance: number;
}

/** PNG or JPEG pictures as data URLs, so that drawing fetches nothing. */
export interface InvoicePictures {
  logo?: string;
  signature?: string;
  /** Stands in for the code of a UPI id. */
  paymentCode?: string;
}

export interface Invoice {
  type: VoucherType;
  /** What the document is. Empty for a tax invoice, which each theme heads in its own way. */
  title: string;
  number: string;
  reference: string;
  date: StoredDate;
  dueDate: StoredDate;
  reservationDate: StoredDate;
  status: PaymentStatus;
  isPurchase: boolean;
  isMembership: boolean;
  isSlot: boolean;
  business: Address & TaxIds;
  placeOfSupply: Place;
  party: TaxIds & { phone: string; placeOfSupply: Place };
  billTo: Recipient;
  shipTo: Recipient | null;
  members: Member[];
  member: Member | null;
  membershipPackage: { name: string; code: string } | null;
  /** The membership plan that made a slot free of charge. */
  coveringPlan: string;
  attributes: { name: string; value: string }[];
  lines: InvoiceLine[];
  /** Whether some line is discounted by a percentage, and whether by anything at all. */
  lineDiscounts: { percent: boolean; any: boolean };
  /** The additional charges one by one; the totals hold their sum. */
  charges: { name: string; amount: number }[];
  totals: InvoiceTotals;
  /** What this sale earned and what the party has now; null while the server has not told. */
  rewardPoints: { earned: number; balance: number } | null;
  currency: string;
  account: BankAccount;
  upiId: string;
  terms: string;
  notes: string;
  /** The notes of the business settings, which some themes print when the voucher has none. */
  standingNotes: string;
  accent: string;
  tint: string;
  pictures: InvoicePictures;
}
