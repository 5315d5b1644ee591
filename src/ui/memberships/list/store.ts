/*
 * Reads memberships through the bridge into query slices and carries out two changes, cancelling
 * and reactivating. Rows for the lists arrive packed and are unpacked here, while a single
 * membership comes with its bills. A change goes to the server first and then to the local api,
 * and it names "subscription" as changed, which each query here watches.
 */
import { unpackRows } from "#shared/bridge/packedRows.ts";
import type { SubscriptionWithBills } from "#shared/records/index.ts";
import { type ApiArgs, api, dataOf } from "#ui/core/bridge.ts";
import { selectSettings } from "#ui/core/settings/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

const watches = ["subscription", "voucher", "payment", "member", "party", "catalog_product"] as const;
const logAs = "Error while fetching subscription data";

export const readMembershipRows = async (filter?: ApiArgs<"getMembershipRows">) =>
  unpackRows(await dataOf(api.getMembershipRows(filter)));

/** Every membership as a light row, newest first. */
export const membershipList = querySlice("subscription", "subscription/fetch", () => readMembershipRows(), {
  logAs,
  watches,
  cached: true,
});

/** Those that a member holds, alone or in a group. */
export const memberMemberships = querySlice(
  "memberSubscriptions",
  "subscription/member_subs",
  (memberId: number) => readMembershipRows({ memberId }),
  {
    logAs: "Error while getting member subscription",
    failure: "Error while fetching member based Subscription data. Please try again later",
    watches,
  },
);

export async function readMembership(id: number): Promise<SubscriptionWithBills> {
  const [membership] = (await dataOf(api.getSubscriptionData({ id }))).data;
  // An empty result becomes an error, so callers need not handle a missing membership.
  if (!membership) throw new Error("Subscription not found");
  return membership;
}

/** The membership that is on show or being edited. */
export const shownMembership = querySlice("shownSubscription", "subscription/fetchById", readMembership, {
  logAs,
  watches,
});

export const membershipMetrics = querySlice(
  "subscriptionMetrics",
  "subscriptionMetrics/fetch",
  async () => {
    const metrics = await dataOf(api.getMetrics({ scope: "subscription" }));
    // The scope check narrows the type to the subscription metrics. Another scope gives undefined,
    // which the summary strip shows as dashes.
    return metrics.scope === "subscription" ? metrics : undefined;
  },
  { watches: ["subscription", "voucher", "payment"] },
);

// The server decides both changes, and only then does this terminal follow. Nothing is queued.

const changes = ["subscription"] as const;

/**
 * A null, empty or otherwise falsy answer throws, which stops the action before its local step.
 */
function requireAcceptance(answer: unknown): void {
  if (!answer) throw new Error("The server's answer was empty");
}

export const cancelMembership = asyncAction(
  "subscriptionCancell/delete",
  async (id: number, { server }) => {
    requireAcceptance(await server.delete(`subscriptions/subscription-cancell/${id}`));
    // Reached only once the server has answered; if that call throws, this step is skipped and the
    // local record is not cancelled.
    await dataOf(api.subscriptionCancellation(id));
  },
  { logAs: "Error while deleting subscription cancel", changes },
);

export const reactivateMembership = asyncAction(
  "subscriptionReactive/put",
  async (id: number, { server, getState }) => {
    requireAcceptance(await server.put(`subscriptions/subscription-activation/${id}`));
    // The due days are read from the store when the action gets here, so the local step uses the
    // settings of that moment.
    await dataOf(api.subscriptionActivation({ subscriptionId: id, dueDays: selectSettings(getState()).due_days }));
  },
  { logAs: "Error while updating subscription reactivation", changes },
);
