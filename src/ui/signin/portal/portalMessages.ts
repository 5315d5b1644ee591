/*
 * Carries out what the account portal asks for in its messages. A message is first checked against
 * the known shapes; a logout is handled at once, while the others first fetch the list of
 * businesses. The portal's ids are then looked up in that list, and the outcome is a switch, a
 * move away from a deleted business, or just the refreshed list.
 */
import { z } from "zod";
import { edition } from "#ui/core/branding/edition.ts";
import { bridge } from "#ui/core/bridge.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { setSelectedBusiness, type TenantEntry } from "#ui/core/session/authSlice.ts";
import { selectTenantId } from "#ui/core/session/selectors.ts";
import { resetBusinessState } from "#ui/core/store/sharedSlice.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { askToLogOut } from "../account/LogoutConfirmDialog.tsx";
import { paths } from "../paths.ts";
import { fetchTenants } from "../session/account.ts";
import { switchBusiness } from "../session/switchBusiness.ts";

/**
 * Accepts the id as text too, so "7" becomes 7 and can be compared strictly with the ids in the
 * list.
 */
const business = z.object({ id: z.coerce.number() });

const portalMessage = z.discriminatedUnion("action", [
  z.object({ action: z.literal("tenant_modified") }),
  z.object({ action: z.literal("tenant_delete"), tenantId: business, is_active: z.coerce.boolean().default(false) }),
  z.object({ action: z.literal("tenant_switch"), tenant_id: business }),
  z.object({ action: z.literal("logout") }),
]);

type Navigate = (path: string) => unknown;

/** The open business is gone. Goes on to another, or else to where one is chosen or created. */
const leaveDeletedBusiness =
  (next: TenantEntry | undefined, navigate: Navigate): AppThunk<Promise<unknown>> =>
  async (dispatch) => {
    if (next && (await dispatch(switchBusiness(next, { isGone: true })))) return navigate(edition.homePath);
    // Reached when no other business is left or switching to it failed. The page changes first;
    // then sync is stopped and the selection and business state are cleared.
    await navigate(next ? paths.picker : paths.createBusiness);
    bridge.sync.killProcesses();
    dispatch(setSelectedBusiness(null));
    dispatch(resetBusinessState());
  };

/** Acts on a message of the portal. A message only names a business: what is opened comes from the server's list. */
export const followPortal =
  (data: unknown, navigate: Navigate): AppThunk<Promise<unknown>> =>
  async (dispatch, getState) => {
    // Unknown messages give `undefined` here instead of an exception, and are dropped silently.
    const message = portalMessage.safeParse(data).data;
    if (!message) return;
    if (message.action === "logout") return askToLogOut();

    const listed = await dispatch(fetchTenants());
    if (!fetchTenants.fulfilled.match(listed)) return notify.error(listed.error.message);

    if (message.action === "tenant_switch") {
      const target = listed.payload.find(({ id }) => id === message.tenant_id.id);
      if (!target) return notify.error("User or tenant information is missing.");
      // Choosing the business that is already open skips the switch and just goes home.
      const isOpen = target.pivot.tenant_id === selectTenantId(getState());
      if (isOpen || (await dispatch(switchBusiness(target)))) return navigate(edition.homePath);
    }
    if (message.action === "tenant_delete" && message.is_active) {
      // The deleted id is passed over in case the list still holds it: with 3 and 5 listed and 3
      // deleted, 5 is next; with only 3, there is none.
      const next = listed.payload.find(({ id }) => id !== message.tenantId.id);
      return dispatch(leaveDeletedBusiness(next, navigate));
    }
  };
