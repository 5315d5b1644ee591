import type { Knex } from "knex";
import { type SoldTerms, soldTermsOf } from "#shared/memberships/soldTerms.ts";
import type { AddonRow, PlanRow, SubscriptionItemInput } from "#shared/records/index.ts";
import { rowsOf } from "../frame/queries/related.ts";

/** What this terminal's catalogue says of the lines of a sale. */
export async function termsToday(db: Knex, lines: SubscriptionItemInput[]): Promise<SoldTerms> {
  const ids = lines.map(({ product_id }) => product_id);
  const plans = await rowsOf<PlanRow>(db, "plan", "product_id", ids);
  const addons = await rowsOf<AddonRow>(db, "addon", "product_id", ids);
  return soldTermsOf(lines, null, (id) => ({
    plan: plans.find(({ product_id }) => product_id === id),
    addon: addons.find(({ product_id }) => product_id === id),
  }));
}
