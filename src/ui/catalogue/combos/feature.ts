import type { Feature } from "#ui/core/routing/feature.ts";
import { comboById, comboSales, combos } from "./store.ts";

export const combosFeature: Feature = {
  slices: [combos, comboById, comboSales],
};
