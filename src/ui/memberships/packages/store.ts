import type { SubscriptionProductPayload } from "#shared/records/index.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

interface CountAnswer {
  subscription_counts: { product_id: number; count: number }[];
}

/** The memberships of each package. They are the server's count: without it the last one stays. */
export const membershipCounts = querySlice<CountAnswer["subscription_counts"]>(
  "membershipCounts",
  "plan/fetchCount",
  async (_, { server }) => (await server.get<CountAnswer>("subscription-count")).subscription_counts,
  { logAs: "Error while fetching subscription count", watches: ["subscription"] },
);

// A package is a product, and so is each of its plans, add-ons and fees.

export const createPackageProduct = asyncAction(
  "createSubscriptionItem/create",
  (fields: SubscriptionProductPayload, { getState }) =>
    dataOf(api.createSubscriptionProduct({ subProduct: { ...fields, created_by: selectUserId(getState()) } })),
  { logAs: "Error while creating subscription item", changes: ["catalog_product"] },
);

/** A field that is left out keeps its value. */
export const editPackageProduct = asyncAction(
  "createSubscriptionItem/edit",
  ({ id, fields }: { id: number; fields: Partial<SubscriptionProductPayload> }, { getState }) =>
    dataOf(api.editSubscriptionProduct({ id, subProduct: { ...fields, updated_by: selectUserId(getState()) } })),
  { logAs: "Error while updating subscription item", changes: ["catalog_product"] },
);

export const deletePackageProduct = asyncAction(
  "plan/delete",
  async (id: number) => void (await dataOf(api.deleteSubscriptionProduct({ id }))),
  { logAs: "Error while deleting plan", changes: ["catalog_product"] },
);
