import { inEach, mergeEntries, type Versions } from "#shared/sync/listItems.ts";

/** A package that a price list applies to, with those of its plans that are ticked. */
export interface PackageChoice {
  package_id: number;
  plan_id: number[];
}

/** A package that is unticked takes its plans along. */
export function togglePackage(choices: readonly PackageChoice[], package_id: number): PackageChoice[] {
  const others = choices.filter((choice) => choice.package_id !== package_id);
  return others.length < choices.length ? others : [...choices, { package_id, plan_id: [] }];
}

/** Ticking a plan ticks its package too, without which the plan would not be saved. */
export function togglePlan(choices: readonly PackageChoice[], package_id: number, planId: number): PackageChoice[] {
  const own = choices.find((choice) => choice.package_id === package_id);
  if (!own) return [...choices, { package_id, plan_id: [planId] }];
  const plan_id = own.plan_id.includes(planId) ? own.plan_id.filter((id) => id !== planId) : [...own.plan_id, planId];
  return choices.map((choice) => (choice === own ? { package_id, plan_id } : choice));
}

/** Two desks may each tick other packages, or other plans of one package. */
export const mergePackages = (choices: Versions<PackageChoice[]>) =>
  mergeEntries(
    choices,
    (packages) => packages.map(({ package_id }) => String(package_id)),
    (choice) => ({
      ...choice.edited,
      plan_id: mergeEntries(
        inEach(choice, ({ plan_id }) => plan_id),
        (ids) => ids.map(String),
      ),
    }),
  );
