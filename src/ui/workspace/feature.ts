/*
 * Declares what the workspace adds to the app: its store slices, its routes, a keyboard shortcut
 * and its resident component. Each screen is a function that imports its module when called, which
 * keeps the pages out of the initial load.
 */
import type { Feature } from "#ui/core/routing/feature.ts";
import { deviceFacts } from "./about/store.ts";
import { logDay, syncQueue } from "./diagnostics/store.ts";
import { configSlice } from "./update/configSlice.ts";
import { WorkspaceResident } from "./WorkspaceResident.tsx";

/**
 * The log pages are two named exports of one module, while the other screens deliver a default
 * export. This wraps the chosen one in the same shape.
 */
const logPage = (name: "InfoLogsPage" | "ErrorLogsPage") => async () => ({
  default: (await import("./diagnostics/LogPages.tsx"))[name],
});

export const workspace: Feature = {
  slices: [{ ...configSlice, outlivesBusiness: true }, deviceFacts, logDay, syncQueue],
  routes: [
    { path: "shared/info", frame: "window", screen: logPage("InfoLogsPage") },
    { path: "shared/logs", frame: "window", screen: logPage("ErrorLogsPage") },
    { path: "shared/queue", frame: "window", screen: () => import("./diagnostics/SyncQueuePage.tsx") },
    {
      path: "shared/notifications",
      frame: "window",
      right: "setting",
      screen: () => import("./diagnostics/WhatsAppNotificationPage.tsx"),
    },
    { path: "setting/report-issue", right: "setting", screen: () => import("./diagnostics/ReportIssuePage.tsx") },
  ],
  commands: [{ to: "/shared/info", shortcut: { keys: "alt+shift+D" } }],
  Resident: WorkspaceResident,
};
