import { WALK_IN_PARTY_ID } from "#shared/records/parties.ts";
import type { RecordType } from "#shared/sync/syncResources.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import type { Database, Row } from "../database.ts";

export type { RecordType };

/** A record's columns under the terminals' names, with the children that travel inside it. */
export type RecordData = Row & { id: number };

/**
 * A `deleted` record can be restored. Of a `purged` one only the id is left, so that terminals still hear of it, but for
 * what a late sale needs (`leaveBehind`).
 */
export type RecordState = "live" | "deleted" | "purged";

export interface StoredRecord {
  type: RecordType;
  id: number;
  /** With `stamp`, the record's place in a pull. */
  seq: number;
  stamp: number;
  /** The stamp of the last change that a user made to the record itself. */
  written: number;
  state: RecordState;
  deleted_at: string | null;
  data: RecordData;
}

export const recordTables = `
  CREATE TABLE records (
    seq INTEGER PRIMARY KEY,
    type TEXT NOT NULL,
    id INTEGER NOT NULL,
    stamp INTEGER NOT NULL,
    state TEXT NOT NULL,
    deleted_at TEXT,
    is_sample INTEGER NOT NULL,
    data TEXT NOT NULL,
    UNIQUE (type, id)
  );
  CREATE INDEX records_live ON records (type, stamp) WHERE state = 'live';
  CREATE INDEX records_gone ON records (stamp) WHERE state <> 'live';
  CREATE INDEX records_sample ON records (is_sample) WHERE is_sample;
  CREATE TABLE clock (stamp INTEGER NOT NULL);
  INSERT INTO clock VALUES (1);`;

export const writtenStamps = `
  ALTER TABLE records ADD COLUMN written INTEGER NOT NULL DEFAULT 0;
  UPDATE records SET written = stamp;
  ALTER TABLE last_pushes ADD COLUMN stamp INTEGER;`;

/** The types that are also found by their name, which has a column as `matchKey` reads it. */
const namedTypes = ["catalog_product", "category"] as const;
type NamedType = (typeof namedTypes)[number];

export const nameKeys = `
  ALTER TABLE records ADD COLUMN name_key TEXT;
  UPDATE records SET name_key = match_key(data ->> 'name') WHERE type IN ('${namedTypes.join("', '")}');
  DROP INDEX IF EXISTS records_productName;
  DROP INDEX IF EXISTS records_categoryName;
  CREATE INDEX records_names ON records (name_key, type) WHERE name_key IS NOT NULL;`;

export const nameKeyOf = (type: RecordType, { name }: Row) =>
  namedTypes.some((named) => named === type) ? matchKey(String(name ?? "")) : null;

/** The records that an SQL condition, with any ordering after it, selects. */
export function selectRecords(db: Database, condition: string, ...values: unknown[]): StoredRecord[] {
  return db
    .all<Omit<StoredRecord, "data"> & { data: string }>(`SELECT * FROM records WHERE ${condition}`, ...values)
    .map((row) => ({ ...row, data: JSON.parse(row.data) }));
}

/** The live records of a name, oldest first, whichever keyboard has written it. */
export function namesakes<Data>(db: Database, type: NamedType, name: string): Data[] {
  const condition = "name_key = ? AND type = ? AND state = 'live' ORDER BY seq";
  return selectRecords(db, condition, matchKey(name), type).map(({ data }) => data as Data);
}

export function findRecord(db: Database, type: RecordType, id: unknown): StoredRecord | undefined {
  return selectRecords(db, "type = ? AND id = ?", type, Number(id))[0];
}

export function findLiveRecord(db: Database, type: RecordType, id: unknown): StoredRecord | undefined {
  const record = findRecord(db, type, id);
  return record?.state === "live" ? record : undefined;
}

/** A record's columns under the type of its terminals' table. By default a record in the recycle bin counts too. */
export function readRecord<Data>(db: Database, type: RecordType, id: unknown, only?: "live"): Data | undefined {
  const record = findRecord(db, type, id);
  const counts = record?.state === "live" || (!only && record?.state === "deleted");
  return counts ? (record.data as Data) : undefined;
}

/** For a long list: finds one column of the records that it names, and reads each record once. */
export function columnFinder<Value>(db: Database, type: RecordType, column: string): (id: unknown) => Value | null {
  const found = new Map<unknown, Value | null>();
  const sql = "SELECT data ->> ? AS value FROM records WHERE type = ? AND id = ?";
  return (id) => {
    if (!found.has(id)) found.set(id, db.get<{ value: Value }>(sql, column, type, Number(id))?.value ?? null);
    return found.get(id) ?? null;
  };
}

export const nameFinder = (db: Database, type: RecordType) => columnFinder<string>(db, type, "name");

/**
 * What is left of a purged record that a terminal may be selling to before it hears of the purge. Such a sale brings the
 * record back with that.
 */
export function leaveBehind(db: Database, { type, id }: StoredRecord, content: Row): void {
  db.run("UPDATE records SET data = ? WHERE type = ? AND id = ?", JSON.stringify({ ...content, id }), type, id);
}

/** Stamps follow the clock but never repeat or go back. */
export function nextStamp(db: Database): number {
  return db.one<{ stamp: number }>("UPDATE clock SET stamp = max(stamp + 1, ?) RETURNING stamp", Date.now()).stamp;
}

export function stampTime(stamp: number): string {
  return new Date(stamp).toISOString();
}

/** A record with the columns that tell a terminal that it is in step with the server. */
export function withSyncColumns({ data, stamp }: StoredRecord): RecordData {
  return { ...data, sync_status: "synced", sync_message: null, syncstamp: stamp, last_synced_at: stampTime(stamp) };
}

export function partyName(db: Database, partyId: unknown): unknown {
  return nameFinder(db, "party")(partyId) ?? (Number(partyId) === WALK_IN_PARTY_ID ? "Walk-in" : null);
}
