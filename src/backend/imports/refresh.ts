import type { Knex } from "knex";
import { errorMessage } from "#shared/errors.ts";
import { errorTextOf, isFinalStatus } from "#shared/imports/jobs.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import type { UnknownRecord } from "#shared/values/json.ts";
import { toNumber } from "#shared/values/money.ts";
import type { BackendCore } from "../core.ts";
import { isAuthorizationError, statusOf } from "../session/serverClient.ts";
import { isStillImporting, type Job, jobs, updateJob } from "./queue.ts";
import { batchIn, batchPath, isQueued, openImportServer } from "./server.ts";

const IMPORT_REMOTE_REFRESH_INTERVAL_MS = 10_000;

const UNKNOWN_BATCH = { status: "failed", error: "The server no longer knows this import." };

/** Counts never go down. */
function merged(job: Job, batch: UnknownRecord): Partial<Job> {
  const highest = (count: `${"processed" | "success" | "failed"}_count`) =>
    Math.max(job[count], toNumber(batch[count]));
  const error = errorTextOf(batch.error) ?? job.server_error ?? job.error;
  const finishedAt = isFinalStatus(batch.status) ? nowTimestamp() : null;
  return {
    total_count: toNumber(batch.total_count) || job.total_count,
    processed_count: highest("processed_count"),
    success_count: highest("success_count"),
    failed_count: highest("failed_count"),
    server_sync_status: finishedAt ? String(batch.status) : isQueued(batch.status) ? "queued" : "processing",
    server_synced_at: finishedAt,
    finished_at: finishedAt,
    server_error: error,
    error,
  };
}

interface Refreshed {
  /** Absent when it has been announced and removed meanwhile. */
  job?: Job;
  /** The server no longer accepts the sign-in, so it will never tell. */
  isRefused?: boolean;
}

/** Asks the server how far a job has come. When it does not answer, the job stays as it was. */
export async function refreshJob(backend: BackendCore, db: Knex, job: Job, signal?: AbortSignal): Promise<Refreshed> {
  try {
    const { ask } = await openImportServer(backend, db);
    const batch = await ask({ method: "GET", url: batchPath(job.remote_batch_id), signal }).then(batchIn, (error) => {
      if (statusOf(error) === 404) return UNKNOWN_BATCH;
      throw error;
    });
    // The final event may have overtaken this answer.
    return await db.transaction(async (trx) => {
      const current = await jobs(trx).where({ id: job.id }).first();
      return {
        job:
          batch && current && isStillImporting(current)
            ? await updateJob(trx, job.id, merged(current, batch))
            : current,
      };
    });
  } catch (error) {
    backend.logger.error(`error @ refreshImportQueueRemoteStatus[queue_id=${job.id}] > ${errorMessage(error)}`);
    return { job, isRefused: isAuthorizationError(error) };
  }
}

export type SpacedRefresh = ReturnType<typeof createSpacedRefresh>;

/** However many ask about a running batch, they share one request, and ten seconds pass before the next. */
export function createSpacedRefresh(backend: BackendCore) {
  const batches = new Map<string, { endedAt: number; inFlight?: Promise<Refreshed> }>();

  return async (db: Knex, job: Job, signal?: AbortSignal): Promise<Job | undefined> => {
    if (!job.remote_batch_id || !isStillImporting(job)) return job;
    const state = batches.get(job.remote_batch_id) ?? { endedAt: 0 };
    batches.set(job.remote_batch_id, state);
    if (!state.inFlight && Math.abs(Date.now() - state.endedAt) < IMPORT_REMOTE_REFRESH_INTERVAL_MS) return job;
    state.inFlight ??= refreshJob(backend, db, job, signal).finally(() => {
      state.endedAt = Date.now();
      state.inFlight = undefined;
    });
    return (await state.inFlight).job;
  };
}
