import type { Feature } from "#ui/core/routing/feature.ts";
import { memberPricing, rewardBalance, storedVoucher } from "./sale/store.ts";

export const vouchers: Feature = {
  slices: [storedVoucher, memberPricing, rewardBalance],
};
