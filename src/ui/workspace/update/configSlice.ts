import { createSlice, type PayloadAction } from "@reduxjs/toolkit";
import type { PendingUpdate } from "#shared/bridge/events.ts";
import { selectorOf } from "#ui/core/store/hooks.ts";

export type UpdateStage =
  | { name: "available" | "syncing" | "synced" | "downloaded" }
  | { name: "downloading"; downloadProgress: number }
  | { name: "blocked"; pendingCount: number }
  | { name: "failed"; updateError: string };

interface ConfigState {
  /** The update that must be installed. Once there is one, it stays until the program ends. */
  updateInfo: PendingUpdate | null;
  stage: UpdateStage;
}

const initialState: ConfigState = { updateInfo: null, stage: { name: "available" } };

export const configSlice = createSlice({
  name: "config",
  initialState,
  reducers: {
    updateAvailable: (_, { payload }: PayloadAction<PendingUpdate>): ConfigState => ({
      updateInfo: payload,
      stage: { name: payload.downloaded ? "downloaded" : "available" },
    }),
    stageReached(state, { payload }: PayloadAction<UpdateStage>) {
      state.stage = payload;
    },
  },
});

export const { updateAvailable, stageReached } = configSlice.actions;
export const selectUpdate = selectorOf(configSlice);
