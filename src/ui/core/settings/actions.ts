import { type BusinessSettings, settingList } from "#shared/records/settings.ts";
import { inEach, mergeEntries, type Versions } from "#shared/sync/listItems.ts";
import { api, dataOf } from "../bridge.ts";
import { requireOnline, whileOnline } from "../server/online.ts";
import { selectUserId } from "../session/selectors.ts";
import { asyncAction } from "../store/asyncAction.ts";
import type { AppThunk } from "../store/store.ts";
import { settingsReceived } from "./settingsSlice.ts";

export type SettingPairs = { key: string; value: unknown }[];

export const toSettings = (pairs: SettingPairs): BusinessSettings =>
  Object.fromEntries(pairs.map(({ key, value }) => [key, value]));

/** Keeps the settings and rights in the business's database too, where the reports and an offline start find them. */
export const saveAppConfig = asyncAction("auth/saveAppConfig", async (_: undefined, { getState }) => {
  const { getSetting, initInstall } = getState();
  const permissions = JSON.stringify(initInstall.permissions);
  await dataOf(
    api.saveSettingsConfig({
      id: 1,
      settings: getSetting.dataSetting,
      permissions,
    }),
  );
});

const readSettings = asyncAction(
  "setting/fetchSetting",
  async (_: undefined, { server }) => {
    await requireOnline();
    return (await whileOnline((signal) => server.get<{ data?: SettingPairs }>("setting", { signal }))).data ?? [];
  },
  { logAs: "Error while fetching settings" },
);

const editBusinessSetting = asyncAction(
  "setting/editBusinessSetting",
  (changes: BusinessSettings, { server, getState }) => {
    const businessData = Object.entries(changes).map(([key, value]) => ({
      key,
      value,
      ...(Array.isArray(value) && { is_json: true }),
    }));
    const body = { businessData, created_by: selectUserId(getState()) };
    return server.put<{ updatedSettings?: SettingPairs }>("update-business-setting", body);
  },
  { logAs: "Error while updating settings" },
);

/** Reads the settings from the server. Throws when it cannot, and the last ones stay in use. */
export const fetchSettings = (): AppThunk<Promise<void>> => async (dispatch) => {
  const pairs = await dispatch(readSettings()).unwrap();
  if (pairs.length === 0) return;
  dispatch(settingsReceived(toSettings(pairs)));
  await dispatch(saveAppConfig());
};

/** Edited settings, for what is `stored` by now. Of a list, each entry is joined: another desk may have ticked one. */
export function joinSettings(versions: Versions<BusinessSettings>) {
  const join = (key: string) =>
    mergeEntries(
      inEach(versions, (settings) => settingList(settings[key as "units"])),
      (entries) => entries,
    );
  const joined = Object.entries(versions.edited).map(([key, value]) => [key, Array.isArray(value) ? join(key) : value]);
  return Object.fromEntries(joined) as BusinessSettings;
}

/** Saves the given keys, and only those, on the server. Throws when it refuses. */
export const saveSettings =
  (edited: BusinessSettings): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const opened = getState().getSetting.dataSetting;
    if (Object.values(edited).some(Array.isArray)) await dispatch(fetchSettings());
    const changes = joinSettings({ opened, edited, stored: getState().getSetting.dataSetting });
    const { updatedSettings = [] } = await dispatch(editBusinessSetting(changes)).unwrap();
    dispatch(settingsReceived({ ...getState().getSetting.dataSetting, ...changes, ...toSettings(updatedSettings) }));
    await dispatch(saveAppConfig());
  };
