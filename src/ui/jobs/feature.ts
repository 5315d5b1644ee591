/*
 * Describes the jobs feature to the app: its store slices, its two screens and their menu entries.
 */
import type { Feature } from "#ui/core/routing/feature.ts";
import { serviceConsumables, serviceNotes, servicePhotos } from "./detail/store.ts";
import { periodJobs, serviceJobs, shownJob } from "./store.ts";

/**
 * A menu entry's `to` is its route's `path` with a leading slash, so the two change together.
 */
export const jobs: Feature = {
  slices: [serviceJobs, shownJob, periodJobs, serviceNotes, servicePhotos, serviceConsumables],
  routes: [
    { path: "serviceManagement/servicejob", edition: "zentrova", screen: () => import("./ServiceJobsPage.tsx") },
    {
      path: "serviceManagement/serviceinvoice",
      edition: "zentrova",
      // The dynamic import loads the page's code only when `screen` is called.
      screen: () => import("./invoices/ServiceInvoicesPage.tsx"),
    },
  ],
  menu: [
    { group: "ServiceManagement", order: 10, label: "Service Jobs", to: "/serviceManagement/servicejob" },
    { group: "ServiceManagement", order: 20, label: "Service Invoices", to: "/serviceManagement/serviceinvoice" },
  ],
};
