import type { BusinessSettings } from "#shared/records/settings.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import type { SettingKey } from "./changedSettings.ts";

function seederOf<Value>(convert: (stored: unknown) => Value) {
  return <Key extends SettingKey>(settings: BusinessSettings, keys: Key[]) =>
    Object.fromEntries(keys.map((key) => [key, convert(settings[key])])) as Record<Key, Value>;
}

export const textsOf = seederOf((stored) => String(stored ?? ""));

/** For number fields, which hold the empty text while they are empty. */
export const numbersOf = seederOf((stored): number | string => ((stored ?? "") === "" ? "" : Number(stored)));

// Stored flags are numbers on some pages and texts on others, and each page keeps to its kind.
export const numberFlag = (isOn: boolean): number => Number(isOn);
export const textFlag = (isOn: boolean): string => String(Number(isOn));
export const numberFlagsOf = seederOf((stored) => numberFlag(isFlagOn(stored)));
export const textFlagsOf = seederOf((stored) => textFlag(isFlagOn(stored)));
