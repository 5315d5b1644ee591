import { selectUserId } from "#ui/core/session/selectors.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

/** The code that lets the user into the portal. */
export const manageAccount = querySlice(
  "manageAccount",
  "manageAccount/fetchToken",
  (_: number, { server, getState }) =>
    server.get<{ code: string }>(`authentication/get-authenticate/${selectUserId(getState())}`),
  { logAs: "Error while fetching account details", watches: [] },
);
