import Joi from "joi";
import type { Knex } from "knex";
import type { PlanDayRow, PlanItemRow, TrainingPlanGraph, TrainingPlanRow } from "#shared/records/index.ts";
import { operation } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";
import { groupedBy, rowsOf } from "../frame/queries/related.ts";

const livePlans = (db: Knex) => db("training_plans").where("queued_for_delete", 0).orderBy("created_at", "desc");
const idsOf = (rows: { id: number }[]) => rows.map(({ id }) => id);

async function withDays(db: Knex, plans: TrainingPlanRow[]): Promise<TrainingPlanGraph[]> {
  const days = await rowsOf<PlanDayRow>(db, "plan_days", "plan_id", idsOf(plans));
  const itemsOf = groupedBy(await rowsOf<PlanItemRow>(db, "plan_items", "plan_day_id", idsOf(days)), "plan_day_id");
  const daysOf = groupedBy(days, "plan_id");
  return plans.map((plan) => ({
    ...plan,
    plan_days: daysOf(plan.id).map((day) => ({ ...day, training_plan_items: itemsOf(day.id) })),
  }));
}

const failure = "Unable to retrieve training plans";

export const getTrainingPlan = operation({
  success: "Successfully retrieved training plans",
  failure,
  run: async (_: undefined, { db }) => withDays(db, await livePlans(db)),
});

export const getTrainingPlanbyMember = operation({
  success: "Training plans fetched",
  failure,
  schema: Joi.object({ memberId: idSchema }).unknown().required(),
  async run({ memberId }: { memberId: number }, { db }) {
    const assigned = db("member_assigned_plans").where("member_id", memberId).select("training_plan_id");
    return withDays(db, await livePlans(db).whereIn("id", assigned));
  },
});
