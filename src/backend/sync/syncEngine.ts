import type { SyncStatus } from "#shared/bridge/events.ts";
import { createReconciliationService, type ReconciliationService } from "./reconciliation/service.ts";
import { createResourceLocks } from "./resourceSyncLock.ts";
import { openSyncLink, type SyncBackend, type SyncLink, type SyncScope } from "./syncLink.ts";

/** Keeps hold of all sync work in the back end, so that a stop can cancel it and wait for its end. */
export function createSyncEngine(backend: SyncBackend, onSessionInvalid: () => void) {
  const inFlight = new Set<Promise<unknown>>();
  const shared = {
    backend,
    withResourceLocks: createResourceLocks(),
    clock: { hasCheckedSystemTime: false },
    warnings: new Set<string>(),
    sendStatus: (status: SyncStatus) => backend.shell.send("sync-status", { source: "reconciliation", ...status }),
  };
  let current = begin();

  function begin() {
    const controller = new AbortController();
    const scope: SyncScope = { ...shared, signal: controller.signal };
    return { controller, scope, service: createReconciliationService(scope, onSessionInvalid) };
  }

  function track<Result>(work: Promise<Result>): Promise<Result> {
    inFlight.add(work);
    return work.finally(() => inFlight.delete(work));
  }

  const reconciliation: ReconciliationService = {
    request: (trigger, notification) => track(current.service.request(trigger, notification)),
    queueLogout: (queued) => track(current.service.queueLogout(queued)),
    isRunning: () => current.service.isRunning(),
  };

  return {
    reconciliation,
    /** Aborted by the next stop. */
    signal: () => current.scope.signal,
    /** Resolves to undefined while no business is installed. */
    withLink<Result>(work: (link: SyncLink) => Promise<Result>): Promise<Result | undefined> {
      return track(openSyncLink(current.scope).then((link) => (link ? work(link) : undefined)));
    },
    async whenIdle(): Promise<void> {
      while (inFlight.size > 0) await Promise.allSettled(inFlight);
    },
    /** Cancels what is in flight and waits for it to end. Work that is asked for later starts afresh. */
    async stop(): Promise<void> {
      current.controller.abort();
      current = begin();
      await Promise.allSettled(inFlight);
    },
  };
}
