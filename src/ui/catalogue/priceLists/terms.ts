import type { PriceListItemEntry } from "#shared/records/priceLists.ts";
import { localDay } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { toNumber } from "#shared/values/money.ts";

/** Whether the item's list has dates, and the day lies between them, both included. */
export function holdsDay({ price_list: list }: PriceListItemEntry, day: string): boolean {
  if (!list?.start_date || !isFlagOn(list.is_time_based)) return false;
  return localDay(list.start_date) <= day && day <= localDay(list.end_date);
}

/** The discount in percent that the item's list grants; 0 without an item. */
export function listedRate(item: PriceListItemEntry | undefined): number {
  return Math.min(Math.max(toNumber(item?.price_list?.discount_rate), 0), 100);
}
