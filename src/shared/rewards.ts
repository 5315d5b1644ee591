import type { VoucherType } from "./documents/voucherTypes.ts";
import type { BusinessSettings } from "./records/settings.ts";
import { isFlagOn } from "./values/flags.ts";
import { type Amount, toNumber, toPaise } from "./values/money.ts";

export const earnsRewards = (type: VoucherType, settings: BusinessSettings) =>
  type === "sales_invoice" && isFlagOn(settings.rp_enabled);

/** The points that a voucher of this total earns at the moment it is paid in full. */
export function pointsEarned(type: VoucherType, total: Amount, settings: BusinessSettings): number {
  if (!earnsRewards(type, settings) || toPaise(total) < toPaise(settings.rp_min_sale_amt)) return 0;
  // The small addend keeps a product such as 28.999999999999996 from losing a whole point.
  return Math.max(Math.floor((toNumber(settings.rp_rate) * toNumber(total)) / 100 + 1e-9), 0);
}
