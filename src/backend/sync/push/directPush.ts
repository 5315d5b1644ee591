import type { Knex } from "knex";
import type { ReplayResult } from "#shared/bridge/events.ts";
import { errorMessage } from "#shared/errors.ts";
import { syncNames, withLinkedTypes } from "#shared/sync/syncResources.ts";
import { isRecord, type UnknownRecord } from "#shared/values/json.ts";
import {
  changeOf,
  findQueueRow,
  type QueuedChange,
  type QueueRow,
  readQueue,
  renewKey,
  retireRow,
} from "../../db/changeQueue.ts";
import { getSyncUploadTimeoutMs, statusOf } from "../../session/serverClient.ts";
import { resourceOf } from "../resources.ts";
import { createSyncContext, errorTrace, type SyncLink } from "../syncLink.ts";
import { buildPayloads, deleteSyncedInventoryLogs, type Outgoing } from "./payloads.ts";
import { syncTrainingPlan } from "./trainingPlanUpload.ts";
import { updateSyncStatus } from "./writeBack.ts";

const BULK_RECOVERY_THRESHOLD = 25;

export const changeFields = ({ type, id, operation }: QueuedChange) => ({
  resource_type: type,
  resource_id: id,
  operation,
});

function addressOf({ row, payload }: Outgoing): string {
  const { push, add = push } = syncNames[resourceOf(row.resource_type).type];
  return row.operation === "delete" ? `${push}/${row.resource_id}` : add.replace(":party_id", String(payload.party_id));
}

/** Sends one change and resolves to the server's result record. */
async function syncNow(link: SyncLink, outgoing: Outgoing): Promise<UnknownRecord> {
  const { row, payload } = outgoing;
  if (row.resource_type === "training_plan" && row.operation === "add") return syncTrainingPlan(link, payload);
  try {
    const answer = await link.request({
      method: row.operation === "delete" ? "DELETE" : "POST",
      url: addressOf(outgoing),
      data: payload,
      headers: { "X-Idempotency-Key": row.idempotency_key },
      timeout: getSyncUploadTimeoutMs(),
    });
    // A network's sign-in page also answers 200.
    if (answer && !isRecord(answer)) throw new Error("The answer is not a JSON record");
    const result = isRecord(answer) && row.resource_type !== "party_notes" ? answer.data : answer;
    if (isRecord(result)) return result;
    // The server may say no more than that. So may a strange program at its address, and the change would be lost.
    if (!(await link.backend.server.isServerItself())) throw new Error("The answer is not the server's");
    return {};
  } catch (error) {
    link.logger.error(`[sync] push failed for ${row.resource_type}:${row.resource_id}: `, error);
    throw error;
  }
}

/** Refusals that waiting does not cure. The row stays queued, since a right can be given, but the record shows why. */
const refusalVerdicts: Record<number, string> = {
  403: "errored",
  413: "validation_failed",
  422: "validation_failed",
};

async function noteRefusal({ db, logger }: SyncLink, { row }: Outgoing, error: unknown): Promise<never> {
  const status = row.operation === "add" && refusalVerdicts[statusOf(error) ?? 0];
  if (status) await updateSyncStatus(db, logger, changeOf(row), { status, log: errorMessage(error) });
  throw error;
}

/**
 * Delivers the queue row that `takeRow` yields once the record's lock is held, and resolves to false when there was
 * nothing to send. On a failure the row stays queued.
 */
function deliver(link: SyncLink, change: QueuedChange, takeRow: (db: Knex) => Promise<QueueRow | undefined>) {
  return link.withResourceLocks([change], async () => {
    const outgoing = await link.db.transaction(async (trx) => {
      const row = await takeRow(trx);
      const built = await buildPayloads(trx, row ? [row] : []);
      for (const orphan of built.orphans) {
        link.logger.warn(`[sync] ${change.type}:${change.id} no longer exists; removing its queue row`);
        await retireRow(trx, orphan);
      }
      return built.outgoing[0];
    });
    if (!outgoing) return false;

    const result = await syncNow(link, outgoing).catch((error: unknown) => noteRefusal(link, outgoing, error));
    await link.db.transaction(async (trx) => {
      const isStored = result.status !== "errored";
      if (isStored) await retireRow(trx, outgoing.row);
      if (isStored && result.status !== "validation_failed") await deleteSyncedInventoryLogs(trx, [outgoing]);
      await updateSyncStatus(trx, link.logger, changeOf(outgoing.row), result);
    });
    if (result.status === "errored") throw new Error(String(result.log ?? "The server could not store the record"));
    return true;
  });
}

/** Pushes changes that have just been queued, in their order. What does not get through waits for the replay. */
export async function pushQueuedChanges(link: SyncLink, changes: QueuedChange[]): Promise<void> {
  const isOnline = await link.backend.server.isConnected(link.signal);
  for (const change of changes) {
    const name = `${change.type}:${change.id}`;
    const log = createSyncContext(link, "direct", changeFields(change));
    log("info", "queue.persisted");
    if (isOnline && !link.signal.aborted) {
      try {
        log("info", "direct.started");
        await deliver(link, change, (db) => findQueueRow(db, change));
        log("info", "direct.succeeded");
        log("info", "queue.removed");
      } catch (error) {
        log("warn", "direct.failed", { retry: "queued", error: errorTrace(error) });
        link.logger.warn(`[sync] immediate push failed for ${name}; item remains queued: ${errorMessage(error)}`);
      }
    } else {
      log("info", "direct.skipped", { reason: "offline", retry: "queued" });
    }
    link.logger.info(`[sync] queued ${name} (${change.operation})`);
  }
  // The records now carry the server's verdict, which the lists show.
  if (isOnline)
    link.sendStatus({ status: "data-changed", changed: changes.flatMap(({ type }) => withLinkedTypes(type)) });
}

/** Sends queue rows again one by one, each under a new key, and resolves to the number that went through. */
export async function replayRows(link: SyncLink, rows: QueueRow[]): Promise<number> {
  const log = createSyncContext(link, "direct.recovery");
  let synced = 0;
  for (const row of rows) {
    if (link.signal.aborted) break;
    const change = changeOf(row);
    try {
      log("info", "direct.retry_started", changeFields(change));
      if (!(await deliver(link, change, (db) => renewKey(db, row)))) continue;
      synced += 1;
      log("info", "direct.retry_succeeded", changeFields(change));
    } catch (error) {
      log("warn", "direct.retry_failed", { ...changeFields(change), error: errorMessage(error) });
      link.logger.warn(
        `[sync] direct retry failed for ${change.type}:${change.id}; item remains queued while later independent items continue`,
      );
    }
  }
  return synced;
}

/** Replays a short queue. A long one is left for a batch upload. */
export async function recoverPendingDirectSync(link: SyncLink): Promise<ReplayResult> {
  const pending = Number((await link.db("sync_queue").count({ rows: "*" }).first())?.rows);
  if (pending === 0) return { mode: "none", attempted: 0, synced: 0 };
  if (pending > BULK_RECOVERY_THRESHOLD) return { mode: "batch", attempted: 0, synced: 0, pending };
  const rows = await readQueue(link.db);
  const synced = await replayRows(link, rows);
  return { mode: "direct", attempted: rows.length, synced, pending: rows.length - synced };
}
