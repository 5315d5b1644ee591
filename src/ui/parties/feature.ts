import type { Feature } from "#ui/core/routing/feature.ts";
import { partyProfileInfo, partySalesTotal } from "./details/figures.ts";
import { rewardNotes } from "./details/rewards.ts";
import { partyList, shownParty } from "./directory/store.ts";

export const parties: Feature = {
  slices: [partyList, shownParty, partyProfileInfo, partySalesTotal, rewardNotes],
};
