import { daysOf, type PlanDay } from "#shared/planDays.ts";
import type { TrainingPlanGraph, TrainingPlanPayload } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { fileNameOf } from "../plans.ts";

/** A file that the plan has already, or one just chosen, with its content as a data URL. */
export interface PlanFile {
  name: string;
  content?: string;
}

/** The form of a stored plan, or of a new one. */
export function planFormOf(plan?: TrainingPlanGraph) {
  return {
    title: plan?.title ?? "",
    type: plan?.type ?? ("diet" as const),
    content: isFlagOn(plan?.is_dynamic) ? "dynamic" : "file",
    file: (plan?.pdf_path ? { name: fileNameOf(plan) } : null) as PlanFile | null,
    days: daysOf(plan),
  };
}

export interface PlanFields extends Omit<TrainingPlanPayload, "trainer_id"> {
  plan_days?: PlanDay[];
}

export function planFieldsOf(
  { title, type, content, file, days }: ReturnType<typeof planFormOf>,
  stored?: TrainingPlanGraph,
): PlanFields {
  const is_dynamic = content === "dynamic";
  return {
    title: title.trim(),
    type,
    is_dynamic,
    ...(is_dynamic ? { plan_days: days } : { pdf_path: stored?.pdf_path, file_content: file?.content }),
  };
}
