import { attributeEdit } from "#shared/customAttributes.ts";

const comparable = (value: unknown) =>
  typeof value === "object" && value !== null ? JSON.stringify(value) : String(value ?? "");

/**
 * What an edit saves: the fields that differ from those that its form opened with. The others stay as they are stored
 * by then, so nothing that was changed elsewhere meanwhile is undone. Fields that mean something only together, such as
 * a price and its "With Tax", are named as a group, and go together. Of the custom attributes, each is a field.
 */
export function changedFields<Fields extends object>(
  opened: Fields,
  edited: Fields,
  ...groups: (keyof Fields)[][]
): Partial<Fields> {
  const names = new Set([...Object.keys(opened), ...Object.keys(edited)]) as Set<keyof Fields>;
  const differs = (name: keyof Fields) => comparable(opened[name]) !== comparable(edited[name]);
  const withName = (name: keyof Fields) => groups.find((group) => group.includes(name)) ?? [name];
  const changed = [...names].filter((name) => withName(name).some(differs));
  const sentFor = (name: keyof Fields) =>
    name === "custom_attributes" ? attributeEdit(opened[name], edited[name]) : edited[name];
  return Object.fromEntries(changed.map((name) => [name, sentFor(name)])) as Partial<Fields>;
}

/** The record in a list that was read at Save, for an edit to be laid over. */
export function storedIn<Row extends { id: number }>(list: readonly Row[], id: number): Row {
  return stillThere(list.find((row) => row.id === id));
}

export function stillThere<Row>(row: Row | undefined): Row {
  if (!row) throw new Error("This record has been deleted meanwhile.");
  return row;
}

/**
 * Closes an editor whose content has been saved: `setEdited(without(saved))`. One that was opened or typed in meanwhile
 * stays.
 */
export const without =
  <Edit>(saved: Edit) =>
  (shown: Edit | undefined): Edit | undefined =>
    shown === saved ? undefined : shown;
