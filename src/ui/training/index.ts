export { useTrainingPlans } from "./store.ts";
