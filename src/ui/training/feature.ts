import type { Feature } from "#ui/core/routing/feature.ts";
import { trainingPlans } from "./store.ts";

export const training: Feature = {
  slices: [trainingPlans],
};
