/** A record whose fields are not known yet, such as parsed JSON. */
export type UnknownRecord = Record<string, unknown>;

export function isRecord(value: unknown): value is UnknownRecord {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** Whether a value can stand in a column as it is: a text or figure, or nothing. */
export const isPlain = (value: unknown) => value === null || typeof value !== "object";

/** Whether a field holds nothing. A record without fields counts as nothing, also as the JSON text "{}". */
export function isBlank(value: unknown): boolean {
  if (isRecord(value)) return Object.keys(value).length === 0;
  return value === undefined || value === null || value === "" || value === "{}";
}

/** What a JSON text holds, or undefined when it is unreadable. Any other value stands for itself. */
function parsed(value: unknown): unknown {
  try {
    return typeof value === "string" ? JSON.parse(value) : value;
  } catch {
    return undefined;
  }
}

/** The record that a value is, or that a JSON text holds; null for anything else. */
export function parseRecord(value: unknown): UnknownRecord | null {
  const record = parsed(value);
  return isRecord(record) ? record : null;
}

/** The list that a value is, or that a JSON text holds; empty for anything else. */
export function parseList(value: unknown): unknown[] {
  const list = parsed(value);
  return Array.isArray(list) ? list : [];
}

/** The records in a list; a lone record counts as a list of one, anything else as an empty list. */
export function recordsIn(value: unknown): UnknownRecord[] {
  return (Array.isArray(value) ? value : [value]).filter(isRecord);
}

export function without(record: UnknownRecord, fields: readonly string[]): UnknownRecord {
  const copy = { ...record };
  for (const field of fields) delete copy[field];
  return copy;
}
