/** A boolean column: 1 or 0. */
export type Flag = number;

/** A column that holds JSON as text; its readers parse it. */
export type JsonText = string;

/** Notes start as `pending`, everything else as `queued`. */
export type SyncStatus = "queued" | "synced" | "errored" | "validation_failed" | "pending";

export type DiscountType = "rate" | "amount";

export interface Timestamps {
  created_at: string | null;
  updated_at: string | null;
}

export interface Authors {
  created_by: number | null;
  updated_by: number | null;
}

/** What every table has that the server keeps a copy of. */
export interface SyncColumns {
  sync_status: SyncStatus | null;
  last_synced_at: string | null;
  sync_message: string | null;
  /** The server's change stamp, null or 0 until the server has accepted the row. */
  syncstamp: number | null;
  terminal_number: string | null;
  metadata: JsonText | null;
}

export interface SoftDelete {
  /** 1 while a local deletion waits for the server. */
  queued_for_delete: Flag;
}

/** Where a record that was made elsewhere comes from. */
export interface Origin {
  source: string | null;
  external_id: number | null;
}

export interface SampleMark {
  is_sample_data: Flag;
}

/** The columns that products, categories, parties, vouchers and payments share. */
export interface SyncedRecord extends Timestamps, Authors, SyncColumns, SoftDelete, Origin, SampleMark {
  id: number;
}

/** A number as a form holds it: possibly as text, blank or unset. */
export type FormNumber = number | string | null;

export interface FormStamps {
  created_by: number;
  updated_by: number;
  created_at?: string;
  updated_at?: string;
}
