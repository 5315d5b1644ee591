import type { VoucherGraph } from "#shared/records/voucherGraphs.ts";

type Some<Row> = Partial<NonNullable<Row>>;

export interface VoucherMember {
  member_name?: string | null;
  mobile?: string | null;
}

export type VoucherViewLine = Some<Omit<VoucherGraph["items"][number], "product">> & {
  product?: { sub_type?: string | null } | null;
};

/** What an invoice is printed from: a voucher graph, or any part of one. */
export interface VoucherViewRecord
  extends Some<Omit<VoucherGraph, "items" | "charges" | "payments" | "party" | "address" | "metadata">> {
  items?: VoucherViewLine[];
  charges?: Some<VoucherGraph["charges"][number]>[];
  payments?: { amount?: number | null; payment?: { amount?: number | null } | null }[];
  party?: Some<VoucherGraph["party"]> | null;
  address?: Some<VoucherGraph["address"][number]>[];
  metadata?: string | object | null;
  // The view adds these to a membership invoice.
  package?: { name?: string | null; code?: string | null } | null;
  member?: VoucherMember | null;
  groupMembers?: VoucherMember[];
  groupDiscount?: number | null;
  // And these to the invoice of a slot.
  reservation_date?: string | null;
  is_slot_membership_discounted?: number | null;
  membershipPlanName?: string | null;
  // And this for the one layout that prints it.
  rewardPoints?: { earned: number; balance: number };
}
