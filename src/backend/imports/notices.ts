/*
 * Turns the final result of a batch into an updated queue row, messages to the page and a system
 * notification. `announce` leaves early when the row is already marked as told, then writes the
 * row, sends its status and passes the result to `showNotice`. The set of shown keys lives in
 * memory and also answers `hasShown`; after a restart only the row's `notification_shown_at`
 * prevents a repeat.
 */
import type { Knex } from "knex";
import { type ImportKind, importKindOf, importKinds } from "#shared/imports/kinds.ts";
import type { TenantNotification } from "#shared/notifications/tenantNotification.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import type { BackendCore } from "../core.ts";
import type { ImportNavigation } from "./navigation.ts";
import { buildSummary, jobs, updateJob } from "./queue.ts";

type Counts = { successCount: number; failedCount: number };

function successText(word: string, { successCount, failedCount }: Counts): string {
  // With 3 successes, 2 failures and the word `item`: "3 item records were successfully imported.
  // 2 failed. Tap to view."
  const failures = failedCount > 0 ? `${failedCount} failed. ` : "";
  // `announce` calls a result without successes a success only when nothing failed either, so no
  // failures go untold here.
  if (successCount === 0) return `Your ${word} import was successfully completed. Tap to view.`;
  return successCount === 1
    ? `1 ${word} record was successfully imported. ${failures}Tap to view.`
    : `${successCount} ${word} records were successfully imported. ${failures}Tap to view.`;
}

function failureText(word: string, { failedCount }: Counts): string {
  if (failedCount === 0) return `Your ${word} import failed. Tap to view details.`;
  return failedCount === 1
    ? `1 ${word} record failed to import. Tap to view details.`
    : `${failedCount} ${word} records failed to import. Tap to view details.`;
}

/** Tells the result of each batch once. */
export function createAnnouncer({ shell }: BackendCore, navigation: ImportNavigation) {
  const shownKeys = new Set<string>();

  function showNotice(kind: ImportKind, isSuccess: boolean, result: TenantNotification, queueId?: number): void {
    const { label, route } = importKinds[kind];
    const counts = { successCount: result.success_count, failedCount: result.failed_count };
    const { resources, import_batch_id: importBatchId } = result;
    const status = isSuccess ? "completed" : "failed";
    const event = { label, status, route, counts, type: kind, resources, importBatchId, queueId };
    // Stored before the page hears of the notice, so a page that answers the message by asking
    // finds the route.
    navigation.record(route, "notification-shown");
    shell.send("import-notification", { ...event, action: "shown" });
    // A failed party import stops here: the page has its event, but no system notification
    // appears.
    if (!isSuccess && kind === "party") return;
    shell.notify({
      title: isSuccess ? `${label} import success` : `${label} import failed`,
      body: (isSuccess ? successText : failureText)(label.toLowerCase(), counts),
      onClick: () => navigation.open(event),
    });
  }

  /** For a result whose records have been pulled. A batch of another terminal has no job here, and only a notice. */
  async function announce(db: Knex, result: TenantNotification, status: "completed" | "failed"): Promise<void> {
    const { import_batch_id, total_count, processed_count, success_count, failed_count } = result;
    const key = `${import_batch_id}:${status}`;
    const known = await jobs(db).where({ remote_batch_id: import_batch_id }).first();
    // Both must hold. A row told under one final status is told again when the other arrives.
    if (known?.server_sync_status === status && known.notification_shown_at) return;

    // `||` lets empty text fall through: an empty `resources` list joins to "", which ends at
    // "voucher".
    const kind = importKindOf(known?.type || result.import_type || result.resources.join() || "voucher");
    if (!kind) return;
    // A batch that completed with 0 successes and 5 failures is told as a failure, while its row
    // still gets the status `completed`.
    const isSuccess = status === "completed" && (success_count > 0 || failed_count === 0);
    const now = nowTimestamp();
    const job =
      known &&
      (await updateJob(db, known.id, {
        total_count,
        processed_count,
        success_count,
        failed_count,
        server_sync_status: status,
        server_synced_at: now,
        server_error: result.error ?? null,
        notification_shown_at: now,
      }));
    if (job) {
      const { label } = importKinds[kind];
      const message = isSuccess ? `${label} import synced successfully` : `${label} import failed during server sync`;
      shell.send(`import-${kind}-status`, { status, message, summary: buildSummary(job) });
    }
    // No `await` stands between this check and the `add`, so overlapping calls for one key show
    // one notice.
    if (!shownKeys.has(key)) showNotice(kind, isSuccess, result, job?.id);
    shownKeys.add(key);
    // A failed job keeps its row, and with it the server's error.
    if (job && status === "completed") await jobs(db).where({ id: job.id }).delete();
  }

  const hasShown = (batchId: string | null) =>
    shownKeys.has(`${batchId}:completed`) || shownKeys.has(`${batchId}:failed`);
  return { announce, hasShown };
}
