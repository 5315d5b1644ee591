/*
 * Builds plans with their days and each day's items from two lookups, whatever the number of
 * plans. Days are fetched by plan, items by day, and both are grouped in memory, so the plans keep
 * their given order.
 */
import type { Knex } from "knex";
import type { PlanDayRow, PlanItemRow, TrainingPlanGraph, TrainingPlanRow } from "#shared/records/index.ts";
import { groupedBy, idsOf, rowsOf } from "../frame/queries/related.ts";

export async function withDays(db: Knex, plans: TrainingPlanRow[]): Promise<TrainingPlanGraph[]> {
  const days = await rowsOf<PlanDayRow>(db, "plan_days", "plan_id", idsOf(plans));
  const itemsOf = groupedBy(await rowsOf<PlanItemRow>(db, "plan_items", "plan_day_id", idsOf(days)), "plan_day_id");
  const daysOf = groupedBy(days, "plan_id");
  return plans.map((plan) => ({
    ...plan,
    plan_days: daysOf(plan.id).map((day) => ({ ...day, training_plan_items: itemsOf(day.id) })),
  }));
}
