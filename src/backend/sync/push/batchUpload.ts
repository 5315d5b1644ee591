import { setImmediate } from "node:timers/promises";
import type { Knex } from "knex";
import { errorMessage } from "#shared/errors.ts";
import { WENT_BACK } from "#shared/sync/booksMark.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { isRecord } from "#shared/values/json.ts";
import { listOf, upsertRows } from "../../db/bulkRows.ts";
import { changeOf, type QueueRow, retireRow, retireRows } from "../../db/changeQueue.ts";
import {
  getSyncUploadTimeoutMs,
  isAuthorizationError,
  isUnanswered,
  RequestError,
  refusalTypeOf,
} from "../../session/serverClient.ts";
import { storedUserId } from "../../session/sessionState.ts";
import { createSyncContext, type LogTransition, type SyncLink } from "../syncLink.ts";
import { replayRows } from "./directPush.ts";
import { buildPayloads, deleteSyncedInventoryLogs, type Outgoing, stockMovementsOf } from "./payloads.ts";

export type UploadOutcome = { success: true } | { success: false; message: string };

/** A sale waits while a slice is built, and again while the server that runs beside it works the slice off. */
const ROWS_PER_BATCH = 100;

/** Proxies take a megabyte, and some of them for no longer than a minute. */
const BYTES_PER_BATCH = 250_000;

/** What a run takes in a row before it gives up. A refused change among a hundred stands alone after eight refusals. */
const PATIENCE = 20;
const COST_OF_SILENCE = 4;

const PAUSE_AFTER_FRUITLESS_BATCH_MS = 60_000;

const uploaderOf = ({ config }: SyncLink) => Number(storedUserId(config.user)) || 1;

/** Takes the locked rows as they are now, and drops the orphans. */
function collectItems({ db, logger }: SyncLink, locked: QueueRow[]): Promise<Outgoing[]> {
  return db.transaction(async (trx) => {
    const lockedIds = listOf(
      trx,
      locked.map((row) => row.id),
    );
    const rows: QueueRow[] = await trx("sync_queue").whereIn("id", lockedIds).orderBy("id");
    const { outgoing, orphans } = await buildPayloads(trx, rows);
    if (orphans.length > 0) {
      logger.warn(`warn @ pushToServer > ${orphans.length} orphaned queue item(s) with no resource data — removing`);
    }
    for (const orphan of orphans) await retireRow(trx, orphan);
    return outgoing;
  });
}

function batchFile(items: Outgoing[]): File {
  const list = items.map(({ row, payload }) => ({
    resource_id: row.resource_id,
    type: row.resource_type,
    data: payload,
    operation: row.operation,
    is_batch: row.is_batch === 1,
  }));
  return new File([JSON.stringify(list)], "sync_data.json", { type: "application/json" });
}

/** Resolves to the server's id of the accepted batch. */
async function pushSyncDataToRemote(link: SyncLink, file: File): Promise<number> {
  const form = new FormData();
  form.set("file", file);
  form.set("sync_type", "push");
  form.set("created_by", String(uploaderOf(link)));
  try {
    const answer = await link.request({ method: "POST", url: "sync", data: form, timeout: getSyncUploadTimeoutMs() });
    if (!isRecord(answer) || !answer.batch_id) throw new Error("no batch_id in server response");
    return Number(answer.batch_id);
  } catch (error) {
    link.logger.error(`error @ pushSyncDataToRemote > ${errorMessage(error)}`);
    throw error;
  }
}

/** The mirror keeps all that is needed to queue an item again: its extra fields and the stock movements it carried. */
async function dumpResourcesToBatch(trx: Knex, items: Outgoing[], remoteBatchId: number, createdBy: number) {
  const batch = {
    remote_batch_id: remoteBatchId,
    created_by: createdBy,
    queued: items.length,
    created_at: nowTimestamp(),
  };
  const [batchId] = await trx("sync_batch").insert(batch);
  const mirror = items.map((item) => ({
    batch_id: batchId,
    resource_id: item.row.resource_id,
    type: item.row.resource_type,
    operation: item.row.operation,
    extra_payload: item.row.extra_payload,
    stock_movements: stockMovementsOf(item),
  }));
  await upsertRows(trx, "sync_batch_item", mirror);
}

async function submitBatch(link: SyncLink, items: Outgoing[], file: File, log: LogTransition): Promise<void> {
  log("info", "batch.submitting", { item_count: items.length });
  const remote_batch_id = await pushSyncDataToRemote(link, file);
  const rows = items.map(({ row }) => row);
  let removed = 0;
  try {
    await link.db.transaction(async (trx) => {
      await dumpResourcesToBatch(trx, items, remote_batch_id, uploaderOf(link));
      removed = await retireRows(trx, rows);
      await deleteSyncedInventoryLogs(trx, items);
    });
  } catch (error) {
    link.logger.error(`error @ dumpResourcesToBatch[batch_id=${remote_batch_id}] > ${errorMessage(error)}`);
    throw error;
  }
  log("info", "batch.mirrored", { remote_batch_id, item_count: items.length });
  log("info", "queue.removed_for_batch", { remote_batch_id, item_count: removed });
  link.logger.info("Synced.");
}

/** How a run has fared so far. */
interface Progress {
  /** Since the last batch that was accepted. */
  failures: number;
  refusal?: unknown;
  refused: QueueRow[];
}

/** Throws what smaller parts would not cure, and gives up when too much has failed in a row. */
function noteFailure({ signal }: SyncLink, progress: Progress, error: unknown): void {
  const isCurable = error instanceof RequestError && !isAuthorizationError(error) && refusalTypeOf(error) !== WENT_BACK;
  progress.failures += isUnanswered(error) ? COST_OF_SILENCE : 1;
  if (!isCurable || signal.aborted || progress.failures >= PATIENCE) throw error;
}

function halvesOf(items: Outgoing[]): Outgoing[][] {
  const middle = Math.ceil(items.length / 2);
  return [items.slice(0, middle), items.slice(middle)];
}

/** What is too large, refused or not answered goes again in parts, down to the change that is refused. */
function uploadBatch(link: SyncLink, rows: QueueRow[], progress: Progress): Promise<void> {
  const log = createSyncContext(link, "batch.push");
  return link.withResourceLocks(rows.map(changeOf), async () => {
    log("info", "batch.collecting", { queue_count: rows.length });
    const items = await collectItems(link, rows);
    if (items.length === 0) return link.logger.info("No items to sync after filtering orphaned queue entries.");
    const parts = [items];
    for (let part = parts.shift(); part; part = parts.shift()) {
      const file = batchFile(part);
      if (file.size > BYTES_PER_BATCH && part.length > 1) {
        parts.unshift(...halvesOf(part));
        continue;
      }
      try {
        await submitBatch(link, part, file, log);
        progress.failures = 0;
      } catch (error) {
        log("error", "batch.failed", { error: errorMessage(error) });
        noteFailure(link, progress, error);
        if (part.length > 1) parts.push(...halvesOf(part));
        else if (isUnanswered(error)) parts.push(part);
        else {
          progress.refusal ??= error;
          progress.refused.push(...part.map(({ row }) => row));
        }
      }
    }
  });
}

const PLANS = { resource_type: "training_plan", operation: "add" } as const;

/** A batch cannot carry a plan's file. */
async function uploadSlice(link: SyncLink, rows: QueueRow[], progress: Progress): Promise<void> {
  const isPlan = (row: QueueRow) => row.resource_type === PLANS.resource_type && row.operation === PLANS.operation;
  await replayRows(link, rows.filter(isPlan));
  const others = rows.filter((row) => !isPlan(row));
  if (others.length > 0) await uploadBatch(link, others, progress);
}

/** Uploads what is queued now, in its order. A change that is refused stays queued and holds up no other. */
async function uploadQueue(link: SyncLink): Promise<void> {
  const { db, logger, signal } = link;
  const newest = await db("sync_queue").max({ id: "id" }).first();
  if (!newest?.id) return logger.info("No items to sync.");
  const waiting = () => db("sync_queue").where("id", "<=", newest.id).orderBy("id");
  const progress: Progress = { failures: 0, refused: [] };
  for (let last = 0; last < newest.id && !signal.aborted; ) {
    const rows: QueueRow[] = await waiting().where("id", ">", last).limit(ROWS_PER_BATCH);
    last = rows.at(-1)?.id ?? newest.id;
    await uploadSlice(link, rows, progress);
    // Queries alone never give the process a turn in which to hear of a sale.
    await setImmediate();
  }
  // By itself, a change that is refused for good has the reason noted on its record.
  await replayRows(link, progress.refused);
  if (progress.refusal && (await waiting().first())) throw progress.refusal;
  if (await waiting().where(PLANS).first()) throw new Error("Failed to sync training plan");
}

/**
 * Whether the server has just refused a whole batch. The end of a batch wakes a run, so sending the same items again
 * at once would go round without end.
 */
export async function isAfterFruitlessBatch(db: Knex): Promise<boolean> {
  const last = await db("sync_batch").orderBy("id", "desc").first();
  const age = Math.abs(Date.now() - Date.parse(last?.created_at));
  return last?.is_checked === 1 && !last.synced && age < PAUSE_AFTER_FRUITLESS_BATCH_MS;
}

/** Uploads the whole queue in batches, whose results the batch check fetches later. Never throws. */
export async function pushToServer(link: SyncLink): Promise<UploadOutcome> {
  link.logger.info("push to server hitted");
  link.sendStatus({ status: "started" });
  try {
    await uploadQueue(link);
    return { success: true };
  } catch (error) {
    link.logger.error(`error @ pushToServer > ${errorMessage(error)}`);
    return { success: false, message: errorMessage(error) };
  } finally {
    link.sendStatus({ status: "finished" });
  }
}
