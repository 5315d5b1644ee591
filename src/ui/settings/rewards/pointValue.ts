import type { BusinessSettings } from "#shared/records/settings.ts";
import { toNumber } from "#shared/values/money.ts";

/** The page asks for a pair, "so many points are worth so much"; redemption reads the value of one point. */
export function withExchangeRate(changes: BusinessSettings, values: BusinessSettings): BusinessSettings {
  if (!("reward_point" in changes || "rp_per_ruppee" in changes)) return changes;
  if (values.reward_point === "" && values.rp_per_ruppee === "") return { ...changes, rp_exchange_rate: "" };
  const [points, amount] = [toNumber(values.reward_point), toNumber(values.rp_per_ruppee)];
  if (points <= 0 || amount <= 0) throw new Error("Reward Points and Currency must both be above 0");
  return { ...changes, rp_exchange_rate: amount / points };
}
