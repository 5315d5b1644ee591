import type { SubscriptionProductGraph } from "#shared/records/index.ts";

interface Named {
  id: number;
  name: string;
}

export interface MembershipPackage extends Named {
  plans: Named[];
}

/** A package that a price list applies to, with those of its plans that are ticked. */
export interface PackageChoice {
  package_id: number;
  plan_id: number[];
}

/** The membership products that have children, each with the plans among them. */
export function packagesOf(products: readonly SubscriptionProductGraph[]): MembershipPackage[] {
  return products.flatMap(({ id, name, child_products }) => {
    const children = child_products.filter((child) => !child.queued_for_delete);
    const plans = children.filter((child) => child.sub_type === "plan").map(({ id, name }) => ({ id, name }));
    return children.length > 0 ? { id, name, plans } : [];
  });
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
