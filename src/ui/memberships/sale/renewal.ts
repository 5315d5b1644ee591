import { isRecurring, soldTermsOf } from "#shared/memberships/soldTerms.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import type { PackageItem } from "#ui/catalogue/index.ts";
import type { BillRules } from "#ui/vouchers/index.ts";
import { switchDiscounts } from "./lines.ts";
import { filledLines, hasFutureDiscount, type Sale, type SaleLine } from "./sale.ts";
import { saleTotals } from "./totals.ts";

/**
 * What each renewal will cost, where somebody may take this line's price or discount for that of one bill alone, or of all:
 * a typed price is for good, a discount of a sale is not, and one of an edit is.
 */
export function renewalToTell(
  sale: Sale,
  { key, item_price, is_tax_included, tax_total, item_discount_amount }: SaleLine,
  items: readonly PackageItem[],
  rules: BillRules,
  settings: BusinessSettings,
): number | undefined {
  const lineOf = ({ sub_type: type, product_id }: SaleLine) => ({ type, product_id: Number(product_id) });
  const itemOf = (id: number) => items.find((item) => item.id === id);
  const sold = sale.stored && { sold_terms: sale.stored.soldTerms };
  const terms = soldTermsOf(filledLines(sale).map(lineOf), sold, itemOf);
  const later = hasFutureDiscount(sale) ? sale : switchDiscounts(sale, false, rules);
  const lines = filledLines(later).filter((line) => isRecurring(lineOf(line), terms));
  const recurring = lines.find((line) => line.key === key);
  const item = itemOf(Number(recurring?.product_id));
  // The plan's own figure, typed again, may be before GST now.
  const bearsTaxAsListed = !tax_total || Boolean(item?.is_tax_included) === Boolean(is_tax_included);
  const isListed = !recurring || (item?.sale_price === item_price && bearsTaxAsListed);
  const isDiscounted = recurring && item_discount_amount > 0 && (sale.stored || later !== sale);
  const renews = lines.some(({ product_id }) => (terms[Number(product_id)]?.plan?.expires_after ?? 1) !== 1);
  if (!renews || (isListed && !isDiscounted)) return undefined;
  return saleTotals({ ...later, lines }, settings).columns.grand_total;
}
