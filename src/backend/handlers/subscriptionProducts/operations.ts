import type { SubscriptionProductGraph } from "#shared/records/index.ts";
import { Product } from "../../db/models/catalogue.ts";
import { operation } from "../frame/operation.ts";

const DETAILS = "plan, addon, setup_fee";

/** The packages and their children alike. Under `child_products` a child stays listed while it is marked for deletion. */
export const getSubscriptionProducts = operation<void, SubscriptionProductGraph[]>({
  success: "Successfully retrieved sub products",
  failure: "Error while retrieving sub products from db",
  run: (_, { db }) =>
    Product.query(db)
      .where({ is_subscribable: 1, queued_for_delete: 0 })
      .withGraphFetched(`[${DETAILS}, parentProduct, child_products.[${DETAILS}]]`)
      .castTo<SubscriptionProductGraph[]>(),
});
