import { timeRequest } from "#shared/sync/timeRequest.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { parseRecord } from "#shared/values/json.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { apiRequest, ServerError } from "#ui/core/server/apiRequest.ts";
import { updateInstall } from "#ui/core/session/initInstallSlice.ts";
import { selectAccessToken, selectTenantId, selectUserId } from "#ui/core/session/selectors.ts";
import { fetchSettings } from "#ui/core/settings/actions.ts";
import { settingsReceived } from "#ui/core/settings/settingsSlice.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { fetchTenants } from "./account.ts";
import type { TerminalAnswer } from "./installation.ts";
import { endSignIn } from "./signOut.ts";
import { switchBusiness } from "./switchBusiness.ts";
import { isTokenExpired } from "./token.ts";

const getTerminalUserById = asyncAction(
  "deviceList/getTerminalUserById",
  (_: undefined, { server, getState }) =>
    server.get<{ terminal?: { id: number; is_open?: number }[] }>(`terminals/user/${selectUserId(getState())}`),
  { logAs: "Unable to fetch terminal user" },
);

const getUserActiveStatus = asyncAction(
  "auth/getUserActiveStatus",
  (_: undefined, { server, getState }) =>
    server.get<{ active_status?: number }>(`tenant-users/get-user-status/${getState().auth.user?.phone}`),
  { logAs: "Unable to fetch user active status" },
);

const isDefinitelyOff = (flag: number | undefined) => flag !== undefined && !isFlagOn(flag);

/** Finds out what happened to this sign-in while the program was closed. No answer ends nothing. */
export const checkSignIn = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const [terminals, status] = await Promise.all([dispatch(getTerminalUserById()), dispatch(getUserActiveStatus())]);
  if (getUserActiveStatus.fulfilled.match(status) && isDefinitelyOff(status.payload.active_status)) {
    return dispatch(endSignIn("The user has been deactivated."));
  }
  if (!getTerminalUserById.fulfilled.match(terminals)) return;
  const terminal = terminals.payload.terminal?.find(({ id }) => Number(id) === getState().initInstall.terminalId);
  if (isDefinitelyOff(terminal?.is_open)) {
    await dispatch(endSignIn("You were logged out from this device. Please log in again."));
  }
};

/** The server's clock decides: this machine's may be wrong, and without the server nobody could sign in again. */
export const checkToken = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const token = selectAccessToken(getState()) ?? "";
  if (!isTokenExpired(token)) return;
  const answer = await apiRequest<{ server_time_ms?: number }>(timeRequest()).catch(() => null);
  // No answer tells no time, nor does a strange program at the server's address. Neither ends the sign-in.
  if (isTokenExpired(token, Number(answer?.server_time_ms))) await dispatch(endSignIn("Please log in again."));
};

const fetchPermission = asyncAction(
  "fetchPermission/fetch",
  async (_: undefined, { server, getState }) => {
    const { deviceId, deviceName } = getState().auth;
    const body = { user_id: selectUserId(getState()), device_id: deviceId, device_name: deviceName };
    try {
      return await server.put<TerminalAnswer>("tenants/get-acl", body);
    } catch (error) {
      if (!(error instanceof ServerError) || error.status !== 401) throw error;
      await apiRequest(timeRequest());
      return { refusal: error.message };
    }
  },
  { logAs: "Error Fetch Permission" },
);

/** Brings the user's rights and businesses, the settings and their stored copy up to date. What fails stays as it was. */
export const refreshFromServer = (): AppThunk<Promise<void>> => async (dispatch) => {
  const answer = await dispatch(fetchPermission());
  if (fetchPermission.fulfilled.match(answer)) {
    if ("refusal" in answer.payload) return dispatch(endSignIn(answer.payload.refusal));
    const { role, permissions } = answer.payload.acl;
    dispatch(updateInstall({ role, permissions }));
  }
  await Promise.allSettled([dispatch(fetchSettings()), dispatch(fetchTenants())]);
};

const getAppConfig = asyncAction("setting/getAppConfig", async () => (await dataOf(api.getSettingsConfig()))[0]);

/**
 * Tells whether the page and the open database belong together and hold the settings that billing needs.
 * The stored copy is never newer than the page's own settings, so it is used only in their absence.
 */
export const hasUsableConfig =
  (isOnline: boolean): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const read = await dispatch(getAppConfig());
    if (!getAppConfig.fulfilled.match(read)) return true;
    const business = getState().auth.selectedBusiness;
    if (!read.payload && business) {
      // An empty database has taken the place of a damaged one, and only the server can fill it.
      if (isOnline) await dispatch(switchBusiness(business, { isGone: true }));
      return true;
    }
    if (Number(read.payload?.tenant_id) !== selectTenantId(getState())) return false;
    if (Object.keys(getState().getSetting.dataSetting).length > 0) return true;
    const stored = parseRecord(read.payload?.settings);
    if (stored) dispatch(settingsReceived(stored));
    return isOnline || stored !== null;
  };
