import { serverAwayMessage } from "#shared/errors.ts";
import { bridge, logError } from "#ui/core/bridge.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { checkOnline } from "#ui/core/server/online.ts";
import type { TenantEntry } from "#ui/core/session/authSlice.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { enterBusiness } from "./enterBusiness.ts";
import { selectEntry, setSwitching } from "./entrySlice.ts";

const syncRunningMessage = "Business sync is running. Please wait and click again.";

/** Has the back end stop its worker, or tells the user why it will not. */
async function stopWorker(): Promise<boolean> {
  try {
    const { active, ready } = await bridge.syncStatus.getActivityStatus();
    if (active) notify.info(syncRunningMessage);
    else if (!ready) notify.error("Could not stop the current business worker. Please retry.");
    return !active && ready;
  } catch (error) {
    logError("Could not check business sync", error);
    notify.error("Could not check business sync. Please retry.");
    return false;
  }
}

async function mayLeaveFor({ pivot }: TenantEntry, isSyncing: boolean): Promise<boolean> {
  if (isSyncing) notify.info(syncRunningMessage);
  else if (!pivot?.user_id || !pivot.tenant_id) notify.error("User or tenant information is missing.");
  else if (!(await checkOnline())) notify.error(serverAwayMessage);
  else return stopWorker();
  return false;
}

/**
 * Leaves the open business for another, behind a cover. Resolves with whether it did.
 * A business that `isGone` has no synchronisation to wait for.
 */
export const switchBusiness =
  (target: TenantEntry, { isGone = false } = {}): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (selectEntry(getState()).isSwitching) return false;
    dispatch(setSwitching(true));
    try {
      const mayLeave = isGone || (await mayLeaveFor(target, getState().sharedSlice.isSyncing));
      return mayLeave && (await dispatch(enterBusiness(target)));
    } finally {
      dispatch(setSwitching(false));
    }
  };
