/*
 * Keeps which terminal this is and what its user may do, until logout resets it.
 */
import { createSlice, type PayloadAction } from "@reduxjs/toolkit";
import type { Permission } from "#shared/permissions.ts";
import { logout } from "./authSlice.ts";

export interface InstallState {
  /**
   * While null, `selectIsInBusiness` is false and requests carry no terminal header.
   */
  terminalId: number | null;
  terminalCode: string;
  role: { name: string } | null;
  permissions: Permission[];
}

const initialState: InstallState = { terminalId: null, terminalCode: "", role: null, permissions: [] };

/** This terminal's identity and the user's rights in the selected business. It survives a restart. */
export const initInstallSlice = createSlice({
  name: "initInstall",
  initialState,
  reducers: {
    // The merge is shallow: given permissions replace the old list whole, and omitted fields stay.
    updateInstall: (state, { payload }: PayloadAction<Partial<InstallState>>) => ({ ...state, ...payload }),
  },
  extraReducers: (builder) => builder.addCase(logout, () => initialState),
});

export const { updateInstall } = initInstallSlice.actions;
