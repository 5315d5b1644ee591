import type { Knex } from "knex";
import { getImportTypeLabel, type ImportKind } from "#shared/imports/kinds.ts";
import { toLocalTime } from "#shared/time/dates.ts";
import type { BackendCore } from "../core.ts";
import { failJob, isStillImporting, type Job, jobs } from "./queue.ts";
import { refreshJob } from "./refresh.ts";

const STALE_LOCAL_QUEUE_MS = 10 * 60_000;

/** The jobs that still run, newest first. One whose upload was cut off by the program's end expires here. */
export async function runningJobs(db: Knex): Promise<Job[]> {
  const running: Job[] = [];
  for (const job of (await jobs(db).orderBy("id", "desc")).filter(isStillImporting)) {
    // Absolute, since the clock may have been ahead at that time.
    const age = Math.abs(Date.now() - (toLocalTime(job.updated_at || job.created_at)?.valueOf() ?? Date.now()));
    if (job.remote_batch_id || age < STALE_LOCAL_QUEUE_MS) running.push(job);
    else await failJob(db, job.id, "Import queue expired before remote batch creation");
  }
  return running;
}

/** The newest job of another kind that the server has not finished. Without a kind, the one that holds a sign-out back. */
export async function getBlockingImportQueue(
  backend: BackendCore,
  db: Knex,
  excludeType?: ImportKind,
  signal?: AbortSignal,
): Promise<Job | null> {
  for (const known of await runningJobs(db)) {
    if (known.type === excludeType) continue;
    const { job, isRefused } = known.remote_batch_id ? await refreshJob(backend, db, known, signal) : { job: known };
    if (isRefused && !excludeType) return null;
    if (job && isStillImporting(job)) return job;
  }
  return null;
}

export const buildImportBlockedMessage = ({ type }: Job) =>
  `${getImportTypeLabel(type)} import is already in progress. Please wait until it completes.`;
