/*
 * Answers the terminal's questions about training plans: all of them, those assigned to a member,
 * or the file of one. The three start from the same query of live plans, newest first, and the two
 * lists pass their rows through withDays to gain days and items.
 */
import { readFile } from "node:fs/promises";
import Joi from "joi";
import type { Knex } from "knex";
import { judgeFile } from "#shared/files/formats.ts";
import { planFilePath } from "../../db/planFiles.ts";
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
    // Not awaited on purpose: the query is nested into the next one as a subselect, so the ids
    // never travel through the program.
    const assigned = db("member_assigned_plans").where("member_id", memberId).select("training_plan_id");
    return withDays(db, await livePlans(db).whereIn("id", assigned));
  },
});

/** The data folder's copy of a plan's file, in base64. Whatever the plan's path says, no other file is read. */
export const getTrainingPlanFile = operation({
  success: "Training plan file fetched",
  failure,
  schema: Joi.object({ id: idSchema }).required(),
  async run({ id }: { id: number }, { db }) {
    const plan = await livePlans(db).where({ id }).first("pdf_path");
    // An unknown plan or an unreadable file does not throw here. It becomes an empty path or empty
    // content, and judgeFile decides on that as on any other content.
    const content = await readFile(planFilePath(db, plan?.pdf_path ?? "")).catch(() => Buffer.alloc(0));
    const verdict = judgeFile(content, "trainingPlan");
    if ("fault" in verdict) throw new Error("The file could not be read.");
    return { content: content.toString("base64"), format: verdict.format };
  },
});
