/*
 * Registers the notification history slice and a route whose screen is imported on demand.
 */
import type { Feature } from "#ui/core/routing/feature.ts";
import { notificationHistory } from "./store.ts";

export const notifications: Feature = {
  slices: [notificationHistory],
  routes: [{ path: "shared/my-notifications", screen: () => import("./NotificationCenter.tsx") }],
};
