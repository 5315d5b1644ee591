import type { BusinessSettings } from "#shared/records/settings.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { toNumber } from "#shared/values/money.ts";

/** What a point is worth in rupees while the pair is empty. */
const USUAL_WORTH = 1;

/** The page asks for a pair, "so many points are worth so much"; redemption reads the value of one point. */
export function withExchangeRate(changes: BusinessSettings, values: BusinessSettings): BusinessSettings {
  const [points, amount] = [toNumber(values.reward_point), toNumber(values.rp_per_ruppee)];
  // Whoever means "1 point for every ₹100" easily enters that a point is worth ₹100.
  const worth = (points > 0 && amount / points) || USUAL_WORTH;
  const givesBackHalf = toNumber(values.rp_rate) * worth >= 50;
  if (isFlagOn(values.rp_enabled) && givesBackHalf)
    throw new Error("Customers would get back half of what they spend, or more. Check what the points are worth.");
  if (!("reward_point" in changes || "rp_per_ruppee" in changes)) return changes;
  if (values.reward_point === "" && values.rp_per_ruppee === "") return { ...changes, rp_exchange_rate: "" };
  if (points <= 0 || amount <= 0) throw new Error("Reward Points and Currency must both be above 0");
  return { ...changes, rp_exchange_rate: amount / points };
}
