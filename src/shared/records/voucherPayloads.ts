import type { PaymentType, VoucherType } from "../documents/voucherTypes.ts";
import type { CartItem, LineFigures } from "../gst/voucherLine.ts";
import type { Amount } from "../values/money.ts";
import type { Authors, DiscountType, Timestamps } from "./columns.ts";
import type { PartyAddressRow, PartyRow } from "./parties.ts";
import type { LineTax, PaymentMode, SupplyType, TaxTotals, VoucherRow } from "./vouchers.ts";

type Amounts<Name extends string> = { [Field in Name]?: Amount };
type Stamps = Partial<Authors & Timestamps>;

/** A line whose `product_id` is left out or the empty text makes a new product. */
export type VoucherLinePayload = Omit<CartItem, "product_id" | "warehouse_id"> &
  Amounts<Exclude<keyof LineFigures, keyof CartItem>> & {
    product_id?: number | string;
    warehouse_id?: number;
    voucher_id?: number | null;
  };

export interface ChargePayload extends Amounts<Exclude<keyof LineTax, "tax_code"> | "charge_value"> {
  charge_type: string;
  tax_code?: string | null;
}

/** Stored only when its `address` is not blank. */
export interface AddressPayload extends Amounts<"id" | "party_id" | "state" | "pincode">, Stamps {
  label?: string | null;
  name?: string | null;
  phone_number?: string | null;
  address?: string | null;
  city?: string | null;
}

/** How the money that comes with a voucher was paid. The amount that counts is the voucher's `paid_amount`. */
interface PaymentTerms extends Amounts<"amount" | "party_id" | "payment_number" | "totalReceivedAmount"> {
  type?: PaymentType | null;
  mode?: PaymentMode | "" | null;
  reference_number?: string | null;
}

type VoucherFigure = keyof TaxTotals | "subtotal" | "taxable_value" | "roundoff" | "payment_terms" | "place_of_supply";

/** The columns of a voucher as a form sends them. */
export interface VoucherFields
  extends Amounts<VoucherFigure>,
    Stamps,
    Partial<Pick<VoucherRow, "due_date" | "notes" | "reference" | "tnc" | "gstin" | "discount_note" | "is_closed">> {
  type: VoucherType;
  voucher_number?: string;
  voucher_date?: string;
  grand_total: number | string;
  /** The amount received with this save or edit alone. */
  paid_amount?: Amount;
  is_paid?: boolean | number | null;
  supply_type?: SupplyType | "" | null;
  custom_attributes?: unknown;
}

/** A whole voucher as the screens send it. The back end refuses keys that it does not know. */
export interface SaleOrderPayload extends VoucherFields {
  discount: number | string;
  discount_amount: number | string;
  member_discount: number | string;
  metadata?: { has_shipping?: boolean; order_discount_type?: DiscountType } | null;
  /** Only `id`, `name` and `phone_number` are read. A party that is not stored becomes a new customer. */
  party: Partial<PartyRow> & { party_addresses?: PartyAddressRow[] };
  items: VoucherLinePayload[];
  addresses: { billing?: AddressPayload; shipping?: AddressPayload };
  charges?: ChargePayload[];
  payment?: PaymentTerms;
}

/** Without `items`, the stored lines, addresses and charges stay. */
export type EditOrderPayload = Omit<SaleOrderPayload, "items" | "addresses"> &
  Partial<Pick<SaleOrderPayload, "items" | "addresses">> & { id: number };

export interface LoyaltyPoints {
  rewardPoints?: number;
  redeemedPoints?: number;
}

export interface SaveSalesOrderRequest extends LoyaltyPoints {
  saleOrder: SaleOrderPayload;
  isInvoicePreview?: boolean;
  /** The screen's draft, removed in the same commit. */
  draftId?: string | null;
  /** The quote, proforma invoice or purchase order that this voucher closes. */
  conversionSourceId?: number | string | null;
}

/** A bill of the quick-bill screen. A customer typed in at the counter has no `id`. */
export interface PosOrder extends VoucherFields {
  party: Partial<Pick<PartyRow, "id" | "name" | "phone_number" | "type">>;
  items: (Omit<VoucherLinePayload, "product_id"> & { product_id?: number | null })[];
  charges: ChargePayload;
  payment: PaymentTerms;
}

/** A payment taken on a stored voucher. It is dated now, in the signed-in user's name. */
export interface VoucherPaymentRequest extends LoyaltyPoints {
  /** The voucher. */
  id: number;
  /** The amount of this payment alone. */
  paid_amount: number | string;
  mode?: PaymentMode | "" | null;
  reference_number?: string | null;
}

/** The part of a party's payment that goes to the voucher `id`. */
export interface PaymentAllocation {
  id: number;
  amount: number;
  /** The check of a new payment demands it; an edit does not. */
  queued_for_delete?: number;
}

export interface PaymentRecord extends Partial<Timestamps> {
  payment_number?: string;
  type: PaymentType;
  party_id: number;
  /** As typed: the check of a new payment refuses a number. */
  amount: string;
  mode: PaymentMode | "";
  status?: "open" | "close" | null;
  balance?: number;
  reference_number?: string | null;
  /** YYYY-MM-DD; today by default. */
  payment_date?: string | null;
  custom_attributes?: unknown;
  created_by: number;
  updated_by: number;
  selectedVoucher: PaymentAllocation[];
}

/** `selectedVoucher` replaces all stored allocations. */
export interface EditPaymentRecord extends Omit<PaymentRecord, "amount" | "created_by"> {
  id: number;
  amount: number | string;
}

export interface PaymentIntent extends Amounts<"amount"> {
  reference_number?: string | null;
  mode?: string | null;
  reconciliation_status?: string | null;
  reconciled_at?: string;
}
