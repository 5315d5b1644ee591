import { translate } from "#ui/i18n/index.ts";

interface Option<Value> {
  value: Value;
  label: string;
}

/** A table of choices as the `data` of a select. */
export function translateOptions<Value>(options: readonly Option<Value>[]): Option<Value>[] {
  return options.map(({ value, label }) => ({ value, label: translate(label) }));
}

/** The translated label of a stored value; a value that the table lacks shows as it is. */
export function labelOf<Value>(options: readonly Option<Value>[], value: Value): string {
  const option = options.find((entry) => entry.value === value);
  return option ? translate(option.label) : String(value ?? "");
}
