/*
 * Carries import notices to the page. A notice that is opened becomes a route held in
 * `imports.navigation`, to be looked at with peek or taken with consume. Separately, a replay
 * reconciles finished jobs whose result was not yet announced and answers with those that have
 * been shown since. Its done flag lives in `imports.replay` and so outlasts a single call.
 */
import { importKindOf, importKinds } from "#shared/imports/kinds.ts";
import type { Backend } from "../../context.ts";
import { awaitsNotice, jobs, storedNotification, unannouncedJobs } from "../../imports/queue.ts";
import { guardedOperation } from "../frame/operation.ts";

export const peekImportNavigation = (_: unknown, { imports }: Backend) => imports.navigation.peek();

export const consumeImportNavigation = (_: unknown, { imports }: Backend) => imports.navigation.consume();

export function clearImportNavigation(_: unknown, { imports }: Backend) {
  imports.navigation.consume();
  return { success: true };
}

interface NoticeToOpen extends Partial<Record<"type" | "importType" | "resource" | "resources", string | string[]>> {
  route?: string;
  source?: string;
  importBatchId?: string;
  queueId?: number;
}

export function openImportNotificationRoute(notice: NoticeToOpen | undefined, { imports }: Backend) {
  const { importBatchId, queueId, source, ...named } = notice ?? {};
  // The first filled name of the four wins, and a list counts by its first entry: `resources:
  // ["party", "lead"]` gives the kind "party".
  const type = importKindOf([named.type || named.importType || named.resource || named.resources].flat()[0]);
  // A route of only spaces trims to "" and falls through to the kind's own route.
  const route = (typeof named.route === "string" && named.route.trim()) || (type && importKinds[type].route);
  if (!route) return { success: false, message: "Route is required" };
  imports.navigation.open({ route, source: source || "renderer-notification", type, importBatchId, queueId });
  return { success: true, route };
}

/** Announces the results that are known and untold, once in a run. A completed job is gone by then, and not listed. */
export const replayPendingImportNotifications = guardedOperation({
  async run(_: unknown, { imports: { replay }, tenants, sync }) {
    if (replay.isDone) return { success: true, data: [] };
    const db = await tenants.getKnexForCurrentTenant();
    if (!db) return { success: false, data: [] };
    const untold = (await unannouncedJobs(db).orderBy(["server_synced_at", "id"])).filter(awaitsNotice);
    // Awaited one by one, so that the jobs are handled in the order of their sync time.
    for (const job of untold) await sync.reconcile("replay-import-notification", storedNotification(job));
    // With nothing to tell, the flag stays false and a later call looks again. An error in the
    // loop also leaves it unset.
    replay.isDone = untold.length > 0;
    const ids = untold.map(({ id }) => id);
    // Read afresh, because the rows loaded above predate the reconciling that marks a notice as
    // shown.
    return { success: true, data: await jobs(db).whereIn("id", ids).whereNotNull("notification_shown_at") };
  },
  logAs: "Error replaying pending import notifications:",
  failed: (message) => ({ success: false, data: [], message }),
});
