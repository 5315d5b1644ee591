/**
 * The days of a training plan. Every save renews the ids of days and items, and a change from another terminal shifts
 * their places, so each is known by its text.
 */

import type { PlanItemRow } from "./records/index.ts";
import { inEach, keysOf, mergeEntries, type Versions } from "./sync/listItems.ts";
import { parseList, recordsIn } from "./values/json.ts";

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

const textOf = (value: unknown) => (typeof value === "string" ? value : "");

/** A plan's days as they are edited, also from a list that is given as JSON text. */
export function daysOf(plan: { plan_days?: unknown } | undefined): PlanDay[] {
  return recordsIn(parseList(plan?.plan_days)).map(({ day_title, training_plan_items }) => ({
    day_title: textOf(day_title),
    training_plan_items: recordsIn(training_plan_items).map(({ name, description, type }) => ({
      name: textOf(name),
      description: textOf(description),
      type: type === "exercise" ? type : blankItem.type,
    })),
  }));
}

export const dayKeys = (days: PlanDay[]) => keysOf(days.map(({ day_title }) => day_title));
export const itemKeys = (items: PlanItem[]) => keysOf(items.map(({ name }) => name));

interface Entry {
  id: string;
  /** The key of its day. */
  day: string;
  day_title: string;
  item?: PlanItem;
}

/** Each day, and each item of a day, by itself: two trainers may each change others. */
export function planEntries(days: PlanDay[]): Entry[] {
  const keys = dayKeys(days);
  return days.flatMap(({ day_title, training_plan_items: items }, place) => {
    const day = String(keys[place]);
    const names = itemKeys(items);
    const entries = items.map((item, at) => ({ id: `${day}\n${names[at]}`, day, day_title, item }));
    return [{ id: day, day, day_title }, ...entries];
  });
}

function mergePlanEntries(entries: Versions<Entry[]>): PlanDay[] {
  const merged = mergeEntries(entries, (list) => list.map(({ id }) => id));
  return [...Map.groupBy(merged, ({ day }) => day).values()].map((ofDay) => ({
    day_title: ofDay[0]?.day_title ?? "",
    training_plan_items: ofDay.flatMap(({ item }) => item ?? []),
  }));
}

export const mergeDays = (days: Versions<PlanDay[]>) => mergePlanEntries(inEach(days, planEntries));

/** The stored days with some of their entries as an edited version has them. */
export function withPlanEntries(storedDays: unknown, editedDays: unknown, ids: readonly string[]): PlanDay[] {
  const entriesIn = (plan_days: unknown) => planEntries(daysOf({ plan_days }));
  const [stored, edited] = [entriesIn(storedDays), entriesIn(editedDays)];
  const isEdited = ({ id }: Entry) => ids.includes(id);
  const opened = [...edited.filter((entry) => !isEdited(entry)), ...stored.filter(isEdited)];
  return mergePlanEntries({ opened, edited, stored });
}
