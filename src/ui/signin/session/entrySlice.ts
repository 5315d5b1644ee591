import { createSlice, type PayloadAction } from "@reduxjs/toolkit";
import { selectorOf } from "#ui/core/store/hooks.ts";

export type EntryStep = "terminal" | "database" | "configuration";

const initialState = { step: null as EntryStep | null, isSwitching: false };

/** How far the way into a business has come. It is kept here because the screens come and go meanwhile. */
export const entrySlice = createSlice({
  name: "businessEntry",
  initialState,
  reducers: {
    stepReached: (state, { payload }: PayloadAction<EntryStep | null>) => ({ ...state, step: payload }),
    setSwitching: (state, { payload }: PayloadAction<boolean>) => ({ ...state, isSwitching: payload }),
  },
});

export const { stepReached, setSwitching } = entrySlice.actions;
export const selectEntry = selectorOf(entrySlice);
