import { type Amount, fromPaise, toPaise } from "../values/money.ts";

/** Sums of separately rounded figures may differ by this many paise and still mean the same. */
export const ROUNDING_PAISE = 2;

/**
 * The discount on a stored voucher as a whole. Its `discount_amount` is either that or the sum of the line discounts;
 * what tells them apart is `takenOff`, the gap between the voucher's parts and its total. Redeemed points widen the gap.
 */
export function storedOrderDiscount(discountAmount: Amount, lineDiscounts: Amount, takenOff: Amount): number {
  const [amount, gap] = [toPaise(discountAmount), toPaise(takenOff)];
  // A discount of a paisa or two is not to be taken for an error of rounding.
  const slack = amount > 2 * ROUNDING_PAISE ? ROUNDING_PAISE : 0;
  const isOnOrder = amount === toPaise(lineDiscounts) ? Math.abs(gap - amount) <= slack : gap >= amount - slack;
  return isOnOrder ? fromPaise(Math.max(amount, 0)) : 0;
}
