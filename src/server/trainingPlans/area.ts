/*
 * Serves two routes for training plans: one replaces the days of a plan, the other draws the plan
 * as a PDF. Both load the plan through the same check first, so an unknown plan or one kept as a
 * file goes no further. An edit then passes the comparison with the stored days before it is saved
 * through the books, while the PDF route only reads.
 */
import { z } from "zod";
import { mediaTypes } from "#shared/files/formats.ts";
import type { TrainingPlanGraph } from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import type { Area } from "../frame/area.ts";
import { changeBooks } from "../frame/books/books.ts";
import { readRecord } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { optionalText } from "../frame/fields.ts";
import { conflict, invalid, notFound, validate } from "../frame/refusal.ts";
import { businessRoute } from "../frame/route.ts";
import { readSetting } from "../settings/settings.ts";
import { drawPlan } from "./planPdf.ts";

const needs = "subscription";

/** Days and items are replaced whole, and each terminal numbers its own, so their ids are dropped. */
const item = z.object({ name: optionalText, description: optionalText, type: z.enum(["meal", "exercise"]).nullish() });
/**
 * An object schema of zod drops keys it does not name, which is how the ids disappear. A day sent
 * without items gets an empty list.
 */
const planDays = z.array(z.object({ day_title: optionalText, training_plan_items: z.array(item).default([]) }));
/** `known_days` are those that the terminal has changed into `plan_days`. */
const daysEdit = z.object({ plan_days: planDays, known_days: planDays.optional() });

/**
 * Turns days into one comparable string. Both sides go through the same schema, so a missing list
 * equals an empty one, and only titles, names, descriptions and their order count.
 */
const textsOf = (plan_days: unknown) =>
  JSON.stringify(
    validate(planDays, plan_days ?? []).map(({ day_title, training_plan_items }) => [
      day_title,
      training_plan_items.map(({ name, description }) => [name, description]),
    ]),
  );

function requireDynamicPlan(db: Database, id: number): TrainingPlanGraph {
  const plan = readRecord<TrainingPlanGraph>(db, "training_plan", id, "live");
  if (!plan) throw notFound("Training plan");
  if (!isFlagOn(plan.is_dynamic)) throw invalid("This training plan is a file and has no days.");
  return plan;
}

/** Plans themselves arrive by synchronisation. */
export const trainingPlansArea: Area = {
  name: "trainingPlans",
  routes: [
    businessRoute("PUT training-plans/:id/items", { needs, body: daysEdit }, (call) => {
      const { plan_days, known_days } = call.body;
      const stored = requireDynamicPlan(call.db, call.pathId());
      // The days the terminal started from must still be the stored ones, or its edit would
      // overwrite somebody else's. Without `known_days` the edit replaces them unchecked.
      if (known_days && textsOf(known_days) !== textsOf(stored.plan_days)) {
        throw conflict("Failed to update plan days and items");
      }
      // The stored plan is spread first, so its title, type and other fields survive and the new
      // values win.
      const plan = { ...stored, plan_days, trainer_id: call.user.id, updated_at: nowTimestamp() };
      changeBooks(call, (books) => books.save("training_plan", plan));
      return { message: "Training Plan Items updated successfully", data: plan };
    }),

    businessRoute("GET training-plans/:id/generate-pdf", { needs }, ({ db, pathId }) => {
      // The fallback comes before `String`, which would print a missing name as "null".
      const pdf = drawPlan(requireDynamicPlan(db, pathId()), String(readSetting(db, "business_name") ?? ""));
      return new Response(new Uint8Array(pdf), { headers: { "Content-Type": mediaTypes.pdf } });
    }),
  ],
};
