/*
 * Decides what each reconciliation with the server does, while the coordinator sees to it that one
 * runs at a time. A request either files an import's result under its batch id or marks a full run
 * as wanted, then wakes the coordinator, which calls reconcileOnce. That opens a link and handles
 * one waiting import if there is one; otherwise it pulls, syncs the stock, sends the queue and
 * looks for missed import results. Work left over is passed on by asking the coordinator for a
 * follow-up pass.
 */
import { errorMessage } from "#shared/errors.ts";
import type { TenantNotification } from "#shared/notifications/tenantNotification.ts";
import { hasValidSession } from "../../session/sessionState.ts";
import { releaseHeldChanges } from "../pull/incoming.ts";
import { type PullOptions, pullFromServer } from "../pull/pullFromServer.ts";
import { stockSync } from "../pull/stockSync.ts";
import { syncBatchStatusCheck } from "../push/batchCheck.ts";
import { isAfterFruitlessBatch, pushToServer } from "../push/batchUpload.ts";
import { recoverPendingDirectSync } from "../push/directPush.ts";
import { removeOtherUsersBooks } from "../recovery/otherUsers.ts";
import { queueWhatServerLost } from "../recovery/refillServer.ts";
import { WENT_BACK_MESSAGE, warnOfRecordsSetAside, warnUser } from "../recovery/warnings.ts";
import { errorTrace, openSyncLink, type SyncLink, type SyncScope } from "../syncLink.ts";
import { type Coordinator, createReconciliationCoordinator } from "./coordinator.ts";
import { getImportNotificationKind, getImportResources } from "./importNotifications.ts";

export interface ReconciliationService extends Coordinator {
  request(trigger: string, notification?: TenantNotification): Promise<boolean>;
}

/**
 * Catches up with the server. A request only wakes it: what a run does depends on the cursors and the queue alone,
 * so a hint that is lost or repeated changes nothing but the delay. It ends for good when its scope's signal aborts.
 */
export function createReconciliationService(scope: SyncScope, onSessionInvalid: () => void): ReconciliationService {
  const { backend, signal, sendStatus } = scope;
  const coordinator = createReconciliationCoordinator(reconcileOnce, signal);
  // Keyed by batch id, so an announcement repeated while the first still waits replaces it instead
  // of causing another pull.
  const waitingImports = new Map<string, TenantNotification>();
  let isLoggingConfigured = false;
  // Stays true until a full run has got through its pull, its queue and the cleanup, so a later
  // run makes up for a failed first one.
  let isFirstRun = true;
  /** A run for an import's result pulls only what that wrote. A full run that was asked for meanwhile must follow it. */
  let isFullRunWanted = false;

  async function connect(): Promise<SyncLink | null> {
    const isReady = (await hasValidSession(backend)).valid && (await backend.server.isConnected(signal));
    const link = isReady && !signal.aborted ? await openSyncLink(scope) : null;
    if (link?.config.token && !isLoggingConfigured) {
      backend.events.emit("serverReached", link.config);
      isLoggingConfigured = true;
    }
    return link;
  }

  async function sendQueue(link: SyncLink, trigger: string): Promise<void> {
    await syncBatchStatusCheck(link);
    if (signal.aborted) return;
    const recovery = await recoverPendingDirectSync(link);
    if (recovery.mode === "batch" && !(await isAfterFruitlessBatch(link.db))) {
      await pushToServer(link);
      // Until a batch's result is known, its records count as changed here, and a pull does not touch them.
      if (!signal.aborted) await syncBatchStatusCheck(link);
    }
    const hasReleased = await releaseHeldChanges(link.db, link.logger, isFirstRun);
    if (recovery.synced > 0) sendStatus({ status: "data-changed", trigger, recovery });
    else if (hasReleased) sendStatus({ status: "data-changed" });
  }

  /** When the pull does not complete the run ends, but the queue is sent first: no bill waits for what comes in. */
  async function pull(link: SyncLink, trigger: string, options?: PullOptions): Promise<boolean> {
    const outcome = await pullFromServer(link, options);
    if (signal.aborted) return false;
    if (outcome === "refused") onSessionInvalid();
    if (outcome === "went-back") {
      await queueWhatServerLost(link);
      warnUser(link, WENT_BACK_MESSAGE);
      // A run is in progress here, so this resolves at once and cannot end up waiting for itself.
      // The cursors have just been reset by queueWhatServerLost, so the next full pull starts from
      // the beginning.
      await coordinator.request("server-went-back");
    }
    if (outcome === "failed" || outcome === "went-back") await sendQueue(link, trigger);
    return outcome === "completed";
  }

  async function reconcileImport(
    link: SyncLink,
    trigger: string,
    batchId: string,
    notification: TenantNotification,
  ): Promise<void> {
    // Removed before the pull, so that a newer notification for the same batch that comes
    // meanwhile is not deleted with this one.
    waitingImports.delete(batchId);
    const status = getImportNotificationKind(notification) ?? "completed";
    const resources = getImportResources(notification);
    // A failed import with a success_count of 3 has still written records, which must be pulled;
    // with 0 there is only the failure to announce.
    if (status === "completed" || notification.success_count > 0) {
      if (!(await pull(link, trigger, { resources, includeOriginTerminal: true }))) {
        // Put back for a later run. Returning here skips the request at the end, which would
        // otherwise try a failing server again at once.
        waitingImports.set(batchId, notification);
        return;
      }
      if (resources.includes("voucher")) await stockSync(link);
    }
    await backend.imports
      .announce(link.db, { ...notification, resources }, status)
      .catch((error: unknown) =>
        link.logger.error(`Error handling import socket notification: ${errorMessage(error)}`),
      );
    // Each run takes one import. With two waiting and a full run wanted, three passes result:
    // import, import, full.
    if (waitingImports.size > 0 || isFullRunWanted) await coordinator.request("pending-import");
  }

  async function reconcileAll(link: SyncLink, trigger: string): Promise<void> {
    // Cleared at the start, not the end, so that a request made during this run still counts.
    isFullRunWanted = false;
    if (!(await pull(link, trigger))) return;
    await stockSync(link);
    await sendQueue(link, trigger);
    for (const result of await backend.imports.recoverMissedResults(link.db, signal)) {
      // During a run this only files the result and asks for a follow-up; the import itself is
      // handled in a later pass.
      await request("import-notification", result);
    }
    await warnOfRecordsSetAside(link);
    if (isFirstRun) await removeOtherUsersBooks(link);
    isFirstRun = false;
    if (signal.aborted) return;
    sendStatus({ status: "reconciliation_completed", trigger });
  }

  async function reconcileOnce(trigger: string): Promise<void> {
    try {
      const link = await connect();
      if (!link) return;
      sendStatus({ status: "reconciliation_started", trigger });
      const [waiting] = waitingImports;
      await (waiting ? reconcileImport(link, trigger, ...waiting) : reconcileAll(link, trigger));
    } catch (error) {
      // Errors end here, so a failed run neither rejects the caller's request nor keeps the
      // coordinator from its follow-up.
      backend.logger.error(`[reconciler] failed trigger=${trigger}: ${errorTrace(error)}`);
      sendStatus({ status: "reconciliation_failed", trigger, message: errorMessage(error) });
    }
  }

  function request(trigger: string, notification?: TenantNotification): Promise<boolean> {
    if (notification?.import_batch_id && getImportNotificationKind(notification)) {
      waitingImports.set(notification.import_batch_id, notification);
    } else {
      isFullRunWanted = true;
    }
    return coordinator.request(trigger);
  }

  // The order matters: this request must replace the coordinator's own, which knows nothing of
  // notifications.
  return { ...coordinator, request };
}
