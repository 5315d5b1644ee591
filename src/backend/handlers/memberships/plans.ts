import type { Knex } from "knex";
import { checkInterval, planLineOf } from "#shared/memberships/cycles.ts";
import type { PlanRow, SubscriptionItemInput } from "#shared/records/index.ts";

/** The plan that sets a membership's cycles: that of its first plan line. */
export async function requirePlan(
  db: Knex,
  lines: Pick<SubscriptionItemInput, "type" | "product_id">[],
): Promise<PlanRow> {
  const plan = await db<PlanRow>("plan").where("product_id", planLineOf(lines).product_id).first();
  checkInterval(plan);
  return plan;
}
