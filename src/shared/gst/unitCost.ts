import { isFlagOn } from "../values/flags.ts";
import { type Amount, toNumber } from "../values/money.ts";

export interface PricedGoods {
  cost_price?: Amount;
  is_tax_included_for_purchase?: unknown;
}

/**
 * What one unit of some goods costs the business. The tax inside a purchase price comes back to it, as far as the line
 * on which they are sold bears tax itself.
 */
export function unitCost(goods: PricedGoods, line: { tax_rate?: Amount; cess_rate?: Amount }): number {
  const rate = isFlagOn(goods.is_tax_included_for_purchase) ? toNumber(line.tax_rate) + toNumber(line.cess_rate) : 0;
  return toNumber(goods.cost_price) / (1 + rate / 100);
}
