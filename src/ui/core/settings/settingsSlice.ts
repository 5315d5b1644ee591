import { createSlice, type PayloadAction } from "@reduxjs/toolkit";
import type { BusinessSettings } from "#shared/records/settings.ts";

const initialState = { dataSetting: {} as BusinessSettings };

/** The business settings as last read or saved. They survive a restart; a settings page edits a copy in its form. */
export const getSettingSlice = createSlice({
  name: "getSetting",
  initialState,
  reducers: {
    settingsReceived(state, { payload }: PayloadAction<BusinessSettings>) {
      // An unchanged answer keeps the old record, so that open forms are not seeded again.
      if (JSON.stringify(payload) !== JSON.stringify(state.dataSetting)) state.dataSetting = payload;
    },
  },
});

export const { settingsReceived } = getSettingSlice.actions;
