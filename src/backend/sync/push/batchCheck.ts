/*
 * Asks the server how uploaded batches ended and settles the local items that wait for the answer.
 * Each unchecked batch is fetched on its own; a finished one is applied item by item, while a
 * failed one goes back into the change queue as a whole. Item results, requeued changes and the
 * is_checked mark share one transaction, so a batch is either settled completely or asked about
 * again. When the server can no longer be asked, abandonUncheckedBatches requeues the waiting
 * items and deletes the batches.
 */
import type { Knex } from "knex";
import { errorMessage } from "#shared/errors.ts";
import type { SyncOperation, SyncResourceType } from "#shared/sync/syncResources.ts";
import { isRecord, parseRecord, recordsIn, type UnknownRecord } from "#shared/values/json.ts";
import { upsertRows } from "../../db/bulkRows.ts";
import { type QueuedChange, requeue } from "../../db/changeQueue.ts";
import { resourceOf } from "../resources.ts";
import { createSyncContext, type LogTransition, type SyncLink } from "../syncLink.ts";
import { changeFields } from "./directPush.ts";
import { updateSyncStatus } from "./writeBack.ts";

interface Batch {
  id: number;
  remote_batch_id: number;
}

/**
 * What was sent for one change, kept until its result is known. `extra_payload` and
 * `stock_movements` hold JSON text, from which the change and its inventory rows can be rebuilt.
 */
interface MirrorItem {
  id: number;
  resource_id: number;
  type: SyncResourceType;
  operation: SyncOperation;
  extra_payload: string | null;
  stock_movements: string | null;
}

/** The transaction in which one batch's result is applied. */
interface Settlement {
  trx: Knex;
  batch: Batch;
  link: SyncLink;
  log: LogTransition;
}

function changeOfItem({ type, resource_id, operation, extra_payload }: MirrorItem): QueuedChange {
  return { type, id: resource_id, operation, extra: parseRecord(extra_payload) ?? undefined };
}

function uncheckedBatches(db: Knex): Promise<Batch[]> {
  return db("sync_batch").where("is_checked", false).orderBy("id", "desc");
}

/**
 * Items that already received a status are left out, so they are not settled twice.
 */
function waitingItems(trx: Knex, { id }: Batch): Promise<MirrorItem[]> {
  return trx("sync_batch_item").where({ batch_id: id, status: "queued" }).orderBy("id");
}

/**
 * Null counts as an empty list.
 */
function restoreStockMovements(trx: Knex, item: MirrorItem): Promise<void> {
  return upsertRows(trx, "catalog_inventory_log", JSON.parse(item.stock_movements ?? "[]"));
}

async function queueAgain(trx: Knex, item: MirrorItem): Promise<void> {
  // The movements return even when the change itself is not queued again below.
  await restoreStockMovements(trx, item);
  // A record that is missing altogether does not block the requeue; only one marked for deletion
  // does, and then not for a `delete`.
  const record = await trx(resourceOf(item.type).model.tableName).where("id", item.resource_id).first();
  // An old `add` would bring back a record that the user has deleted since.
  if (item.operation === "delete" || !record?.queued_for_delete) await requeue(trx, changeOfItem(item));
}

/**
 * An item that the server did not mention gets the empty result: nothing is noted on it, and it is
 * queued again. `synced` is the one status that needs no further step.
 */
async function applyItemResult({ trx, batch, link, log }: Settlement, item: MirrorItem, result: UnknownRecord = {}) {
  const change = changeOfItem(item);
  if (result.status) {
    await trx("sync_batch_item").where("id", item.id).update({ status: result.status, log: result.log });
    // Runs before the branches below, so a status other than `synced` is written back to the
    // record as well.
    await updateSyncStatus(trx, link.logger, change, result);
  }
  // Not queued again, since sending the same data would fail the same way; the stock movements are
  // still put back.
  if (result.status === "validation_failed") {
    await restoreStockMovements(trx, item);
    log("error", "validation.needs_manual_fix", { resource_type: item.type, resource_id: change.id, log: result.log });
    link.logger.error(
      `error @ syncBatchChecker[batch_id=${batch.id}] > ${item.type}:${change.id} validation_failed, needs manual fix: ${result.log}`,
    );
  } else if (result.status !== "synced") {
    await queueAgain(trx, item);
    log("warn", "recovery.item_requeued", changeFields(change));
  }
}

async function applyFinishedBatch(settlement: Settlement, items: MirrorItem[], result: UnknownRecord) {
  const { trx, batch, link, log } = settlement;
  // Results are matched by type and id together, such as `voucher:12`, because ids of different
  // types can coincide. Should a pair occur twice, the later entry counts.
  const results = new Map(recordsIn(result.batch_items).map((item) => [`${item.type}:${item.resource_id}`, item]));
  if (results.size === 0) {
    link.logger.error(
      `error @ syncBatchChecker[batch_id=${batch.id}/remote_batch_id=${batch.remote_batch_id}] > no batch items in remote batch`,
    );
  }
  // With no results at all, each lookup gives undefined and so every waiting item is queued again.
  for (const item of items) await applyItemResult(settlement, item, results.get(`${item.type}:${item.resource_id}`));
  const { queued, synced, errored } = result;
  const note = results.size === 0 ? "Remote batch completed without batch items" : null;
  await trx("sync_batch").where("id", batch.id).update({ queued, synced, errored, status: true, log: note });
  log("info", "batch.completed");
}

/**
 * The items keep their status `queued`; it is the batch's is_checked mark, set by checkBatch, that
 * stops them from being requeued a second time.
 */
async function applyFailedBatch({ trx, batch, link, log }: Settlement, items: MirrorItem[]) {
  link.logger.warn(`warn @ syncBatchChecker[batch_id=${batch.id}] > catastrophic job failure, re-queuing items`);
  for (const item of items) await queueAgain(trx, item);
  log("warn", "recovery.batch_requeued", { item_count: items.length });
}

async function checkSyncDataFromRemote(link: SyncLink, { remote_batch_id }: Batch): Promise<UnknownRecord | null> {
  try {
    const answer = await link.request({ method: "GET", url: `sync-batch/${remote_batch_id}` });
    return isRecord(answer) && isRecord(answer.data) ? answer.data : null;
  } catch (error) {
    link.logger.error(`error @ checkSyncDataFromRemote[remote_batch_id=${remote_batch_id}] > ${errorMessage(error)}`);
    // Thrown on so that the batch stays unchecked; syncBatchStatusCheck catches it and goes on to
    // the next batch.
    throw error;
  }
}

async function checkBatch(link: SyncLink, batch: Batch): Promise<void> {
  const { logger } = link;
  const result = await checkSyncDataFromRemote(link, batch);
  // An answer without a `data` record settles nothing, and the batch is asked about again at the
  // next check.
  if (!result) return logger.info("No sync batch to check.");
  // Applying another batch's result would find no matching items and requeue changes that may have
  // arrived.
  if (Number(result.id) !== batch.remote_batch_id) {
    return logger.error(`error @ syncBatchChecker[remote_batch_id=${result.id}] > no matching local batch`);
  }
  const ids = { local_batch_id: batch.id, remote_batch_id: batch.remote_batch_id };
  const log = createSyncContext(link, "batch.status", ids);
  log("info", "batch.status_received");
  // A failed batch passes even without a status, so that its items are not left waiting.
  if (!result.is_failed && !result.status) return logger.info("Batch still processing, skipping check.");

  await link.db.transaction(async (trx) => {
    const items = await waitingItems(trx, batch);
    if (result.is_failed) await applyFailedBatch({ trx, batch, link, log }, items);
    else await applyFinishedBatch({ trx, batch, link, log }, items, result);
    // Set in the same transaction as the requeues: if it were written apart, a crash in between
    // could queue the items twice or lose them.
    await trx("sync_batch").where("id", batch.id).update({ is_checked: true });
  });
  // Sent after the commit, so that whoever reads the data in response sees the settled state.
  if (!result.is_failed) link.sendStatus({ status: "data-changed" });
}

/** Queues again all that waits for a batch's result, newest first, when the server can no longer be asked for it. */
export async function abandonUncheckedBatches(trx: Knex): Promise<void> {
  for (const batch of await uncheckedBatches(trx)) {
    // The items are the only source for the requeue here, so they are deleted afterwards. The
    // caller should pass a transaction, or a failure halfway leaves a batch partly requeued.
    for (const item of await waitingItems(trx, batch)) await queueAgain(trx, item);
    await trx("sync_batch_item").where("batch_id", batch.id).delete();
    await trx("sync_batch").where("id", batch.id).delete();
  }
}

/** Fetches the result of every unchecked batch, newest first. What failed goes back into the queue for the replay. */
export async function syncBatchStatusCheck(link: SyncLink): Promise<void> {
  const batches = await uncheckedBatches(link.db);
  if (batches.length === 0) link.logger.info("No sync batch to check.");
  for (const batch of batches) {
    // Caught per batch, so that one unreachable result does not hold up the others.
    try {
      await checkBatch(link, batch);
    } catch (error) {
      link.logger.error(`error @ syncBatchStatusCheck > ${errorMessage(error)}`);
    }
  }
}
