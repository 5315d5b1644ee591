import { isFlagOn } from "#shared/flags.ts";
import { type Amount, toNumber, toPaise } from "#shared/money.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import type { VoucherType } from "#shared/voucherTypes.ts";
import type { Bill } from "./bill.ts";

export const earnsRewards = (type: VoucherType, settings: BusinessSettings) =>
  type === "sales_invoice" && isFlagOn(settings.rp_enabled);

/** The points that a voucher of this total earns at the moment it is paid in full. */
export function pointsEarned(type: VoucherType, total: Amount, settings: BusinessSettings): number {
  if (!earnsRewards(type, settings) || toPaise(total) < toPaise(settings.rp_min_sale_amt)) return 0;
  // The small addend keeps a product such as 28.999999999999996 from losing a whole point.
  return Math.max(Math.floor((toNumber(settings.rp_rate) * toNumber(total)) / 100 + 1e-9), 0);
}

/** What the bill's `redemption` becomes when the party spends its points; null when it may not. */
export function redemptionOffer(bill: Bill, availablePoints: number, settings: BusinessSettings): Bill["redemption"] {
  const hasEnough = availablePoints > 0 && availablePoints >= toNumber(settings.rp_min_redeem);
  if (bill.stored || !earnsRewards(bill.type, settings) || !hasEnough) return null;
  return { availablePoints, exchangeRate: toNumber(settings.rp_exchange_rate) || 1 };
}
