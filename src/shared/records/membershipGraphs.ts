import type { Amount } from "../values/money.ts";
import type { ProductRow } from "./catalogue.ts";
import type {
  AddonRow,
  BillQueueRow,
  GroupMemberRow,
  MemberRow,
  PlanRow,
  SubscriptionItemRow,
  SubscriptionRow,
  SubscriptionVoucherRow,
} from "./club.ts";
import type { DiscountType, FormNumber } from "./columns.ts";
import type { PartyAddressRow, PartyRow } from "./parties.ts";
import type { SubscriptionProductRecord } from "./productGraphs.ts";
import type { VoucherGraph } from "./voucherGraphs.ts";
import type { PaymentMode, SupplyType, VoucherItemRow, VoucherRow } from "./vouchers.ts";

type Switch = boolean | number;
type FormFields<Row, Name extends keyof Row> = { [Field in Name]?: Row[Field] | FormNumber };

/** A package, or a plan, add-on or setup fee with the details of its kind, as its form sends it. */
export interface SubscriptionProductPayload
  extends Partial<Pick<ProductRow, "code" | "type" | "unit" | "description" | "tax_code" | "sub_type">>,
    FormFields<ProductRow, "parent_product" | "sale_price" | "cost_price" | "hsn" | "created_by" | "updated_by"> {
  name: string;
  is_subscribable?: Switch;
  is_active?: Switch;
  is_tax_included?: Switch;
  custom_attributes?: unknown;
  plan?:
    | (Pick<PlanRow, "interval_unit"> &
        Partial<Pick<PlanRow, "pricing_type">> &
        FormFields<PlanRow, "interval" | "expires_after" | "free_trial_days" | "setup_fee" | "discount_rate">)
    | null;
  addon?: Pick<AddonRow, "type" | "interval_unit"> | null;
  setup_fee?: { is_refundable?: Switch | null } | null;
}

type LineFigure = "price" | "quantity" | "tax_rate" | "tax_total" | "cgst" | "sgst" | "igst" | "cess" | "cess_rate";

export interface SubscriptionItemInput
  extends Partial<Record<LineFigure | "item_discount" | "item_discount_amount", Amount>> {
  type: SubscriptionItemRow["type"];
  product_id: number;
  product_name?: string | null;
  product_code?: string | null;
  unit?: string | null;
  tax_code?: string | null;
  is_tax_included?: Switch | null;
  discount_type?: DiscountType | "" | null;
}

type SaleFigure = `${"tax" | "cgst" | "sgst" | "igst" | "cess"}_total` | "discount" | "discount_amount" | "roundoff";

/** A membership as the sale form sends it. */
export interface SubscriptionPayload extends Partial<Record<SaleFigure, Amount>> {
  party_id: number;
  /** Empty for a group. */
  member_id?: number | null;
  group_members?: (number | { member_id: number } | null)[];
  /** Becomes the member's trainer. An empty one clears it; without the field the trainer stays. */
  trainer_id?: FormNumber;
  /** The package. */
  product_id: number;
  subscription_number?: string | null;
  start_date: string;
  /** In days. */
  expires_after?: number | null;
  dueDays?: FormNumber;
  place_of_supply?: FormNumber;
  /** Read from the tax split when absent. */
  supply_type?: SupplyType;
  subscription_items: SubscriptionItemInput[];
  /** After the group's discount. */
  grand_total: Amount;
  group_membership_discount?: Amount;
  paid_amount?: Amount;
  future_discount?: Switch;
  notes?: string | null;
  created_by?: number | null;
  /** What renewals repeat. Without it they go by the figures of the first bill. */
  closing_terms?: { isRounded: boolean; groupPercent: number };
}

export interface SubscriptionPaymentPayload {
  voucher_id: number;
  amount: Amount;
  party_id?: number | null;
  type?: "payment_in";
  mode?: PaymentMode;
  reference_number?: string | null;
  payment_number?: string | null;
  created_by?: number | null;
  updated_by?: number | null;
}

export type PartyWithAddresses = PartyRow & { party_addresses: PartyAddressRow[] };

export type BillWithLines = VoucherRow & { voucher_items: VoucherItemRow[] };

export interface MembershipLine extends SubscriptionItemRow {
  product: (Omit<SubscriptionProductRecord, "parent_product"> & { parent_product: ProductRow | null }) | null;
}

/** A membership with its package and the people that it is for. */
export interface MembershipHolders extends SubscriptionRow {
  product: ProductRow | null;
  member: MemberRow | null;
  members: GroupMemberRow[];
  member_objects: MemberRow[];
}

export interface MembershipGraph extends MembershipHolders {
  subscription_items: MembershipLine[];
  /** The latest cycle. */
  bill_queue: BillQueueRow | null;
  party: PartyWithAddresses | null;
}

/** With the link to its first bill. */
export interface SubscriptionRecord extends MembershipGraph {
  subscription_voucher: (SubscriptionVoucherRow & { voucher: BillWithLines }) | null;
}

/** With all its bills, oldest first. */
export interface SubscriptionWithBills extends MembershipGraph {
  subscription_voucher: (BillWithLines & Pick<SubscriptionVoucherRow, "group_discount_amount">)[];
}

export interface SubscriptionVoucherRecord extends BillWithLines {
  party: PartyWithAddresses | null;
  subscription_id: number | null;
  voucher_subscription: SubscriptionVoucherRow & { subscription: MembershipHolders | null };
}

/** One bill, with its payments and the products of its lines. */
export interface SubscriptionVoucherDetails extends SubscriptionVoucherRecord {
  voucher_items: VoucherGraph["items"];
  voucher_payments: VoucherGraph["payments"];
}
