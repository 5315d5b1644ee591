import { today } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { toFixed2 } from "#shared/values/money.ts";
import { holdsDay, idsIn, listedRate, type PriceListItemEntry } from "#ui/catalogue/index.ts";
import type { Sale } from "./sale.ts";

/**
 * The discount in percent that the price lists give a plan. First comes a list that holds the start date and names the
 * plan, then one that holds the date and names no plan, then one without dates that names the plan. A plan that is chosen
 * in an edit starts with the next renewal. Whoever has declined discounts gets none.
 */
export function planDiscount(sale: Sale, planId: number, items: readonly PriceListItemEntry[]): number {
  if (sale.discounts === "declined") return 0;
  const day = sale.stored?.renewsOn ?? sale.start_date ?? today();
  const ofPackage = items.filter(
    (item) => item.price_list?.type === "package" && Number(item.package_id) === sale.product_id,
  );
  const current = ofPackage.filter((item) => holdsDay(item, day));
  const namesPlan = (item: PriceListItemEntry) => idsIn(item.plan_id).includes(planId);
  const match =
    current.find(namesPlan) ??
    current.find((item) => idsIn(item.plan_id).length === 0) ??
    ofPackage.find((item) => !isFlagOn(item.price_list?.is_time_based) && namesPlan(item));
  return toFixed2(listedRate(match));
}
