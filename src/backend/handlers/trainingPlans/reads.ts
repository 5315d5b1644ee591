import Joi from "joi";
import type { Knex } from "knex";
import { operation } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";
import { withDays } from "./planGraph.ts";

const livePlans = (db: Knex) => db("training_plans").where("queued_for_delete", 0).orderBy("created_at", "desc");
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
