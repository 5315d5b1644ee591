import { attributeTexts } from "#shared/customAttributes.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { parseRecord } from "#shared/values/json.ts";

/** One edit as the server recorded it; the two data are JSON texts of the record. */
export interface EditHistoryEntry {
  old_data: string;
  new_data: string;
  created_at: string;
  created_by_name: string | null;
}

export interface FieldChange {
  field: string;
  from: string;
  to: string;
}

export interface ChangeRules {
  /** Further columns whose changes say nothing to the user. */
  hidden?: readonly string[];
  /** How the values of some columns read. */
  texts?: Record<string, (value: unknown) => string>;
}

const bookkeeping = ["syncstamp", "created_at", "updated_at", "terminal_number", "category_id", "is_sample_data"];

export const taxModeText = (included: unknown) => (isFlagOn(included) ? "With Tax" : "Without Tax");

const commonTexts: ChangeRules["texts"] = {
  is_tax_included: taxModeText,
  custom_attributes: (stored) =>
    attributeTexts(stored)
      .map(({ name, text }) => `${name}: ${text}`)
      .join(", "),
};

const titleCase = (column: string) => column.replaceAll("_", " ").replace(/\b\w/g, (letter) => letter.toUpperCase());

/** What an edit changed, as the user reads it. An entry that cannot be read changed nothing. */
export function changesOf(entry: EditHistoryEntry, { hidden = [], texts }: ChangeRules = {}): FieldChange[] {
  const before = parseRecord(entry.old_data);
  const after = parseRecord(entry.new_data);
  if (!before || !after) return [];
  const textsByColumn = { ...commonTexts, ...texts };
  return Object.keys(after)
    .filter((column) => !bookkeeping.includes(column) && !hidden.includes(column))
    .map((column) => {
      const textOf = (value: unknown) => String(textsByColumn[column]?.(value) ?? value ?? "") || "-";
      return { field: titleCase(column), from: textOf(before[column]), to: textOf(after[column]) };
    })
    .filter(({ from, to }) => from !== to);
}
