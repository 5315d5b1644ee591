import { api, dataOf } from "#ui/core/bridge.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

/** The membership whose details or form are open. */
export const shownMembership = querySlice(
  "shownMembership",
  "subscription/fetchById",
  async (id: number) => {
    const [membership] = (await dataOf(api.getSubscriptionData({ id }))).data;
    if (!membership) throw new Error("Membership not found");
    return membership;
  },
  { logAs: "Error while fetching subscription", watches: ["subscription", "member", "party", "voucher", "payment"] },
);
