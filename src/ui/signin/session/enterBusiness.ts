import { errorMessage, serverAwayMessage } from "#shared/errors.ts";
import { phoneDigits } from "#shared/values/identifiers.ts";
import { bridge } from "#ui/core/bridge.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { checkOnline } from "#ui/core/server/online.ts";
import { setSelectedBusiness, type TenantEntry } from "#ui/core/session/authSlice.ts";
import { updateInstall } from "#ui/core/session/initInstallSlice.ts";
import { saveAppConfig } from "#ui/core/settings/actions.ts";
import { settingsReceived } from "#ui/core/settings/settingsSlice.ts";
import { initialSynProcess, recordsChanged, resetBusinessState } from "#ui/core/store/sharedSlice.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { translate } from "#ui/i18n/index.ts";
import { selectEntry, stepReached } from "./entrySlice.ts";
import { createAppConfig, createTenantLocal, installTerminal, setCurrentTenantLocal } from "./installation.ts";
import { logoutLocally } from "./signOut.ts";

const PHONE_KEY = "lastPhone";

/** With which a business was last entered on this computer. Whoever signs in with another number may find no business. */
export const lastPhone = () => localStorage.getItem(PHONE_KEY) ?? "";

/** Puts the back end back on the business that the page shows. If even that fails, nobody may go on working. */
const returnToSelectedBusiness = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { auth, initInstall: install } = getState();
  const business = auth.selectedBusiness;
  if (!business) return;
  try {
    await dispatch(setCurrentTenantLocal(business)).unwrap();
    await dispatch(createAppConfig({ business, install })).unwrap();
    // Whatever was read meanwhile came from the other database.
    dispatch(recordsChanged());
  } catch {
    await dispatch(logoutLocally());
  }
};

const moveInto =
  (business: TenantEntry): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    dispatch(stepReached("terminal"));
    const { install, settings } = await dispatch(installTerminal(business)).unwrap();

    bridge.sync.killProcesses();
    try {
      dispatch(stepReached("database"));
      const openDatabase = getState().auth.selectedBusiness ? setCurrentTenantLocal : createTenantLocal;
      await dispatch(openDatabase(business)).unwrap();
      dispatch(stepReached("configuration"));
      await dispatch(createAppConfig({ business, install })).unwrap();
    } catch (error) {
      await dispatch(returnToSelectedBusiness());
      throw error;
    }

    // The page changes over in one go, and only now that nothing can fail any more.
    dispatch(resetBusinessState());
    dispatch(setSelectedBusiness(business));
    dispatch(updateInstall(install));
    dispatch(settingsReceived(settings));
    dispatch(initialSynProcess(true));
    localStorage.setItem(PHONE_KEY, phoneDigits(getState().auth.user?.phone ?? ""));
    void dispatch(saveAppConfig());
  };

async function failureText(error: unknown): Promise<string> {
  if (!(await checkOnline())) return translate(serverAwayMessage);
  return errorMessage(error) || translate("Failed to login! Access might be forbidden!");
}

/**
 * The one way into a business: from the sign-in, the picker, a creation, the account menu and the portal.
 * Resolves with false after a failure, which it has shown; the business that was open is then open still.
 */
export const enterBusiness =
  (business: TenantEntry): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (selectEntry(getState()).step) return false;
    try {
      await dispatch(moveInto(business));
      return true;
    } catch (error) {
      notify.error(await failureText(error));
      return false;
    } finally {
      dispatch(stepReached(null));
      if (getState().auth.selectedBusiness) bridge.sync.startProcesses();
    }
  };
