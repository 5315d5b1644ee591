/*
 * Turns status events of the sync engine into store actions and warnings. The listener switches
 * the running flags itself and passes changed resource types to a reporter, which gathers them in
 * a set and dispatches them together after a short delay.
 */
import { useEffect } from "react";
import type { SyncStatus } from "#shared/bridge/events.ts";
import { type SyncResourceType, syncResourceTypes } from "#shared/sync/syncResources.ts";
import { bridge } from "#ui/core/bridge.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { initialSynProcess, recordsChanged, syncingProcess } from "#ui/core/store/sharedSlice.ts";
import type { AppDispatch } from "#ui/core/store/store.ts";

/** The steps of one run report in quick succession; the lists reload once for them all. */
const GATHER_MS = 100;

function createChangeReporter(dispatch: AppDispatch) {
  const gathered = new Set<SyncResourceType>();
  function flush() {
    dispatch(recordsChanged([...gathered]));
    gathered.clear();
  }
  return (types: readonly SyncResourceType[]) => {
    // Only a report that finds the set empty starts the timer, so this test must come before the
    // loop that fills the set. Reports at 0, 40 and 90 ms leave as one action at about 100 ms.
    if (gathered.size === 0 && types.length > 0) setTimeout(flush, GATHER_MS);
    for (const type of types) gathered.add(type);
  };
}

function createSyncListener(dispatch: AppDispatch) {
  const reportChanged = createChangeReporter(dispatch);
  function endRun() {
    dispatch(syncingProcess(false));
    dispatch(initialSynProcess(false));
  }
  return (event: SyncStatus): unknown => {
    switch (event.status) {
      case "started":
        return dispatch(syncingProcess(true));
      case "finished":
        reportChanged(event.changed ?? []);
        return endRun();
      case "reconciliation_completed":
      case "reconciliation_failed":
        return endRun();
      case "data-changed":
        // A missing list stands for every resource type here, but for none in a finished run.
        return reportChanged(event.changed ?? syncResourceTypes);
      case "clock-warning":
        return notify.warning(event.message || "Device time differs from server time.");
    }
  };
}

/** Keeps the sync chip, the first-sync cover and every query in step with synchronisation. */
export function useSyncStatus(): void {
  const dispatch = useAppDispatch();
  useEffect(() => bridge.syncStatus.onStatus(createSyncListener(dispatch)), [dispatch]);
}
