import { createSlice, type PayloadAction } from "@reduxjs/toolkit";
import { type ImportStatusSummary, isImportRunning } from "#shared/imports/jobs.ts";
import type { ImportKind } from "#shared/imports/kinds.ts";
import { dataOf } from "#ui/core/bridge.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { selectorOf } from "#ui/core/store/hooks.ts";
import type { RootState } from "#ui/core/store/store.ts";
import { bridgeOf } from "../kinds.ts";

type ImportStatusEntry = ImportStatusSummary | null;

/** An empty answer means that the job has been announced and is gone. */
export const readImportStatus = asyncAction(
  "importStatuses/read",
  (kind: ImportKind): Promise<ImportStatusEntry> => dataOf(bridgeOf(kind).getStatus()),
  { logAs: "Failed to sync import statuses" },
);

/** The latest job of each kind. Events and readings both end here, and panel, menu and chip all follow it. */
export const importStatuses = createSlice({
  name: "importStatuses",
  initialState: {} as Partial<Record<ImportKind, ImportStatusEntry>>,
  reducers: {
    updateImportStatus(state, { payload }: PayloadAction<{ kind: ImportKind; summary: ImportStatusSummary }>) {
      state[payload.kind] = payload.summary;
    },
  },
  extraReducers: (builder) =>
    builder.addCase(readImportStatus.fulfilled, (state, { meta, payload }) => {
      state[meta.arg] = payload;
    }),
});

export const { updateImportStatus } = importStatuses.actions;

export const selectImportStatus = (state: RootState, kind: ImportKind) => selectorOf(importStatuses)(state)[kind];

export const selectIsRunning = (state: RootState, kind: ImportKind) => isImportRunning(selectImportStatus(state, kind));
