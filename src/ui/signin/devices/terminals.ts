/*
 * Describes a terminal as the server sends it, fetches the list of them and asks the server to log
 * out chosen ones. The device page reads the list through useQuery and dispatches the logout with
 * its ticked rows.
 */
import { flavor } from "#ui/core/branding/edition.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

export interface Terminal {
  id: number;
  device_id: string;
  device_name: string | null;
  terminal_code: string | null;
  terminal_number: number | string;
  is_open: number;
  device_type: string;
  user?: { name?: string | null } | null;
}

/** Every terminal of the business. */
export const deviceTerminal = querySlice<Terminal[]>(
  "deviceTerminal",
  "deviceTerminal/fetchDevices",
  async (_, { server }) => (await server.get<{ data: Terminal[] }>("terminals")).data,
  { watches: [] },
);

export const logoutOtherDevices = asyncAction(
  "deviceList/logoutOtherDevice",
  (terminals: Terminal[], { server, getState }) => {
    const business = getState().auth.selectedBusiness;
    // The same user and address go with each terminal; id and device_type are added per entry, so
    // several terminals take one request.
    const signOut = { user_id: business?.pivot.user_id, location: business?.business_address, is_open: false, flavor };
    return server.post(
      "auth/logout-device",
      terminals.map(({ id, device_type }) => ({ ...signOut, id, device_type })),
    );
  },
  { logAs: "Error logging out other device" },
);
