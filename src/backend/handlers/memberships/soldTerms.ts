import type { Knex } from "knex";
import { type SoldTerms, soldTermsOf } from "#shared/memberships/soldTerms.ts";
import type { AddonRow, PlanRow, ProductRow, SubscriptionItemInput } from "#shared/records/index.ts";
import { groupedBy, lookUp, rowsOf } from "../frame/queries/related.ts";

type Lines = readonly SubscriptionItemInput[];

/**
 * Reads the catalogue's terms for the lines of any number of memberships. The function that it answers gives the terms
 * of one membership: what that notes of its lines, or else what this terminal's catalogue says of them.
 */
export async function readTerms(db: Knex, allLines: Lines): Promise<(lines: Lines, metadata: unknown) => SoldTerms> {
  const ids = allLines.map(({ product_id }) => product_id);
  const plansOf = groupedBy(await rowsOf<PlanRow>(db, "plan", "product_id", ids), "product_id");
  const addonsOf = groupedBy(await rowsOf<AddonRow>(db, "addon", "product_id", ids), "product_id");
  const productOf = await lookUp<ProductRow>(db, "catalog_product", ids);
  return (lines, metadata) =>
    soldTermsOf(lines, metadata, (id) => ({ ...productOf(id), plan: plansOf(id)[0], addon: addonsOf(id)[0] }));
}

/** The terms of a sale that is being made. */
export const termsToday = async (db: Knex, lines: Lines) => (await readTerms(db, lines))(lines, null);
