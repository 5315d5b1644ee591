import { localDay, type StoredDate, today } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { holdsDay, listedRate, type PriceListItemEntry } from "#ui/catalogue/index.ts";
import type { Bill, BillRules } from "./bill.ts";

/** A list whose dates hold the day wins over one without dates. */
function matchPriceListItem(items: readonly PriceListItemEntry[], productId: number, date: StoredDate) {
  const day = localDay(date) || today();
  const candidates = items.filter(
    (item) => Number(item.product_id) === productId && item.price_list?.type === "product",
  );
  return (
    candidates.find((item) => holdsDay(item, day)) ??
    candidates.find((item) => !isFlagOn(item.price_list?.is_time_based))
  );
}

/** The discount in percent that the price lists give a product on this bill. Only sales invoices get one. */
export function priceListRate(bill: Bill, productId: number | null, rules: BillRules): number {
  if (bill.type !== "sales_invoice" || !productId) return 0;
  return listedRate(matchPriceListItem(rules.priceListItems, productId, bill.voucher_date));
}
