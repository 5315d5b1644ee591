/*
 * Creates, edits and deletes training plans, and keeps a plan's file in step with its rows.
 * Creation inserts a bare row and then goes through the same fill as an edit, which replaces
 * columns, days and items and queues the names of what changed. A filled plan holds either days,
 * when is_dynamic is on, or a file, but not both. Leftover files are dropped outside the write,
 * once it has resolved.
 */
import { readFile, stat } from "node:fs/promises";
import Joi from "joi";
import type { Knex } from "knex";
import { daysOf, type PlanDay, planEntries } from "#shared/planDays.ts";
import type { SavedTrainingPlan, TrainingPlanPayload, TrainingPlanRow } from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { changeColumns, itemNames } from "../../db/changedFields.ts";
import { dropPlanFiles, keepPlanFile } from "../../db/planFiles.ts";
import type { Transaction } from "../../db/transaction.ts";
import { operation } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";
import { withDays } from "./planGraph.ts";

/** Far above what a plan's file may weigh: it only keeps a film from being read into memory to be refused. */
const LARGEST_READ = 64 * 1024 * 1024;

const text = Joi.string().allow("", null);
const item = Joi.object({ name: text, description: text, type: Joi.valid("meal", "exercise", null) });

/**
 * Unknown keys are stripped at every level, so the spread of an item into its insert can carry
 * only the columns named here. A null list counts as a missing one.
 */
const planSchema = Joi.object({
  id: idSchema.optional(),
  trainer_id: Joi.number().integer().positive().required().messages({ "*": "A training plan needs a trainer" }),
  title: text,
  type: Joi.valid("diet", "workout", null),
  is_dynamic: Joi.any(),
  pdf_path: text,
  file_content: text,
  plan_days: Joi.array()
    .items(Joi.object({ day_title: text, training_plan_items: Joi.array().items(item).empty(null) }))
    .empty(null),
})
  .prefs({ stripUnknown: { objects: true } })
  .required();

/**
 * Checks the kind and size before reading, so a folder, a missing path or a huge file is refused
 * without loading it.
 */
async function readChosenFile(path: string): Promise<Buffer> {
  const entry = await stat(path).catch(() => null);
  if (!entry?.isFile()) throw new Error("The file could not be read.");
  if (entry.size > LARGEST_READ) throw new Error("File size must be less than 10MB.");
  return readFile(path);
}

/** What a plan's `pdf_path` becomes: the server's address, the path of our own copy, or nothing. */
async function keepFile(db: Knex, id: number, plan: TrainingPlanPayload, storedPath?: string | null): Promise<string> {
  const { file_content, pdf_path } = plan;
  // A plan made of days has no file, even if the payload brings one.
  if (isFlagOn(plan.is_dynamic)) return "";
  // Cuts a prefix such as data:application/pdf;base64, and leaves bare base64 as it is.
  if (file_content) return keepPlanFile(db, id, Buffer.from(file_content.replace(/^data:.*?,/, ""), "base64"));
  // A path that has not changed, or a web address, is kept without reading anything, so a plan can
  // be edited without choosing its file again. No path becomes an empty string.
  if (!pdf_path || pdf_path === storedPath || /^https?:\/\//.test(pdf_path)) return pdf_path ?? "";
  return keepPlanFile(db, id, await readChosenFile(pdf_path));
}

async function replaceDays(db: Knex, plan_id: number, days: TrainingPlanPayload["plan_days"] = []): Promise<void> {
  const stamps = { created_at: nowTimestamp(), updated_at: nowTimestamp() };
  // Items go first, because they are found through the days that the next statement removes.
  await db("plan_items").whereIn("plan_day_id", db("plan_days").select("id").where({ plan_id })).delete();
  await db("plan_days").where({ plan_id }).delete();
  for (const { day_title, training_plan_items = [] } of days) {
    // The insert answers with the new day's id, which its items need, so the days are inserted one
    // by one.
    const [plan_day_id] = await db("plan_days").insert({ plan_id, day_title, ...stamps });
    for (const entry of training_plan_items) await db("plan_items").insert({ ...entry, plan_day_id, ...stamps });
  }
}

/** Another order of the same entries is a change of the whole list. */
function changedDays(before: PlanDay[], after: PlanDay[]): string[] {
  // Swapping Monday and Tuesday may leave no entry changed by name while the JSON differs; then
  // the whole list is reported as plan_days.
  const names = itemNames("plan_days", planEntries(before), planEntries(after));
  return names.length > 0 || JSON.stringify(before) === JSON.stringify(after) ? names : ["plan_days"];
}

/**
 * A plan already queued for deletion is not found here, so it can be neither edited nor deleted
 * again.
 */
const livePlan = (db: Knex, id: number) => db<TrainingPlanRow>("training_plans").where({ id, queued_for_delete: 0 });

/** Replaces all that a stored plan holds. */
async function fill(tx: Transaction, id: number, plan: TrainingPlanPayload): Promise<SavedTrainingPlan> {
  const stored = await livePlan(tx.db, id).first();
  if (!stored) throw new Error("Training plan not found");
  const { trainer_id, title, type } = plan;
  const is_dynamic = Number(isFlagOn(plan.is_dynamic));
  // Needs the path stored before this edit, to tell a newly chosen file from the one already kept.
  const pdf_path = await keepFile(tx.db, id, plan, stored.pdf_path);
  const columns = { trainer_id, title, type, is_dynamic, pdf_path, updated_at: nowTimestamp() };
  const changed = await changeColumns(tx.db, "training_plans", id, columns);
  // Must be read before replaceDays, which deletes the old days; otherwise there would be nothing
  // to compare with.
  const [before] = await withDays(tx.db, [stored]);
  await replaceDays(tx.db, id, is_dynamic ? plan.plan_days : []);
  // Read back from the database, so the answer and the comparison show what was really stored.
  const [after = { ...stored, plan_days: [] }] = await withDays(tx.db, await livePlan(tx.db, id));
  changed.push(...changedDays(daysOf(before), daysOf(after)));
  await tx.queue("training_plan", id, "add", changed);

  const { plan_days, ...row } = after;
  const planDays = plan_days.map(({ training_plan_items, ...day }) => ({
    ...day,
    trainingPlanItems: training_plan_items,
  }));
  return { ...row, planDays };
}

export const createTrainingPlan = operation<TrainingPlanPayload, SavedTrainingPlan>({
  schema: planSchema,
  success: "Training plan added successfully",
  failure: "Unable to add training plan",
  run: (plan, { write }) =>
    write(async (tx) => {
      const id = await tx.nextId();
      // Only a bare row, so that fill finds a plan to replace. It relies on queued_for_delete
      // being 0 by default, since livePlan looks for that.
      await tx.db("training_plans").insert({ id, sync_status: "queued", created_at: nowTimestamp() });
      return fill(tx, id, plan);
    }),
});

export const editTrainingPlan = operation<{ data: TrainingPlanPayload & { id: number } }, SavedTrainingPlan>({
  schema: Joi.object({ data: planSchema.keys({ id: idSchema }) })
    .unknown()
    .required(),
  success: "Training plan updated successfully",
  failure: "Unable to update training plan",
  async run({ data }, { db, write }) {
    const plan = await write((tx) => fill(tx, data.id, data));
    // Runs only after the write has resolved, so a refused edit drops no file. The path now in use
    // is passed along, whereas a deletion passes none.
    await dropPlanFiles(db, plan.id, plan.pdf_path);
    return plan;
  },
});

export const deleteTrainingPlan = operation<number, { id: number }>({
  schema: idSchema,
  success: "Training plan marked for deletion",
  failure: "Unable to delete training plan",
  async run(id, { db, write }) {
    await write(async (tx) => {
      // The update answers with the number of rows it touched; 0 means no live plan, and then
      // nothing is queued.
      if (!(await livePlan(tx.db, id).update({ queued_for_delete: 1 }))) throw new Error("Training plan not found");
      await tx.queue("training_plan", id, "delete", []);
    });
    await dropPlanFiles(db, id);
    return { id };
  },
});
