/*
 * Holds what the database keeps of an import and reads it back. A batch has one row for its
 * progress, its file in a second table and its items in a third. Whether a batch is open is told
 * by its file, not by its status, so deleting the file is what takes it off the queue. The counts
 * can be given alone, and the event at the end carries the same ones.
 */
import type { ImportKind } from "#shared/imports/kinds.ts";
import type { Database } from "../frame/database.ts";

export interface Batch {
  id: number;
  import_batch_id: string;
  kind: ImportKind;
  file_name: string;
  /** JSON. */
  metadata: string;
  user_id: number;
  status: "pending" | "processing" | "completed" | "failed";
  total_count: number;
  success_count: number;
  failed_count: number;
  error: string | null;
  /** The kinds of record written so far, as a JSON list. */
  resources: string;
  created_at: string;
  started_at: string | null;
  finished_at: string | null;
}

// The file lies apart from its batch, whose row every slice rewrites, and goes when the batch has ended.
export const importTables = `
  CREATE TABLE import_batches (
    id INTEGER PRIMARY KEY,
    import_batch_id TEXT NOT NULL UNIQUE,
    kind TEXT NOT NULL,
    file_name TEXT NOT NULL,
    metadata TEXT NOT NULL,
    user_id INTEGER NOT NULL,
    status TEXT NOT NULL DEFAULT 'pending',
    total_count INTEGER NOT NULL DEFAULT 0,
    success_count INTEGER NOT NULL DEFAULT 0,
    failed_count INTEGER NOT NULL DEFAULT 0,
    error TEXT,
    resources TEXT NOT NULL DEFAULT '[]',
    created_at TEXT NOT NULL,
    started_at TEXT,
    finished_at TEXT
  );
  CREATE TABLE import_files (batch INTEGER PRIMARY KEY REFERENCES import_batches, content BLOB NOT NULL);
  CREATE TABLE import_items (
    id INTEGER PRIMARY KEY,
    batch INTEGER NOT NULL REFERENCES import_batches,
    row_id INTEGER NOT NULL,
    resource_id INTEGER,
    error TEXT,
    payload TEXT NOT NULL
  );
  CREATE INDEX import_items_batch ON import_items (batch, resource_id);`;

/**
 * A column name cannot be bound as a parameter, so it is written into the SQL, and its type must
 * stay a list of fixed names. Both columns are unique, so at most one row fits.
 */
export function findBatch(db: Database, column: "id" | "import_batch_id", value: unknown): Batch | undefined {
  return db.get(`SELECT * FROM import_batches WHERE ${column} = ?`, value);
}

/**
 * With files left for batches 3 and 5 the answer is 3. With none, min gives NULL, which equals no
 * id, so no row fits.
 */
export function nextOpenBatch(db: Database): Batch | undefined {
  return db.get("SELECT * FROM import_batches WHERE id = (SELECT min(batch) FROM import_files)");
}

export function countsOf({ import_batch_id, total_count, success_count, failed_count, error }: Batch) {
  const processed_count = success_count + failed_count;
  return { import_batch_id, total_count, processed_count, success_count, failed_count, error };
}

/** What the terminals are told of a batch that has ended. */
export function finalEventOf(batch: Batch) {
  return {
    ...countsOf(batch),
    type: batch.status === "completed" ? "import.complete" : "import.failed",
    import_type: batch.kind,
    import_status: batch.status,
    resources: JSON.parse(batch.resources),
  };
}
