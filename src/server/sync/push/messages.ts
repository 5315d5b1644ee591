// What a terminal sends of one record, and what it is answered.

import type { SyncOperation } from "#shared/sync/syncResources.ts";
import type { RecordType } from "../../frame/books/records.ts";
import type { Row } from "../../frame/database.ts";

export interface Push {
  type: RecordType;
  id: number;
  operation: SyncOperation;
  payload: Row;
  /** The names of the fields that the user has changed. Without them the push stands for the whole record. */
  changed?: readonly string[];
  /** For each of these fields, what tells its edit from a later one. */
  edits?: Row;
  /** When the server had the version that was changed, if it has gone back to before that. */
  lostStamp?: number;
  idempotencyKey?: string;
}

/** What a terminal writes back onto its row. */
export interface PushResult {
  id: number;
  resource_id: number;
  status: "synced" | "errored" | "validation_failed";
  log: string | null;
  synced_at?: string;
  /** When the server's record was what the terminal sent. Absent if it never was: the answer then brings the record. */
  syncstamp?: number;
}
