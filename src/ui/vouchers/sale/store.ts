import { createSelector } from "@reduxjs/toolkit";
import { useEffect, useEffectEvent } from "react";
import { type Amount, toNumber } from "#shared/money.ts";
import { voucherRules } from "#shared/voucherTypes.ts";
import { priceListItems, selectActiveTaxList } from "#ui/catalogue/index.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { selectIsGstEnabled, selectSettings, useSettings } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { querySlice, skip, useQuery } from "#ui/core/store/querySlice.ts";
import type { RootState } from "#ui/core/store/store.ts";
import { type Bill, type BillRules, isWalkIn, type MemberPricing } from "./bill.ts";
import { earnsRewards, pointsBalance, redemptionOffer } from "./rewards.ts";

const selectBillRules = createSelector(
  [
    selectActiveTaxList,
    selectIsGstEnabled,
    (state: RootState) => toNumber(selectSettings(state).place_of_supply) || null,
    (state: RootState) => priceListItems.select(state),
  ],
  (taxList, isGstEnabled, homeState, items): BillRules => ({ taxList, isGstEnabled, homeState, priceListItems: items }),
);

/** One stored voucher with all that hangs on it. */
export const storedVoucher = querySlice(
  "storedVoucher",
  "voucher/fetchById",
  async (id: number) => {
    const [voucher] = (await dataOf(api.getSalesOrder({ id }))).data;
    if (!voucher) throw new Error("Invoice not found");
    return voucher;
  },
  { logAs: "Error while fetching sales", watches: ["voucher", "payment", "party"] },
);

export const memberPricing = querySlice(
  "memberPricing",
  "subscription/member_pricing",
  async (partyId: number) => {
    // Most parties hold no membership, which the operation answers as a refusal.
    const answer = await api.checkPartyHasMemberPricing({ partyId });
    return answer.success && answer.data.discount_rate > 0 ? answer.data : null;
  },
  { logAs: "Failed to check member pricing", watches: ["subscription"] },
);

export const rewardBalance = querySlice(
  "rewardBalance",
  "RewardNotes/fetchBalance",
  async (partyId: number, { server }) => {
    const answer = await server.get<{ notes?: { type: string; points: Amount }[] }>(`party/${partyId}/reward-notes`);
    return pointsBalance(answer.notes ?? []);
  },
  { logAs: "Error fetching reward notes", watches: ["voucher"] },
);

const customerOf = ({ party, type, stored }: Bill) =>
  party?.id && !isWalkIn(party) && !stored && voucherRules[type].side === "sales" ? party.id : skip;

/** Looks up the membership of the bill's customer, and reports when the bill's `memberPricing` must change. */
export function useMemberPricing(bill: Bill, onChange: (pricing: MemberPricing | null) => void): void {
  const { data: found } = useQuery(memberPricing, customerOf(bill));
  const isStale = found !== undefined && found?.discount_rate !== bill.memberPricing?.discount_rate;
  const report = useEffectEvent(() => onChange(found ? { ...found, isApplied: true } : null));
  useEffect(() => {
    if (isStale) report();
  }, [isStale]);
}

/** The points that the bill's customer may spend on it. They live on the server: without it there is no offer. */
export function useRedemptionOffer(bill: Bill): Bill["redemption"] {
  const settings = useSettings();
  const isOnline = useOnlineStatus();
  const { data, error } = useQuery(
    rewardBalance,
    isOnline && earnsRewards(bill.type, settings) ? customerOf(bill) : skip,
  );
  return bill.redemption ?? redemptionOffer(bill, error ? 0 : (data ?? 0), settings);
}

export const useBillRules = () => useAppSelector(selectBillRules);
