import type { Knex } from "knex";
import { type SoldTerms, soldTermsOf } from "#shared/memberships/soldTerms.ts";
import type { AddonRow, PlanRow, SubscriptionItemInput } from "#shared/records/index.ts";
import { rowsOf } from "../frame/queries/related.ts";

/** What a membership notes of its lines, or else what this terminal's catalogue says of them. */
export async function termsOf(db: Knex, lines: SubscriptionItemInput[], metadata: unknown): Promise<SoldTerms> {
  const ids = lines.map(({ product_id }) => product_id);
  const plans = await rowsOf<PlanRow>(db, "plan", "product_id", ids);
  const addons = await rowsOf<AddonRow>(db, "addon", "product_id", ids);
  return soldTermsOf(lines, metadata, (id) => ({
    plan: plans.find(({ product_id }) => product_id === id),
    addon: addons.find(({ product_id }) => product_id === id),
  }));
}

/** The terms of a sale that is being made. */
export const termsToday = (db: Knex, lines: SubscriptionItemInput[]) => termsOf(db, lines, null);
