import { isFlagOn } from "#shared/values/flags.ts";
import { sumMoney, toNumber } from "#shared/values/money.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { selectSettings } from "#ui/core/settings/selectors.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import type { RootState } from "#ui/core/store/store.ts";

export interface RewardNote {
  party_id?: number | string | null;
  sale_id?: number | string | null;
  type: string;
  points: number | string;
  notes: string | null;
  created_at: string;
}

/** Only the server keeps reward points. The argument is the party's id. */
export const rewardNotes = querySlice(
  "rewardNotes",
  "RewardNotes/fetchHistory",
  async (partyId: number, { server }) =>
    (await server.get<{ notes?: RewardNote[] }>(`party/${partyId}/reward-notes`)).notes ?? [],
  { logAs: "Error fetching reward notes", failure: "Error fetching reward notes history", watches: ["voucher"] },
);

/** The points earned less those redeemed. */
export function availablePoints(notes: readonly RewardNote[]): number {
  return sumMoney(
    notes.map(({ type, points }) => (type === "credit" ? points : type === "debit" ? -toNumber(points) : 0)),
  );
}

/** What one sale earned its party, and what that party has now. */
export function pointsOfSale(notes: readonly RewardNote[], sale: { id: number; party_id: number | null }) {
  const own = notes.filter((note) => Number(note.party_id) === Number(sale.party_id));
  const earned = own.filter(({ type, sale_id }) => type === "credit" && Number(sale_id) === sale.id);
  return { earned: availablePoints(earned), balance: availablePoints(own) };
}

/** Staff see the points only while the business gives them. */
export const selectShowsRewards = (state: RootState) =>
  isFlagOn(selectSettings(state).rp_enabled) || !selectIsStaff(state);
