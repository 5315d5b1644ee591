import { isRecurring, soldTermsOf } from "#shared/memberships/soldTerms.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import type { PackageItem } from "#ui/catalogue/index.ts";
import type { BillRules } from "#ui/vouchers/index.ts";
import { switchDiscounts } from "./lines.ts";
import { filledLines, hasFutureDiscount, type Sale, type SaleLine } from "./sale.ts";
import { saleTotals } from "./totals.ts";

/**
 * What each renewal will cost, if the price of this line was typed and renewals repeat it. An edit shows that as its total.
 */
export function renewalAtTypedPrice(
  sale: Sale,
  { key, item_price }: SaleLine,
  items: readonly PackageItem[],
  rules: BillRules,
  settings: BusinessSettings,
): number | undefined {
  const lineOf = ({ sub_type: type, product_id }: SaleLine) => ({ type, product_id: Number(product_id) });
  const itemOf = (id: number) => items.find((item) => item.id === id);
  const terms = soldTermsOf(filledLines(sale).map(lineOf), null, itemOf);
  const later = hasFutureDiscount(sale) ? sale : switchDiscounts(sale, false, rules);
  const lines = filledLines(later).filter((line) => isRecurring(lineOf(line), terms));
  const typed = lines.find((line) => line.key === key);
  const isListed = !typed || itemOf(Number(typed.product_id))?.sale_price === item_price;
  const renews = lines.some(({ product_id }) => (terms[Number(product_id)]?.plan?.expires_after ?? 1) !== 1);
  return sale.stored || isListed || !renews ? undefined : saleTotals({ ...later, lines }, settings).columns.grand_total;
}
