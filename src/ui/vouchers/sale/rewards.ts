import type { BusinessSettings } from "#shared/records/settings.ts";
import { earnsRewards } from "#shared/rewards.ts";
import { toNumber } from "#shared/values/money.ts";
import type { Bill } from "./bill.ts";

/** What the bill's `redemption` becomes when the party spends its points; null when it may not. */
export function redemptionOffer(bill: Bill, availablePoints: number, settings: BusinessSettings): Bill["redemption"] {
  const hasEnough = availablePoints > 0 && availablePoints >= toNumber(settings.rp_min_redeem);
  if (bill.stored || !earnsRewards(bill.type, settings) || !hasEnough) return null;
  return { availablePoints, exchangeRate: toNumber(settings.rp_exchange_rate) || 1 };
}
