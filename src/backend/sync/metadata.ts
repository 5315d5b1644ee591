import { isRecord, parseRecord, type UnknownRecord } from "#shared/values/json.ts";

/** `metadata` is JSON text in the database and an object on the wire; whatever is no object counts as an empty one. */
export function metadataObject(value: unknown): UnknownRecord | null | undefined {
  return value === null || value === undefined ? value : (parseRecord(value) ?? {});
}

function withMetadataObjects(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(withMetadataObjects);
  return isRecord(value) ? prepareResourceForRemoteSync(value) : value;
}

/** A plain copy of a record with `metadata` in its wire form at every depth. */
export function prepareResourceForRemoteSync(record: object): UnknownRecord {
  return Object.fromEntries(
    Object.entries(record).map(([name, value]) => [
      name,
      name === "metadata" ? metadataObject(value) : withMetadataObjects(value),
    ]),
  );
}
