export { PlanTypeBadge } from "./PlanTypeBadge.tsx";
export { useTrainingPlans } from "./store.ts";
