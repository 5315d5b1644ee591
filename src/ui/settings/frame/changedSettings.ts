import type { BusinessSettings } from "#shared/records/settings.ts";

export type SettingKey = keyof BusinessSettings;

const comparable = (value: unknown) => (Array.isArray(value) ? JSON.stringify(value) : String(value ?? ""));

/**
 * The values that differ from those that the form started with; an emptied one goes out as the empty text.
 * `unsaved` names keys that only show a default so far, and go out even when they are untouched.
 */
export function changedSettings(
  values: BusinessSettings,
  seeded: BusinessSettings,
  unsaved: SettingKey[] = [],
): BusinessSettings {
  const keys = Object.keys(values) as SettingKey[];
  const changed = keys.filter((key) => unsaved.includes(key) || comparable(values[key]) !== comparable(seeded[key]));
  return Object.fromEntries(changed.map((key) => [key, values[key] ?? ""]));
}
