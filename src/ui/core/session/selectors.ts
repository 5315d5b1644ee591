import { createSelector } from "@reduxjs/toolkit";
import type { Flavor } from "#shared/editions.ts";
import type { Permission } from "#shared/permissions.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { flavor } from "../branding/edition.ts";
import type { RootState } from "../store/store.ts";

export const selectAccessToken = (state: RootState) => state.auth.accessToken?.access_token;
export const selectIsSignedIn = (state: RootState) => state.auth.isLoggedIn && Boolean(selectAccessToken(state));
export const selectTenantId = (state: RootState) => state.auth.selectedBusiness?.pivot.tenant_id;
export const selectUserId = (state: RootState) => state.auth.selectedBusiness?.pivot.user_id;
export const selectIsOwner = (state: RootState) => isFlagOn(state.auth.selectedBusiness?.pivot.is_owner);

/** Staff may not delete records, and see profits only above the lists of vouchers. */
export const selectIsStaff = (state: RootState) => state.initInstall.role?.name === "staff";
export const selectIsTrainer = (state: RootState) => state.initInstall.role?.name === "trainer";

/** Signed in, with a business installed on this terminal. */
export const selectIsInBusiness = (state: RootState) =>
  selectIsSignedIn(state) && state.auth.selectedBusiness !== null && state.initInstall.terminalId !== null;

/** The user's businesses of the running edition, in the server's order. */
export const selectBusinesses = createSelector([(state: RootState) => state.auth.tenants], (tenants) =>
  tenants.filter((tenant) => tenant.flavor === flavor),
);

/** What a screen or command asks of the user. */
export interface Access {
  right?: Permission;
  ownerOnly?: boolean;
  edition?: Flavor;
}

/** The one test of access, behind the guard, the menu, Quick Add and the shortcuts. The owner holds every right. */
export const selectMayAccess = createSelector(
  [selectIsOwner, (state: RootState) => state.initInstall.permissions],
  (isOwner, permissions) =>
    ({ right, ownerOnly, edition = flavor }: Access): boolean =>
      edition === flavor && (isOwner || (!ownerOnly && (!right || permissions.includes(right)))),
);
