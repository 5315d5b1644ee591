import { createSelector } from "@reduxjs/toolkit";
import { useEffect, useEffectEvent } from "react";
import { voucherRules } from "#shared/documents/voucherTypes.ts";
import { homeStateOf } from "#shared/gst/states.ts";
import type { PartyGraph } from "#shared/records/index.ts";
import { isWalkIn } from "#shared/records/parties.ts";
import { earnsRewards } from "#shared/rewards.ts";
import { cachedTaxList, priceListItems, selectActiveTaxList } from "#ui/catalogue/index.ts";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { fetchSettings } from "#ui/core/settings/actions.ts";
import { selectIsGstEnabled, selectSettings, useSettings } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { useKeptFresh } from "#ui/core/store/keptList.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import type { AppThunk, RootState } from "#ui/core/store/store.ts";
import { availablePoints, rewardNotes } from "#ui/parties/index.ts";
import { type Bill, type BillParty, type BillRules, hasStoredParty, type MemberPricing } from "./bill.ts";
import { billedParty, memberPricing } from "./queries.ts";
import { redemptionOffer } from "./rewards.ts";

export const selectBillRules = createSelector(
  [
    selectActiveTaxList,
    selectIsGstEnabled,
    (state: RootState) => homeStateOf(selectSettings(state)),
    (state: RootState) => priceListItems.select(state),
  ],
  (taxList, isGstEnabled, homeState, items): BillRules => ({ taxList, isGstEnabled, homeState, priceListItems: items }),
);

function customerOf(bill: Bill) {
  const { party, type } = bill;
  return party?.id && !isWalkIn(party) && !hasStoredParty(bill) && voucherRules[type].side === "sales"
    ? party.id
    : skip;
}

/** Reports a stale part of a bill with each drawing until the bill has changed: a counter takes no change during a save. */
function useReport(isStale: boolean, onStale: () => void): void {
  const report = useEffectEvent(onStale);
  useEffect(() => {
    if (isStale) report();
  });
}

interface NewBill {
  party: Pick<BillParty, "id" | "updated_at"> | null;
  stored: object | null;
}

/** Reports when the party of a new bill has been corrected since it was chosen, be it on this screen or at another desk. */
export function usePresentParty({ party, stored }: NewBill, onChange: (present: PartyGraph) => void): void {
  const { id, updated_at } = party ?? {};
  const { data: present } = useQuery(billedParty, id && !isWalkIn(party) && !stored ? { id, updated_at } : skip);
  useReport(present !== undefined && present.updated_at !== updated_at, () => present && onChange(present));
}

/**
 * Looks up the membership of the bill's customer, and reports when the bill's `memberPricing` must change. True until the
 * bill has it.
 */
export function useMemberPricing(bill: Bill, onChange: (pricing: MemberPricing | null) => void): boolean {
  // A credit note gives back what is typed.
  const { data: found, loading } = useQuery(memberPricing, bill.type === "credit_note" ? skip : customerOf(bill));
  const isStale = found !== undefined && found?.discount_rate !== bill.memberPricing?.discount_rate;
  useReport(isStale, () => onChange(found ?? null));
  return isStale || (loading && found === undefined);
}

/**
 * The points that the bill's customer may spend on it. They live on the server: without it there is no offer. One that
 * the bill has taken shrinks with the points, which may have been spent at another desk.
 */
export function useRedemptionOffer(bill: Bill, onChange: (offer: Bill["redemption"]) => void): Bill["redemption"] {
  const settings = useSettings();
  const isOnline = useOnlineStatus();
  const { data, error } = useQuery(
    rewardNotes,
    isOnline && earnsRewards(bill.type, settings) ? customerOf(bill) : skip,
  );
  // Desks that were offline may have spent more than there was.
  const points = data && !error ? Math.max(availablePoints(data), 0) : undefined;
  const { redemption } = bill;
  const isStale = redemption !== null && points !== undefined && points < redemption.availablePoints;
  useReport(isStale, () => redemption && onChange({ ...redemption, availablePoints: points ?? 0 }));
  return redemption ?? redemptionOffer(bill, points ?? 0, settings);
}

/** A failure is logged by the read, and the last settings stay in use. */
const keptSettings = { fetch: (): AppThunk<unknown> => (dispatch) => dispatch(fetchSettings()).catch(() => undefined) };

/** For a screen that bills or prints: another desk may have changed the bank account, say. */
export const useFreshSettings = () => useKeptFresh(keptSettings);

/** The business's rules for a screen that bills. They are read afresh as it opens; the kept ones serve until then. */
export function useBillRules(): BillRules {
  useFreshSettings();
  useKeptFresh(cachedTaxList);
  useKeptFresh(priceListItems);
  return useAppSelector(selectBillRules);
}
