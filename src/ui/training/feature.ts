/*
 * Registers the training plans with the app: their store slices, routes and menu entry.
 */
import type { Feature, FeatureRoute } from "#ui/core/routing/feature.ts";
import { PLANS_PATH, planToEdit, trainingPlans } from "./store.ts";

const route = (path: string, screen: FeatureRoute["screen"]): FeatureRoute => ({
  path: `subscription/${path}`,
  right: "subscription",
  screen,
});

/**
 * One loader serves both creating and editing, and the page tells them apart by `:id`. The import
 * runs only when the screen is asked for.
 */
const form = () => import("./form/TrainingPlanFormPage.tsx");

export const training: Feature = {
  slices: [trainingPlans, planToEdit],
  routes: [
    route("trainingPlans", () => import("./TrainingPlansPage.tsx")),
    route("createTrainingPlan", form),
    route("editTrainingPlan/:id", form),
  ],
  menu: [
    {
      group: "Subscriptions",
      order: 60,
      label: "Training Plan",
      to: PLANS_PATH,
      edition: "vestramolin",
      covers: ["/subscription/createTrainingPlan", "/subscription/editTrainingPlan/*"],
    },
  ],
};
