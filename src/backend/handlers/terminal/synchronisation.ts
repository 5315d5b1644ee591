/*
 * Lets the page steer and watch synchronisation. The handlers hold no state: they pass requests to
 * the back end's sync service, which runs the processes, and to its server client, which knows
 * whether the server can be reached.
 */
import { errorMessage, serverAwayMessage } from "#shared/errors.ts";
import type { Backend } from "../../context.ts";
import type { UploadOutcome } from "../../sync/push/batchUpload.ts";

export const sync = {
  startProcesses: (_: undefined, backend: Backend) => backend.sync.spawnSyncProcesses(),

  killProcesses: (_: undefined, backend: Backend) => backend.sync.killSyncProcesses(),

  notifyNetworkStatusChanged(online: boolean, backend: Backend) {
    backend.logger.info(`[sync] network status changed via renderer: ${online}`);
    // A missing process is only noted. The message is passed on in either case.
    if (!backend.sync.hasRunningSyncProcesses()) {
      backend.logger.info("[sync] network status changed but reconciliation process not running.");
    }
    backend.sync.tellWorker({ type: "sync-network-status-changed", online });
  },

  notifyLifecycleActive(trigger: string, backend: Backend) {
    backend.sync.tellWorker({ type: "sync-lifecycle-active", trigger });
  },
};

export const syncStatus = {
  /** Asked before a switch of business: unless a run is in progress, it stops synchronisation. */
  async getActivityStatus(_: undefined, backend: Backend) {
    const active = backend.sync.isReconciling();
    // `active` was read before the stop, so the answer tells what was found. A run in progress is
    // left alone, and the page is told that it is not ready.
    if (!active) await backend.sync.killSyncProcesses();
    return { active, ready: !active };
  },

  async getManualLogoutStatus(_: undefined, backend: Backend) {
    // A pending import is looked for only when no reconciliation runs. The state is read again
    // after the wait, so the answer carries the later one.
    const importRunning = !backend.sync.isReconciling() && (await backend.sync.isImportPending());
    return { reconciliationRunning: backend.sync.isReconciling(), importRunning };
  },
};

export const network = {
  isServerReachable: (_: undefined, backend: Backend) => backend.server.isConnected(),
};

export const getAppStatus = (_: undefined, backend: Backend) => backend.sync.getAppStatus();

export async function forceSyncPendingItems(_: undefined, backend: Backend): Promise<UploadOutcome> {
  try {
    // Without a connection no upload is tried, and the page gets a message instead of an error.
    if (!(await backend.server.isConnected())) return { success: false, message: serverAwayMessage };
    // `await` is needed here: without it, a failed upload would slip past the `catch` below.
    return await backend.sync.pushToServer();
  } catch (error) {
    backend.logger.error("force sync err:", error);
    return { success: false, message: errorMessage(error) };
  }
}
