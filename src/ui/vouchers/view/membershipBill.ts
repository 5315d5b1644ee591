import type { SubscriptionVoucherRecord } from "#shared/records/index.ts";
import { api } from "#ui/core/bridge.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import type { VoucherViewRecord } from "#ui/invoices/index.ts";

/** One bill with its membership and payments; null for a voucher that is linked to no membership. */
export const membershipBill = querySlice(
  "subscriptionVoucher",
  "getSubscriptionVoucher/fetch",
  async (id: number) => {
    const answer = await api.getSubVoucher({ id });
    if (!Array.isArray(answer)) throw new Error(answer.message);
    return answer[0] ?? null;
  },
  {
    logAs: "Error while fetching subscription voucher",
    watches: ["subscription", "voucher", "payment", "member", "party"],
  },
);

/** Adds what a membership's bill prints beyond other invoices: the package, the members and the group's discount. */
export function withMembership(
  record: VoucherViewRecord,
  bill: Pick<SubscriptionVoucherRecord, "voucher_subscription"> | null | undefined,
): VoucherViewRecord {
  if (!bill) return record;
  const { subscription, group_discount_amount } = bill.voucher_subscription;
  const groupMembers = subscription?.member_objects ?? [];
  return {
    ...record,
    package: subscription?.product,
    groupMembers,
    member: groupMembers.length > 0 ? null : subscription?.member,
    groupDiscount: group_discount_amount ?? 0,
  };
}
