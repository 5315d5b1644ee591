// The roads by which a result arrives when its event did not.
import type { Knex } from "knex";
import { errorMessage } from "#shared/errors.ts";
import type { TenantNotification } from "#shared/notifications/tenantNotification.ts";
import { parseRecord, recordsIn } from "#shared/values/json.ts";
import type { BackendCore } from "../core.ts";
import { awaitsNotice, storedNotification, unannouncedJobs } from "./queue.ts";
import type { SpacedRefresh } from "./refresh.ts";
import { openImportServer } from "./server.ts";

const JOBS_PER_RUN = 3;

export function createMissedResults(backend: BackendCore, refresh: SpacedRefresh) {
  let rotationMark = 0;
  let hasAskedAtStart = false;
  backend.events.on("syncStopped", () => {
    rotationMark = 0;
  });

  /** Each full run asks about a few open jobs in turn, and answers the results of those that have ended. */
  async function recoverMissedResults(db: Knex, signal: AbortSignal): Promise<TenantNotification[]> {
    const taken = await unannouncedJobs(db).orderByRaw("id <= ?, id", [rotationMark]).limit(JOBS_PER_RUN);
    rotationMark = taken.at(-1)?.id ?? rotationMark;
    const results: TenantNotification[] = [];
    for (const open of taken) {
      const job = await refresh(db, open, signal);
      if (job && awaitsNotice(job)) results.push(storedNotification(job));
    }
    return results;
  }

  /** The events that the server kept while the program was closed, unread. Only the first call asks. Never fails. */
  async function fetchStartupEvents(db: Knex, signal: AbortSignal): Promise<unknown[]> {
    if (hasAskedAtStart) return [];
    hasAskedAtStart = true;
    try {
      const open = await unannouncedJobs(db).orderBy(["server_synced_at", "id"]);
      if (open.length === 0) return [];
      const { ask } = await openImportServer(backend, db);
      const answers = await Promise.all(
        open.map(({ remote_batch_id: import_batch_id }) =>
          ask({ method: "GET", url: "/import/pending-notifications", params: { import_batch_id }, signal }),
        ),
      );
      return answers
        .map((body) => parseRecord(body)?.data)
        .flatMap((data) => recordsIn(Array.isArray(data) ? data : parseRecord(data)?.data))
        .map((item) => item.payload);
    } catch (error) {
      backend.logger.error(`Error fetching startup import notifications: ${errorMessage(error)}`);
      return [];
    }
  }

  return { recoverMissedResults, fetchStartupEvents };
}
