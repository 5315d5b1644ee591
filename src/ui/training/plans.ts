import { inEach, keysOf, mergeEntries, type Versions } from "#shared/listItems.ts";
import type { PlanItemRow, TrainingPlanRow } from "#shared/records/index.ts";
import { translate } from "#ui/i18n/index.ts";

export interface PlanItem {
  name: string;
  description: string;
  type: NonNullable<PlanItemRow["type"]>;
}

export interface PlanDay {
  day_title: string;
  training_plan_items: PlanItem[];
}

export const blankItem: PlanItem = { name: "", description: "", type: "meal" };

interface StoredDay {
  day_title: string | null;
  training_plan_items: Pick<PlanItemRow, keyof PlanItem>[];
}

/** A plan's days as they are edited. They have no ids: every save replaces them all. */
export function daysOf(plan: { plan_days: StoredDay[] } | undefined): PlanDay[] {
  return (plan?.plan_days ?? []).map(({ day_title, training_plan_items }) => ({
    day_title: day_title ?? "",
    training_plan_items: training_plan_items.map(({ name, description, type }) => ({
      name: name ?? "",
      description: description ?? "",
      type: type ?? blankItem.type,
    })),
  }));
}

// Every save renews the ids, and a change from another terminal shifts the places. So an entry is known by its text.
export const dayKeys = (days: PlanDay[]) => keysOf(days.map(({ day_title }) => day_title));
export const itemKeys = (items: PlanItem[]) => keysOf(items.map(({ name }) => name));

/** Puts an entry in the place of the one with the key, or last if there is none. */
export function withEntry<Entry>(entries: Entry[], keys: string[], key: string | undefined, entry: Entry): Entry[] {
  const place = key === undefined ? -1 : keys.indexOf(key);
  return place < 0 ? [...entries, entry] : entries.with(place, entry);
}

/** Two trainers may each change other days or items of one plan. */
export const mergeDays = (days: Versions<PlanDay[]>) =>
  mergeEntries(days, dayKeys, (day) => ({
    ...day.edited,
    training_plan_items: mergeEntries(
      inEach(day, ({ training_plan_items }) => training_plan_items),
      itemKeys,
    ),
  }));

export const dayTitle = ({ day_title }: PlanDay, index: number) => day_title || `${translate("Day")} ${index + 1}`;

export const fileNameOf = ({ pdf_path }: Pick<TrainingPlanRow, "pdf_path">) => pdf_path?.split(/[\\/]/).at(-1) ?? "";

/** The first reason why the form cannot be saved. */
export function planFault(plan: { title: string; isDynamic: boolean; hasFile: boolean; days: PlanDay[] }) {
  if (!plan.title.trim()) return translate("Please enter a title");
  if (!plan.isDynamic) return plan.hasFile ? undefined : translate("Please upload a file");
  if (plan.days.length === 0) return translate("Please add plan days and associated plan items");
  const bare = plan.days.find((day) => day.training_plan_items.length === 0);
  return bare && `${translate("Please add details for")} ${dayTitle(bare, plan.days.indexOf(bare))}`;
}

export function itemFault({ name, description }: PlanItem): string | undefined {
  if (!name.trim()) return translate("Name field is required");
  return description.trim() ? undefined : translate("Description field is required");
}
