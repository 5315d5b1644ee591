import type { TrainingPlanGraph } from "#shared/records/index.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { type Query, querySlice, useQuery } from "#ui/core/store/querySlice.ts";

export const trainingPlans = querySlice("trainingPlans", "trainingPlans/fetch", () => dataOf(api.getTrainingPlan()), {
  logAs: "Error while fetching training plan",
  failure: "Unable to fetch training plan data. Please try again later.",
  watches: ["training_plan"],
  cached: true,
});

export const useTrainingPlans = (): Query<TrainingPlanGraph[]> => useQuery(trainingPlans);
