/*
 * Carries an account from the phone number to its list of businesses through requests to the
 * server. `requestOtp` comes before `verifyOtp`, because it has `readDevice` put the device name
 * into the store, where the verification finds it. The lists of businesses that arrive later also
 * go into the store first, and `fetchTenants` answers with what the selector then reads there.
 */
import { flavor } from "#ui/core/branding/edition.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { apiRequest } from "#ui/core/server/apiRequest.ts";
import {
  deviceRead,
  logout,
  signedIn,
  type TenantEntry,
  type TokenRecord,
  type User,
  updateTenants,
  updateUser,
} from "#ui/core/session/authSlice.ts";
import { selectBusinesses } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import type { AppThunk } from "#ui/core/store/store.ts";

const fetchDeviceId = asyncAction("fetchDeviceId/fetchDevice", () => dataOf(api.getDeviceId()), {
  logAs: "Unable to fetch Device Id",
});

const fetchDeviceName = asyncAction("auth/fetchDeviceName", () => dataOf(api.getDeviceName()), {
  logAs: "Unable to fetch Device Name",
});

/** How this computer introduces itself to the server. It can do without its name, but not without its id. */
export const readDevice = (): AppThunk<Promise<{ device_id: string; device_name: string }>> => async (dispatch) => {
  // Neither result is unwrapped, so each failure can be weighed by itself: a missing id throws
  // below, a missing name does not.
  const [id, name] = await Promise.all([dispatch(fetchDeviceId()), dispatch(fetchDeviceName())]);
  if (!fetchDeviceId.fulfilled.match(id)) throw new Error("Unable to get device ID. Please try again later.");
  // A rejected name makes the bracket `false`, which falls through to the empty string.
  const deviceName = (fetchDeviceName.fulfilled.match(name) && name.payload) || "";
  dispatch(deviceRead({ deviceId: id.payload, deviceName }));
  return { device_id: id.payload, device_name: deviceName };
};

export const requestOtp = asyncAction(
  "auth/addNew",
  async (phone: string, { dispatch }) => {
    // Throws without a device id, and then no code is requested, though the request itself sends
    // only the name.
    const { device_name } = await dispatch(readDevice());
    await apiRequest({ method: "POST", url: "auth/login", data: { phone, flavor, platform: "desktop", device_name } });
  },
  { logAs: "Unable to register auth" },
);

export const verifyOtp = asyncAction(
  "auth/otpVerify",
  async (credentials: { phone: string; otp: string }, { dispatch, getState }) => {
    const data = { ...credentials, flavor, platform: "desktop", device_name: getState().auth.deviceName };
    // Stands before the sign-out below, so a refused code throws here and leaves the present state
    // untouched.
    const record = await apiRequest<TokenRecord>({ method: "POST", url: "auth/verify-otp", data });
    // Nothing of an earlier user's business may stay beside the new token.
    dispatch(logout());
    dispatch(signedIn(record));
    // The state is fetched anew, since one read before the dispatches would not hold the new
    // record.
    return selectBusinesses(getState());
  },
  { logAs: "Unable to verify OTP", spansBusinesses: true },
);

export const fetchTenants = asyncAction(
  "auth/fetchTenant",
  async (_: undefined, { server, dispatch, getState }) => {
    // Needs a signed-in user, whose id becomes part of the path.
    const url = `authentication/get-tenants/${getState().auth.user?.id}`;
    dispatch(updateTenants((await server.get<{ tenants: TenantEntry[] }>(url)).tenants));
    return selectBusinesses(getState());
  },
  { logAs: "unable to fetch all tenants" },
);

interface CreatedBusiness {
  user: User & { tenants: TenantEntry[] };
  tenant: { id: number };
}

/** Resolves with the new business as the user's list shows it. */
export const createBusiness = asyncAction(
  "auth/createBuisnessDetails",
  async (details: object, { server, dispatch, getState }) => {
    // The spread comes first, so `flavor` and the user's phone win over fields of the same name in
    // `details`.
    const body = { ...details, flavor, phone: getState().auth.user?.phone };
    const { user, tenant } = await server.create<CreatedBusiness>("tenants", body);
    // User and list are stored before the search below, so they are up to date even if it throws.
    dispatch(updateUser(user));
    dispatch(updateTenants(user.tenants));
    // The answer's `tenant` is typed with an id alone; the full entry comes from the user's list.
    // With a `tenant.id` of 7, it is the entry whose `pivot.tenant_id` is 7.
    const business = user.tenants.find(({ pivot }) => pivot.tenant_id === tenant.id);
    if (!business) throw new Error("The new business is missing from the user's list");
    return business;
  },
  { logAs: "Unable to create business details" },
);
