import { api, dataOf } from "#ui/core/bridge.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import type { MemberPricing } from "./bill.ts";

export async function readVoucher(id: number) {
  const [voucher] = (await dataOf(api.getSalesOrder({ id }))).data;
  if (!voucher) throw new Error("Invoice not found");
  return voucher;
}

const voucherOptions = { logAs: "Error while fetching sales", watches: ["voucher", "payment", "party"] } as const;

/** One stored voucher with all that hangs on it. */
export const storedVoucher = querySlice("storedVoucher", "voucher/fetchById", readVoucher, voucherOptions);

/** Likewise for the edit form. Each opening waits for an answer of its own, so it never starts from an old one. */
export const editedVoucher = querySlice(
  "editedVoucher",
  "voucherEntity/fetchById",
  ({ id }: { id: number; opening: string }) => readVoucher(id),
  voucherOptions,
);

/** The party of a new bill as it is by now. A copy of another state waits for an answer of its own. */
export const billedParty = querySlice(
  "billedParty",
  "getParty/fetchBilled",
  ({ id }: { id: number; updated_at: string | null | undefined }) => dataOf(api.getPartyById(id)),
  { watches: ["party"] },
);

export const memberPricing = querySlice(
  "memberPricing",
  "subscription/member_pricing",
  async (partyId: number): Promise<MemberPricing | null> => {
    // Most parties hold no membership, which the operation answers as a refusal.
    const answer = await api.checkPartyHasMemberPricing({ partyId });
    return answer.success && answer.data.discount_rate > 0 ? { ...answer.data, isApplied: true } : null;
  },
  { logAs: "Failed to check member pricing", watches: ["subscription"] },
);
