/** A record whose fields are not known yet, such as parsed JSON. */
export type UnknownRecord = Record<string, unknown>;

export function isRecord(value: unknown): value is UnknownRecord {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** The record that a value is, or that a JSON text holds; null for anything else. */
export function parseRecord(value: unknown): UnknownRecord | null {
  if (typeof value !== "string") return isRecord(value) ? value : null;
  try {
    const parsed: unknown = JSON.parse(value);
    return isRecord(parsed) ? parsed : null;
  } catch {
    return null;
  }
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
