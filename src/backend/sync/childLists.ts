import { isRecord, type UnknownRecord } from "#shared/values/json.ts";

const firstList = (...candidates: unknown[]): unknown[] | undefined => candidates.find(Array.isArray);

/** An image comes as a row or as its bare text. */
export function imagesOf(product: UnknownRecord) {
  return firstList(product.product_images)
    ?.map((entry) => (isRecord(entry) ? entry : { image: entry }))
    .filter(({ image }) => image);
}

/** A member's plans come as the plans themselves, as assignment rows or as bare ids. */
export function assignedPlansOf(member: UnknownRecord) {
  return firstList(member.training_plans, member.assigned_plans, member.training_plan_ids)?.map((entry) => ({
    training_plan_id: isRecord(entry) ? (entry.training_plan_id ?? entry.id) : entry,
  }));
}

export function planDaysOf(plan: UnknownRecord) {
  return Number(plan.is_dynamic) === 1 ? plan.plan_days : [];
}

export function planItemsOf(day: UnknownRecord) {
  return firstList(day.training_plan_items, day.trainingPlanItems);
}
