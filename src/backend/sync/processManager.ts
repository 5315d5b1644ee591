import { setTimeout } from "node:timers/promises";
import { type AppStatus, STARTING_MESSAGE } from "#shared/bridge/events.ts";
import { errorMessage } from "#shared/errors.ts";
import type { TenantNotification } from "#shared/notifications/tenantNotification.ts";
import { WENT_BACK } from "#shared/sync/booksMark.ts";
import { parseRecord } from "#shared/values/json.ts";
import { getBlockingImportQueue } from "../imports/guard.ts";
import { isInvalidSessionError, RequestError, refusalTypeOf } from "../session/serverClient.ts";
import { clearSessionState, hasValidSession, type SessionCheck } from "../session/sessionState.ts";
import { pushToServer, type UploadOutcome } from "./push/batchUpload.ts";
import { pushQueuedChanges } from "./push/directPush.ts";
import { parseNotification } from "./realtime/notifications.ts";
import { fetchAndCacheReverbConfig } from "./realtime/socketSettings.ts";
import { askSharedMark, readMarks } from "./recovery/marks.ts";
import { setAsideMessage, warnUser } from "./recovery/warnings.ts";
import { createSyncEngine } from "./syncEngine.ts";
import type { SyncBackend, SyncLink } from "./syncLink.ts";
import { createBackoff } from "./worker/backoff.ts";
import type { FromWorker, ToWorker } from "./worker/messages.ts";
import { spawnWorker, type WorkerProcess, type WorkerStarter } from "./worker/workerProcess.ts";

const WORKER_RESTART_BASE_MS = 2000;
const WORKER_RESTART_MAX_MS = 60_000;
const LOG_IN_AGAIN = "Please log in again.";
const CONNECTING: AppStatus = { status: "sync-connecting", message: "Connecting to server…" };

export interface ProcessManager {
  /** Starts the worker from the saved sign-in, if need be after a pause; false when that is refused. Never rejects. */
  spawnSyncProcesses(pauseMs?: number): Promise<boolean>;
  /** Ends the worker, cancels every run and push, and resolves once they are over. Never rejects. */
  killSyncProcesses(): Promise<void>;
  hasRunningSyncProcesses(): boolean;
  /** Uploads the whole queue as one batch. */
  pushToServer(): Promise<UploadOutcome>;
  /** Asks for a reconciliation run; resolves at once when one is in progress, which another then follows. */
  reconcile(trigger: string, notification?: TenantNotification): Promise<boolean>;
  isReconciling(): boolean;
  isImportPending(): Promise<boolean>;
  /** Resolves when no run and no push is in flight. */
  whenIdle(): Promise<void>;
  getAppStatus(): AppStatus | null;
  /** Dropped while no worker runs. */
  tellWorker(message: ToWorker): void;
}

/** Has the imports that ended while the program was closed pulled, and their results told. */
async function passOnStartupImports(
  { backend, db, config, signal }: SyncLink,
  request: ProcessManager["reconcile"],
): Promise<void> {
  for (const event of await backend.imports.fetchStartupEvents(db, signal)) {
    const notification = parseNotification(event, config.tenant_id, "");
    if (!notification?.import_batch_id || signal.aborted) continue;
    await request("startup-import-notification", notification);
  }
}

/** Supervises the background worker, answers it, and turns a refused sign-in into an orderly sign-out. */
export function createProcessManager(backend: SyncBackend, startWorker: WorkerStarter = spawnWorker): ProcessManager {
  const { logger } = backend;
  const engine = createSyncEngine(backend, invalidateServerSession);
  const restart = createBackoff(WORKER_RESTART_BASE_MS, WORKER_RESTART_MAX_MS);
  let worker: WorkerProcess | undefined;
  let appStatus: AppStatus | null = null;
  let queuedLogoutMessage: string | undefined;

  function sendAppStatus(status: AppStatus) {
    appStatus = status;
    backend.shell.send("app-status", status);
  }

  /**
   * Asks until the saved sign-in can be read or synchronisation stops, as often as a worker is restarted: a database that
   * is locked for the moment must not sign anybody out.
   */
  async function readSignIn(signal: AbortSignal): Promise<SessionCheck> {
    const retry = createBackoff(WORKER_RESTART_BASE_MS, WORKER_RESTART_MAX_MS);
    for (;;) {
      const session = await hasValidSession(backend);
      if (session.reason !== "validation_error" || signal.aborted) return session;
      // A worker that is connected already would never take this notice back.
      if (appStatus?.status !== "sync-ready") sendAppStatus({ status: "sync-connecting", message: session.trouble });
      await new Promise<void>((resolve) => retry.schedule(resolve));
    }
  }

  async function start(isRestart: boolean, pauseMs = 0): Promise<boolean> {
    const signal = engine.signal();
    const session = await readSignIn(signal);
    for (const file of backend.tenants.takeSetAside()) warnUser({ backend }, setAsideMessage(file), "Damaged file");
    if (pauseMs && session.valid) await setTimeout(pauseMs);
    if (signal.aborted || queuedLogoutMessage) return false;
    if (!session.valid) {
      logger.info(`Sync processes not started - invalid session (${session.reason}).`);
      if (session.reason !== "empty_database") endSession(LOG_IN_AGAIN);
      return false;
    }
    // A worker that is connected already would never take back a "starting" notice.
    if (worker) return true;
    logger.info("Sync processes spawning...");
    sendAppStatus({ status: "sync-starting", message: STARTING_MESSAGE });
    if (!isRestart) restart.reset();
    try {
      worker = startWorker(backend, { onMessage: handleSyncWorkerMessage, onExit: scheduleWorkerRestart });
      logger.info("Reconciliation process started.");
      engine
        .withLink((link) => passOnStartupImports(link, engine.reconciliation.request))
        .catch((error: unknown) => logger.error("Startup import check failed", error));
      return true;
    } catch (error) {
      logger.error("Error spawning sync processes:", error);
      scheduleWorkerRestart(null);
      return false;
    }
  }

  function scheduleWorkerRestart(code: number | null) {
    worker = undefined;
    const seconds = !queuedLogoutMessage && restart.schedule(() => start(true));
    if (!seconds) return;
    logger.warn(`[sync] Reconciliation worker exited; restarting in ${seconds}s (exit code ${code}).`);
    sendAppStatus(CONNECTING);
  }

  /** Also completes a sign-out that is queued. */
  async function killSyncProcesses(): Promise<void> {
    const stopping = worker;
    worker = undefined;
    restart.reset();
    if (!stopping) logger.info("No sync processes to kill.");
    backend.events.emit("syncStopped");
    await Promise.all([engine.stop(), stopping?.stop()]);
    if (queuedLogoutMessage) endSession(queuedLogoutMessage);
    queuedLogoutMessage = undefined;
  }

  function endSession(message: string) {
    clearSessionState(backend);
    sendAppStatus({ status: "session-expired", message });
  }

  /** The worker stays up meanwhile: the sign-out may be waiting for an import whose end the channel reports. */
  function invalidateServerSession(message?: string) {
    if (queuedLogoutMessage) return;
    queuedLogoutMessage = message || LOG_IN_AGAIN;
    restart.reset();
    void engine.reconciliation.queueLogout({ logout, isImportPending });
  }

  /** A server that was put back forgets whom it has met since. It must hear of that before it numbers this terminal anew. */
  async function logout(): Promise<void> {
    const showMark = async ({ db, config, signal }: SyncLink) => {
      const marks = await readMarks(db, 1);
      await askSharedMark(backend.server, { tenant_id: config.tenant_id, marks }, signal);
    };
    await engine.withLink(showMark).catch(() => undefined);
    await killSyncProcesses();
  }

  async function isImportPending(): Promise<boolean> {
    try {
      const db = await backend.tenants.getKnexForCurrentTenant();
      return Boolean(db && (await getBlockingImportQueue(backend, db, undefined, engine.signal())));
    } catch (error) {
      logger.error(`[auth] Import check failed: ${errorMessage(error)}`);
      return false;
    }
  }

  async function answerSettingsRequest(asking: WorkerProcess | undefined): Promise<void> {
    const session = await readSignIn(engine.signal());
    if (asking !== worker) return;
    if (!session.valid) {
      logger.info(`[syncSocket] Ignoring socket setup — invalid session (${session.reason}).`);
      asking?.send({ type: "sync-session-invalid" });
      if (session.reason !== "empty_database") {
        sendAppStatus({ status: "session-expired", message: LOG_IN_AGAIN });
      }
      return;
    }
    try {
      asking?.send({ type: "socket-config-updated", config: await engine.withLink(fetchAndCacheReverbConfig) });
    } catch (error) {
      if (asking !== worker) return;
      logger.error(`Unable to provide socket config: ${errorMessage(error)}`);
      if (error instanceof RequestError && isInvalidSessionError(error)) {
        invalidateServerSession(String(parseRecord(error.responseData)?.message ?? ""));
      } else {
        asking?.send({ type: "socket-config-updated" });
      }
    }
  }

  async function onChannelRefused(asking: WorkerProcess | undefined): Promise<void> {
    const isFinal = await backend.server.isServerItself();
    if (asking !== worker) return;
    if (isFinal) invalidateServerSession();
    else asking?.send({ type: "socket-config-updated" });
  }

  function handleSyncWorkerMessage(message: FromWorker): unknown {
    switch (message.type) {
      case "reconciliation-request":
        return engine.reconciliation.request(message.trigger, message.notification);
      case "socket-config-request":
        return answerSettingsRequest(worker);
      case "socket-connecting":
        return sendAppStatus(CONNECTING);
      case "socket-ready":
        return sendAppStatus({ status: "sync-ready", message: "Realtime sync connected." });
      case "socket-session-invalid":
        return onChannelRefused(worker);
      case "socket-auth-notification":
        return invalidateServerSession(
          message.trigger === "auth.deactive"
            ? "The user has been deactivated."
            : "You were logged out from this device. Please log in again.",
        );
      case "socket-business-notification":
        return backend.events.emit("businessNotification", message.notification);
    }
  }

  /** Only a run settles with a server that has gone back, and while an update waits nothing else asks for one. */
  async function uploadQueue(): Promise<UploadOutcome> {
    let hasGoneBack = false;
    const noteRefusal = (error: unknown) => {
      hasGoneBack ||= refusalTypeOf(error) === WENT_BACK;
      throw error;
    };
    // The page shows the progress only of the uploads that a run makes.
    const upload = () =>
      engine.withLink((link) =>
        pushToServer({
          ...link,
          sendStatus() {},
          request: (request) => link.request<never>(request).catch(noteRefusal),
        }),
      );
    let outcome = await upload();
    if (hasGoneBack) {
      await engine.reconciliation.request("server-went-back");
      outcome = await upload();
    }
    return outcome ?? { success: false, message: "No tenant available" };
  }

  backend.events.on("queued", (changes) => {
    engine
      .withLink((link) => pushQueuedChanges(link, changes))
      .catch((error: unknown) => logger.error("Sync/queue error!", error));
  });

  return {
    spawnSyncProcesses: (pauseMs) => start(false, pauseMs),
    killSyncProcesses,
    hasRunningSyncProcesses: () => worker !== undefined,
    pushToServer: uploadQueue,
    reconcile: engine.reconciliation.request,
    isReconciling: engine.reconciliation.isRunning,
    isImportPending,
    whenIdle: engine.whenIdle,
    getAppStatus: () => appStatus,
    tellWorker: (message) => worker?.send(message),
  };
}
