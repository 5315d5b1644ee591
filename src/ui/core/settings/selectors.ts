import { createSelector } from "@reduxjs/toolkit";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { isFlagOnByDefault } from "#shared/values/flags.ts";
import { useAppSelector } from "../store/hooks.ts";
import type { RootState } from "../store/store.ts";

/** The few settings that are on until they are saved otherwise. */
const defaults: BusinessSettings = { print_original_copy: 1, is_whatsapp_notify: 1 };

export const selectSettings = createSelector(
  [(state: RootState) => state.getSetting.dataSetting],
  (stored): BusinessSettings => ({ ...defaults, ...stored }),
);

export const selectCurrency = (state: RootState) => selectSettings(state).currency || "₹";
export const selectIsGstEnabled = (state: RootState) => isFlagOnByDefault(selectSettings(state).gst_enable);

/** The settings come first: the list of the user's businesses keeps the old name for a while after a change. */
const selectBusinessName = (state: RootState) =>
  (selectSettings(state).business_name || state.auth.selectedBusiness?.business_name || "").trim();

export const useSettings = () => useAppSelector(selectSettings);
export const useBusinessName = () => useAppSelector(selectBusinessName);
