import { createSlice, type PayloadAction } from "@reduxjs/toolkit";
import type { PendingUpdate } from "#shared/bridge/events.ts";
import { selectorOf } from "#ui/core/store/hooks.ts";

export type UpdateStage =
  | { name: "available" | "syncing" | "synced" | "downloaded" }
  | { name: "downloading"; downloadProgress: number }
  | { name: "blocked"; pendingCount: number }
  | { name: "failed"; updateError: string };

interface ConfigState {
  /** The update that must be installed, for as long as the feed offers it. */
  updateInfo: PendingUpdate | null;
  stage: UpdateStage;
  /** The update cannot be had now, and the user goes on without it. */
  isPutOff: boolean;
}

const initialState: ConfigState = { updateInfo: null, stage: { name: "available" }, isPutOff: false };

export const configSlice = createSlice({
  name: "config",
  initialState,
  reducers: {
    updateAvailable: (_, { payload }: PayloadAction<PendingUpdate>): ConfigState => ({
      updateInfo: payload,
      stage: { name: payload.downloaded ? "downloaded" : "available" },
      isPutOff: false,
    }),
    updateWithdrawn: () => initialState,
    putOff(state) {
      state.isPutOff = true;
    },
    stageReached(state, { payload }: PayloadAction<UpdateStage>) {
      state.stage = payload;
    },
  },
});

export const { updateAvailable, updateWithdrawn, stageReached, putOff } = configSlice.actions;
export const selectUpdate = selectorOf(configSlice);
