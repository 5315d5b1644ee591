import { api, bridge, logError } from "#ui/core/bridge.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { logout } from "#ui/core/session/authSlice.ts";
import { selectIsInBusiness } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { selectEntry } from "./entrySlice.ts";

const LOGOUT_TIMEOUT_MS = 5000;

/** Every sign-out ends here. The page forgets the user and the business, and the guard leads to the sign-in. */
export const logoutLocally = (): AppThunk<Promise<void>> => async (dispatch) => {
  dispatch(logout());
  bridge.sync.killProcesses();
  await api.logout().catch((error) => logError("Error logging out", error));
};

/** A sign-out that the user did not ask for. However many causes arrive, only the first is shown. */
export const endSignIn =
  (reason: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!getState().auth.isLoggedIn) return;
    notify.error(reason);
    await dispatch(logoutLocally());
  };

/**
 * The back end has lost its sign-in. That says nothing of the user before a business is entered, nor while one is
 * being left for another: a business that has just been deleted refuses its last requests.
 */
export const sessionExpired =
  (reason: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!selectIsInBusiness(getState()) || selectEntry(getState()).step) return;
    await dispatch(endSignIn(reason || "Please log in again."));
  };

const logoutInServer = asyncAction(
  "auth/logoutInServer",
  async (_: undefined, { server, getState }) => {
    const { selectedBusiness, deviceId, deviceName } = getState().auth;
    const data = {
      user_id: selectedBusiness?.pivot.user_id,
      location: selectedBusiness?.business_address,
      device_id: deviceId,
      device_name: deviceName,
      device_type: "desktop",
    };
    await server.post("auth/logout", data, { signal: AbortSignal.timeout(LOGOUT_TIMEOUT_MS) });
  },
  { logAs: "Error logging out", spansBusinesses: true },
);

/** Signs out on the server and then, whatever it answers, here. */
export const signOut = (): AppThunk<Promise<void>> => async (dispatch) => {
  // A worker that still ran would take the withdrawn token for a sign-out from afar.
  bridge.sync.killProcesses();
  await dispatch(logoutInServer());
  await dispatch(logoutLocally());
};
