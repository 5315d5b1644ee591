import { type GetInputPropsOptions, type UseFormInput, useForm } from "@mantine/form";
import { useEffect, useEffectEvent, useState } from "react";
import { useNavigate } from "react-router";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import { isOnlineNow, requireOnline } from "#ui/core/server/online.ts";
import { fetchSettings, joinSettings, saveSettings } from "#ui/core/settings/actions.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { changedSettings, type SettingKey } from "./changedSettings.ts";
import type { SettingsActivity } from "./SettingsPage.tsx";

export interface SettingsFormDefinition<Values> {
  /** The keys that the page edits, as its fields show them. */
  seed(settings: BusinessSettings): Values;
  validate?: UseFormInput<Values>["validate"];
  /** A broken rule shows at once, unless it waits for the first Save. */
  quietUntilSave?: boolean;
  /** Keys whose shown default is saved even when the user leaves it alone. */
  saveDefaultsOf?: SettingKey[];
  /** Settings that mean something only together, and are saved so. */
  groups?: SettingKey[][];
  /** The last word on what is sent. It throws to refuse the save, and answers nothing when the user calls it off. */
  complete?(changes: BusinessSettings, values: Values): BusinessSettings | Promise<BusinessSettings | undefined>;
  success: string;
  failure?: string;
  loadFailure?: string;
  unchanged?: string;
}

/** The life of every settings page: read, seed the form, compare, probe, save, read again. Spread `page` on `SettingsPage`. */
export function useSettingsForm<Values extends BusinessSettings>(definition: SettingsFormDefinition<Values>) {
  const { seed, validate, saveDefaultsOf, groups, complete, success, loadFailure } = definition;
  const { failure = "Unable to update settings. Please try again later.", unchanged = "No changes made" } = definition;
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const settings = useSettings();
  const seeded = seed(settings);
  const [isQuiet, setQuiet] = useState(definition.quietUntilSave);
  const [activity, setActivity] = useState<SettingsActivity | null>("loading");
  const form = useForm<Values>({ initialValues: seeded, validate, validateInputOnChange: !isQuiet });

  useEffect(() => {
    // Without the server the last settings stay on show.
    dispatch(fetchSettings())
      .catch(() => loadFailure && isOnlineNow() && notify.error(loadFailure))
      .finally(() => setActivity(null));
  }, [dispatch, loadFailure]);

  // Settings that were changed elsewhere arrive, and what was typed stays.
  const reseed = useEffectEvent((_seededText: string) => {
    const opened = form.getInitialValues();
    const typed = changedFields(opened, form.getValues());
    form.setInitialValues(seeded);
    form.setValues({ ...seeded, ...joinSettings({ opened, edited: typed, stored: seeded }) });
  });
  const seededText = JSON.stringify(seeded);
  useEffect(() => reseed(seededText), [seededText]);

  useNavigationGuard(() => Object.keys(changedFields(form.getInitialValues(), form.getValues())).length > 0);

  /** Resolves with whether anything was saved. */
  async function save(): Promise<boolean> {
    setQuiet(false);
    if (form.validate().hasErrors) return false;
    const values = form.getValues();
    const unsaved = saveDefaultsOf?.filter((key) => (settings[key] ?? "") === "");
    const changed = changedSettings(values, seeded, { groups, unsaved });
    const changes = complete ? await complete(changed, values) : changed;
    if (!changes) return false;
    await requireOnline();
    if (Object.keys(changes).length === 0) {
      notify.info(unchanged);
      return false;
    }
    setActivity("saving");
    try {
      await dispatch(saveSettings(changes)).catch(() => Promise.reject(new Error(failure)));
      notify.success(success);
      await dispatch(fetchSettings()).catch(() =>
        notify.error("Settings were saved. Please refresh to load the latest values."),
      );
      return true;
    } finally {
      setActivity(null);
    }
  }

  // The form's own takes any text, and a field without its key in the seed would never show what is in force.
  const getInputProps = (key: keyof Values & string, options?: GetInputPropsOptions) =>
    form.getInputProps(key, options);
  return { form: { ...form, getInputProps }, page: { activity, onSave: save, onCancel: () => void navigate("/") } };
}
