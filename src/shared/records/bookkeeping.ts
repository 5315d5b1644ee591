/*
 * Describes the rows with which a terminal keeps its own books: its configuration, the queue and
 * batches of changes to send, the pull cursors, the number sequences and the imports. These are
 * types only, so nothing checks a row at run time. A queue row and a batch item both name a record
 * by its type and id together, and a batch item points to its batch through `batch_id`.
 */
import type { PaymentType, VoucherType } from "../documents/voucherTypes.ts";
import type { SyncOperation, SyncResourceType } from "../sync/syncResources.ts";
import type { Authors, Flag, JsonText, SyncStatus, Timestamps } from "./columns.ts";

/** What takes a document number. */
export type DocumentType = VoucherType | PaymentType | "member" | "subscription";

/** The terminal's configuration: one row, with id 1. */
export interface AppConfigRow extends Timestamps {
  id: number;
  terminal_id: number | null;
  terminal_code: string | null;
  token: string | null;
  /** The user's id, or the JSON text of a record that holds it. */
  user: number | JsonText | null;
  /**
   * This and the next two columns hold JSON as text, so they must be parsed before use and turned
   * back into text when written.
   */
  settings: JsonText | null;
  permissions: JsonText | null;
  features: JsonText | null;
  is_installed: Flag;
  tenant_id: number | null;
  last_pulled_at: number | null;
  last_stock_pulled_at: number | null;
  reverb_key: string | null;
  reverb_host: string | null;
  reverb_port: number | null;
  reverb_scheme: string | null;
  initial_sync_completed: Flag;
  last_v2_resource_id: number | null;
}

export interface SyncQueueRow extends Timestamps {
  id: number;
  /**
   * Means a record only together with `resource_type`, as different tables can use the same id.
   */
  resource_id: number;
  resource_type: SyncResourceType;
  operation: SyncOperation;
  is_batch: Flag;
  idempotency_key: string | null;
  /** Fields that travel with the record but are not stored on it. */
  extra_payload: JsonText | null;
}

export interface ResourceSequenceRow extends Timestamps {
  id: number;
  /**
   * Any text is accepted here, whereas DocumentSequenceRow takes only a DocumentType, so the
   * compiler will not catch a misspelt name.
   */
  resource_name: string;
  prefix: string;
  sequence: number;
}

export interface DocumentSequenceRow extends Timestamps {
  id: number;
  resource_name: DocumentType;
  prefix: string;
  /** The last number handed out. */
  sequence: number;
}

export interface SyncBatchRow extends Timestamps, Authors {
  id: number;
  remote_batch_id: number | null;
  /**
   * A flag, unlike the status of the batch's items, which is one of several words.
   */
  status: Flag;
  queued: number;
  synced: number;
  errored: number;
  log: string | null;
  is_checked: Flag;
}

export interface SyncBatchItemRow extends Timestamps {
  id: number;
  batch_id: number;
  resource_id: number;
  /**
   * "resource_backup" is added for batch items alone; SyncQueueRow does not have it.
   */
  type: SyncResourceType | "resource_backup";
  operation: SyncOperation;
  /**
   * An item cannot be "pending": that state is excluded by the type, so code that writes items
   * must already have another status to give.
   */
  status: Exclude<SyncStatus, "pending">;
  log: string | null;
}

/** The pull cursor of one resource. */
export interface SyncStateRow {
  resource_type: string;
  last_pulled_at: number;
  status: "pending" | "in_progress" | "done" | "failed";
  cursor_syncstamp: number;
  /**
   * Can be null while `cursor_syncstamp` is always a number, so check it before comparing the two.
   */
  snapshot_syncstamp: number | null;
}

export interface ImportQueueRow {
  id: number;
  type: string;
  status: "pending" | "processing" | "completed" | "failed" | "stopped";
  total_count: number;
  processed_count: number;
  success_count: number;
  failed_count: number;
  error: string | null;
  started_at: string | null;
  finished_at: string | null;
  /**
   * Text here but a number in SyncBatchRow, so a strict comparison of the two would never match.
   */
  remote_batch_id: string | null;
  server_sync_status: string | null;
  server_synced_at: string | null;
  server_error: string | null;
  notification_shown_at: string | null;
  file_name: string | null;
  /**
   * Declared by hand, as this row does not extend Timestamps like most of the others here.
   */
  created_at: string;
  updated_at: string;
}
