/*
 * Holds the small rules that the screens of the plans share: placing an entry in a list, naming
 * days and files, and finding what keeps a plan or an item from being saved.
 */
import type { PlanDay, PlanItem } from "#shared/planDays.ts";
import type { TrainingPlanRow } from "#shared/records/index.ts";
import { translate } from "#ui/i18n/index.ts";

/** Puts an entry in the place of the one with the key, or last if there is none. */
export function withEntry<Entry>(entries: Entry[], keys: string[], key: string | undefined, entry: Entry): Entry[] {
  const place = key === undefined ? -1 : keys.indexOf(key);
  // Both branches return a new array. A key that is no longer found is treated like none, so the
  // entry is added last and not lost.
  return place < 0 ? [...entries, entry] : entries.with(place, entry);
}

/**
 * The index counts from 0, so an untitled second day is called by the number 2.
 */
export const dayTitle = ({ day_title }: PlanDay, index: number) => day_title || `${translate("Day")} ${index + 1}`;

/**
 * Splits at both kinds of slash, so `plans\7/lean.pdf` gives `lean.pdf`. Without a path the name
 * is empty.
 */
export const fileNameOf = ({ pdf_path }: Pick<TrainingPlanRow, "pdf_path">) => pdf_path?.split(/[\\/]/).at(-1) ?? "";

/** The first reason why the form cannot be saved. */
export function planFault(plan: { title: string; isDynamic: boolean; hasFile: boolean; days: PlanDay[] }) {
  if (!plan.title.trim()) return translate("Please enter a title");
  // Days are not looked at for a file plan, so unfinished ones do not block it.
  if (!plan.isDynamic) return plan.hasFile ? undefined : translate("Please upload a file");
  if (plan.days.length === 0) return translate("Please add plan days and associated plan items");
  const bare = plan.days.find((day) => day.training_plan_items.length === 0);
  return bare && `${translate("Please add details for")} ${dayTitle(bare, plan.days.indexOf(bare))}`;
}

/**
 * Text of blanks alone counts as missing, and the name is reported before the description.
 */
export function itemFault({ name, description }: PlanItem): string | undefined {
  if (!name.trim()) return translate("Name field is required");
  return description.trim() ? undefined : translate("Description field is required");
}
