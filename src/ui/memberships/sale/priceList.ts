import { today } from "#shared/dates.ts";
import { isFlagOn } from "#shared/flags.ts";
import { toFixed2 } from "#shared/money.ts";
import { holdsDay, listedRate, type PriceListItemEntry } from "#ui/catalogue/index.ts";
import type { Sale } from "./sale.ts";

const plansOf = ({ plan_id }: PriceListItemEntry) => [plan_id ?? []].flat().filter(Boolean).map(Number);

/**
 * The discount in percent that the price lists give a plan. First comes a list that holds the start date and names the
 * plan, then one that holds the date and names no plan, then one without dates that names the plan.
 */
export function planDiscount(sale: Sale, planId: number, items: readonly PriceListItemEntry[]): number {
  const day = sale.start_date ?? today();
  const ofPackage = items.filter(
    (item) => item.price_list?.type === "package" && Number(item.package_id) === sale.product_id,
  );
  const current = ofPackage.filter((item) => holdsDay(item, day));
  const namesPlan = (item: PriceListItemEntry) => plansOf(item).includes(planId);
  const match =
    current.find(namesPlan) ??
    current.find((item) => plansOf(item).length === 0) ??
    ofPackage.find((item) => !isFlagOn(item.price_list?.is_time_based) && namesPlan(item));
  return toFixed2(listedRate(match));
}
