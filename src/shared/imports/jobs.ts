// What the page, the back end and the server tell each other of an import.

export interface CsvImportUpload {
  fileName?: string;
  mimeType?: string;
  base64?: string;
  recordCount?: number;
  importType?: string;
  /** Goes to the server unread. */
  metadata?: Record<string, unknown>;
}

export interface ImportStatusSummary {
  id: number;
  /** The server's, once it has the file. */
  status: string;
  local_status: string;
  file_name: string | null;
  total: number;
  pending: number;
  processing: number;
  completed: number;
  failed: number;
  processed: number;
  error: string | null;
  remote_batch_id: string | null;
  server_sync_status: string | null;
  server_synced_at: string | null;
  server_error: string | null;
}

export interface PastImport {
  id: string;
  import_queue_id: number;
  type: string;
  file_name: string | null;
  status: string;
  total_count: number;
  success_count: number;
  failed_count: number;
  error: string | null;
  created_at: string | null;
  started_at: string | null;
  finished_at: string | null;
  server_sync_status: string;
  server_error: string | null;
  remote_batch_id: string;
}

/** What became of one record of a file. */
export interface ImportQueueItem {
  id: number;
  row_id: number | null;
  resource_id: number | null;
  status: string;
  error: unknown;
  payload: unknown;
}

export const isFinalStatus = (status: unknown) => status === "completed" || status === "failed";

const activeImportStatuses = ["pending", "queued", "processing", "resumed", "staging", "started"];

export function isImportRunning(
  job: { status: string; server_sync_status: string | null } | null | undefined,
): boolean {
  if (!job || isFinalStatus(job.server_sync_status)) return false;
  const isOnServer = job.server_sync_status === "queued" || job.server_sync_status === "processing";
  return isOnServer || job.status === "completed" || activeImportStatuses.includes(job.status);
}

/** An error as a text: it may come as one, or as a record with a message. */
export function errorTextOf(error: unknown): string | null {
  const text = typeof error === "object" && error && "message" in error ? error.message : error;
  return typeof text === "string" && text ? text : null;
}
