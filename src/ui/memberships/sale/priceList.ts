import { today } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { toFixed2 } from "#shared/values/money.ts";
import { holdsDay, idsIn, listedRate, type PriceListItemEntry } from "#ui/catalogue/index.ts";
import type { Sale } from "./sale.ts";

/**
 * The discount in percent that the price lists give a plan. Those that hold the start date come before those without
 * dates. Of either, one that names the plan comes first, and then one that names none and so holds for all. A plan that is
 * chosen in an edit starts with the next renewal. Whoever has declined discounts gets none.
 */
export function planDiscount(sale: Sale, planId: number, items: readonly PriceListItemEntry[]): number {
  if (sale.discounts === "declined") return 0;
  const day = sale.stored?.renewsOn ?? sale.start_date ?? today();
  const ofPackage = items.filter(
    (item) => item.price_list?.type === "package" && Number(item.package_id) === sale.product_id,
  );
  const current = ofPackage.filter((item) => holdsDay(item, day));
  const undated = ofPackage.filter((item) => !isFlagOn(item.price_list?.is_time_based));
  const matchIn = (lists: readonly PriceListItemEntry[]) =>
    lists.find((item) => idsIn(item.plan_id).includes(planId)) ??
    lists.find((item) => idsIn(item.plan_id).length === 0);
  return toFixed2(listedRate(matchIn(current) ?? matchIn(undated)));
}
