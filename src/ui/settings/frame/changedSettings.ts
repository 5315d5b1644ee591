import type { BusinessSettings } from "#shared/records/settings.ts";
import { changedFields } from "#ui/core/kit/fields/edits.ts";

export type SettingKey = keyof BusinessSettings;

interface SavingRules {
  /** Settings that mean something only together, and are saved so. */
  groups?: SettingKey[][];
  /** Keys that only show a default so far, and go out even when they are untouched. */
  unsaved?: SettingKey[];
}

/** The values that differ from those that the form started with; an emptied one goes out as the empty text. */
export function changedSettings(
  values: BusinessSettings,
  seeded: BusinessSettings,
  { groups = [], unsaved = [] }: SavingRules = {},
): BusinessSettings {
  const defaults = Object.fromEntries(unsaved.map((key) => [key, values[key]]));
  const changed = { ...defaults, ...changedFields(seeded, values, ...groups) };
  return Object.fromEntries(Object.entries(changed).map(([key, value]) => [key, value ?? ""]));
}
