// The table `import_queue`: one row for each file, from the upload until its result has been told.
import type { Knex } from "knex";
import { type ImportStatusSummary, isFinalStatus } from "#shared/imports/jobs.ts";
import type { TenantNotification } from "#shared/notifications/tenantNotification.ts";
import type { ImportQueueRow } from "#shared/records/bookkeeping.ts";
import { nowTimestamp } from "#shared/time/dates.ts";

export type Job = ImportQueueRow;

const ACTIVE_QUEUE_STATUSES = ["pending", "processing", "stopped"];

export const jobs = (db: Knex) => db<Job>("import_queue");

/** Answers the row as it then is, or nothing when it has gone. */
export async function updateJob(db: Knex, id: number, changes: Partial<Job>): Promise<Job | undefined> {
  const [job] = await jobs(db)
    .where({ id })
    .update({ ...changes, updated_at: nowTimestamp() }, "*");
  return job;
}

export const failJob = (db: Knex, id: number, error: string) =>
  updateJob(db, id, { status: "failed", error, finished_at: nowTimestamp() });

/** Once the server has the file, only its word counts: the local status stays `pending`. */
export function isStillImporting(job: Job): boolean {
  return job.remote_batch_id ? !isFinalStatus(job.server_sync_status) : ACTIVE_QUEUE_STATUSES.includes(job.status);
}

export const awaitsNotice = (job: Job) => isFinalStatus(job.server_sync_status) && !job.notification_shown_at;

export const unannouncedJobs = (db: Knex) =>
  jobs(db).whereNotNull("remote_batch_id").whereNull("notification_shown_at");

export function buildSummary(job: Job, pending = 0): ImportStatusSummary {
  const { id, file_name, error, remote_batch_id, server_sync_status, server_synced_at, server_error } = job;
  return {
    id,
    status: (remote_batch_id && server_sync_status) || job.status,
    local_status: job.status,
    file_name,
    total: job.total_count,
    pending,
    processing: 0,
    completed: job.success_count,
    failed: job.failed_count,
    processed: job.success_count + job.failed_count,
    error,
    remote_batch_id,
    server_sync_status,
    server_synced_at,
    server_error,
  };
}

/** The event that the server sent, or would have, for a job whose end was learnt by asking. */
export function storedNotification(job: Job): TenantNotification {
  const { total_count, processed_count, success_count, failed_count } = job;
  return {
    type: job.server_sync_status === "failed" ? "import.failed" : "import.complete",
    import_status: job.server_sync_status ?? undefined,
    import_batch_id: job.remote_batch_id ?? undefined,
    import_type: job.type,
    resources: [job.type],
    ids: [],
    total_count,
    processed_count,
    success_count,
    failed_count,
    error: job.server_error ?? undefined,
  };
}
