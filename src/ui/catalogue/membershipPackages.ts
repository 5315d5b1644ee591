import type { SubscriptionProductGraph } from "#shared/records/index.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

export type MembershipPackage = SubscriptionProductGraph;

/** A plan, an add-on or a setup fee. */
export type PackageItem = MembershipPackage["child_products"][number];

/** The packages, each with the items that it still sells. */
export const membershipPackages = querySlice(
  "getPackage",
  "plan/fetchPlan",
  async (): Promise<MembershipPackage[]> =>
    (await dataOf(api.getSubscriptionProducts()))
      .filter((product) => !product.parent_product)
      .map((entry) => ({ ...entry, child_products: entry.child_products.filter((item) => !item.queued_for_delete) })),
  {
    logAs: "Error while fetching plan",
    failure: "Error while fetching plan. Please try again later",
    watches: ["catalog_product"],
  },
);
