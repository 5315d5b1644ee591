/*
 * Describes the stored rows of vouchers, payments and drafts, as types with no run-time code.
 * Lines, charges, addresses and allocations point to their voucher by `voucher_id`; an allocation
 * also names a payment, so one payment can settle several vouchers and one voucher can take
 * several payments. Graphs, list rows and payloads elsewhere extend these rows or take their keys,
 * so a renamed column changes those shapes too.
 */
import type { PaymentType, VoucherType } from "../documents/voucherTypes.ts";
import type { ProductType } from "./catalogue.ts";
import type { Authors, DiscountType, Flag, JsonText, SyncedRecord, Timestamps } from "./columns.ts";
import type { AddressColumns } from "./parties.ts";

/** Inter-state (`INTR`) or intra-state (`INTRA`), to a registered (`B2B`) or unregistered (`B2C`) buyer. */
export type SupplyType = "INTRB2B" | "INTRB2C" | "INTRAB2B" | "INTRAB2C";

/**
 * Forms may also send an empty text, which a stored payment's `mode` does not admit: there, no
 * mode is null.
 */
export type PaymentMode = "cash" | "upi" | "card";

/**
 * `VoucherFields` turns each key here into an optional amount, so a column of another kind does
 * not belong here.
 */
export interface TaxTotals {
  tax_total: number | null;
  cgst_total: number | null;
  sgst_total: number | null;
  igst_total: number | null;
  cess_total: number | null;
}

export interface VoucherRow extends SyncedRecord, TaxTotals {
  type: VoucherType;
  voucher_number: string;
  voucher_date: string;
  party_id: number | null;
  payment_terms: number | null;
  due_date: string | null;
  subtotal: number | null;
  taxable_value: number | null;
  grand_total: number;
  paid_amount: number | null;
  is_paid: Flag | null;
  is_closed: Flag | null;
  discount: number | null;
  discount_amount: number | null;
  member_discount: number | null;
  roundoff: number | null;
  discount_note: string | null;
  notes: string | null;
  reference: string | null;
  tnc: string | null;
  supply_type: SupplyType | null;
  /** GST state code. */
  place_of_supply: number | null;
  gstin: string | null;
  custom_attributes: JsonText | null;
  is_service: Flag;
  is_subscription: Flag;
  is_slot: Flag;
  is_invoice_preview: Flag;
  payment_info_link: string | null;
  url: string | null;
  synced_at: string | null;
  deleted_at: string | null;
}

/**
 * `ChargePayload` makes an amount of each key except `tax_code`, so another text column would need
 * the same exception.
 */
export interface LineTax {
  tax_code: string | null;
  tax_rate: number | null;
  cgst: number | null;
  sgst: number | null;
  igst: number | null;
  cess_rate: number | null;
  cess: number | null;
  tax_total: number | null;
  net_total: number | null;
}

/**
 * A line has its own name and price, so it stays readable when `product_id` is null.
 */
export interface VoucherItemRow extends LineTax, Timestamps {
  id: number;
  voucher_id: number;
  product_id: number | null;
  warehouse_id: number | null;
  product_name: string;
  product_code: string | null;
  unit: string | null;
  hsn: number | string | null;
  exp_date: string | null;
  mfg_date: string | null;
  item_price: number;
  quantity: number;
  item_discount: number | null;
  item_discount_amount: number | null;
  discount_type: DiscountType | null;
  subtotal: number | null;
  taxable_value: number | null;
  grand_total: number | null;
  is_tax_included: Flag | null;
  type: ProductType | null;
}

export interface VoucherChargeRow extends LineTax, Timestamps {
  id: number;
  voucher_id: number;
  charge_type: string;
  charge_value: number | null;
}

export interface VoucherAddressRow extends AddressColumns, Timestamps, Authors {
  id: number;
  voucher_id: number;
  party_id: number | null;
  type: "billing" | "shipping" | null;
}

/** The part of a payment that is allocated to a voucher. */
export interface VoucherPaymentRow extends Timestamps, Authors {
  id: number;
  voucher_id: number;
  payment_id: number;
  /**
   * Of a payment of 500 with allocations of 300 and 150, 50 settles no voucher.
   */
  amount: number;
}

export interface PaymentRow extends SyncedRecord {
  payment_number: string;
  type: PaymentType;
  party_id: number | null;
  amount: number;
  mode: PaymentMode | null;
  payment_date: string | null;
  balance: number | null;
  status: "open" | "close" | null;
  reference_number: string | null;
  custom_attributes: JsonText | null;
}

/**
 * Its `id` is text; a save passes it as `draftId` to remove the draft in the same commit.
 */
export interface VoucherDraftRow {
  id: string;
  user_id: number | null;
  terminal_id: string | null;
  voucher_type: string;
  payload: JsonText;
  status: string;
  payment_intent: JsonText | null;
  created_at: string;
  updated_at: string;
}
