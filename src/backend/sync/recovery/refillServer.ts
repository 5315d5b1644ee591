import type { Knex } from "knex";
import { parseRecord, type UnknownRecord } from "#shared/json.ts";
import { listOf } from "../../db/bulkRows.ts";
import { addExtra, type QueuedChange, requeue } from "../../db/changeQueue.ts";
import { columnsOf } from "../../db/columns.ts";
import { prepareResourceForRemoteSync } from "../metadata.ts";
import { pendingIds } from "../pull/localWins.ts";
import { abandonUncheckedBatches } from "../push/batchCheck.ts";
import { type Resource, resources } from "../resources.ts";
import type { SyncLink } from "../syncLink.ts";
import { askSharedMark, readMarks, rewindMarks } from "./marks.ts";

/** With a backup that is older than this many runs of the server, the whole books are sent. */
const MARKS_COMPARED = 400;

type LostChange = QueuedChange & { extra: { lost_stamp: number } };

/** The query is wrapped because a promise of it would run it. */
async function liveRows(db: Knex, table: string): Promise<{ rows: Knex.QueryBuilder }> {
  const isFlagged = (await columnsOf(db, table)).has("queued_for_delete");
  return { rows: isFlagged ? db(table).whereRaw("coalesce(queued_for_delete, 0) = 0") : db(table) };
}

/** The changes of one kind that the server made or accepted after a stamp. One that is pending goes out anyway. */
async function lostChanges(db: Knex, resource: Resource, stamp: number): Promise<LostChange[]> {
  const { type, model } = resource;
  const { rows } = await liveRows(db, model.tableName);
  const written: { id: number; syncstamp: number }[] = await rows
    .clone()
    .where("syncstamp", ">", stamp)
    .select("id", "syncstamp");
  const deleted: { resource_id: number; syncstamp: number; record: string | null }[] = await db("sync_deletion")
    .where("resource_type", type)
    .where("syncstamp", ">", stamp)
    .whereNotIn("resource_id", rows.clone().select("id"));
  const pending = await pendingIds(db, resource);
  const changes = [
    ...written.map(
      ({ id, syncstamp }): LostChange => ({ type, id, operation: "add", extra: { lost_stamp: syncstamp } }),
    ),
    ...deleted.map(({ resource_id: id, syncstamp, record }): LostChange => {
      const extra = { ...prepareResourceForRemoteSync(parseRecord(record) ?? {}), lost_stamp: syncstamp };
      return { type, id, operation: "delete", extra };
    }),
  ].filter(({ id }) => !pending.has(id));

  // A stamp of the lost history must not make a row look newer than what the server now sends.
  const ids = changes.map(({ id }) => id);
  await db(model.tableName)
    .whereIn("id", listOf(db, ids))
    .update({ syncstamp: Math.max(stamp, 1) });
  return changes;
}

/**
 * A record that waits only because of its payments or stock is no edit. It goes as the copy that it is, or it would undo
 * a later version that another terminal sends back. One whose edit has cleared its stamp goes whole, since the server
 * cannot tell that it has lost the version before.
 */
async function markWaitingCopies(db: Knex, { type, model }: Resource, stamp: number): Promise<void> {
  const waiting = `from ${model.tableName} as record
    where resource_type = ? and operation = 'add' and record.id = resource_id`;
  await db.raw(
    `update sync_queue set extra_payload = json_set(extra_payload, '$.lost_stamp', record.syncstamp) ${waiting}
     and extra_payload ->> 'changed_fields' = '{}' and record.syncstamp > ?`,
    [type, stamp],
  );
  await db.raw(
    `update sync_queue set extra_payload = json_remove(extra_payload, '$.changed_fields') ${waiting}
     and record.syncstamp is null`,
    [type],
  );
}

async function queueLostAdjustments(db: Knex, stamp: number): Promise<void> {
  const lost: UnknownRecord[] = await db("sync_stock_adjustment")
    .where("stamp", ">", stamp)
    .orderBy("stamp")
    .select("*", "id as key");
  for (const [id, stock_adjustments] of Map.groupBy(lost, ({ product_id }) => Number(product_id))) {
    const change = { type: "catalog_product", id, extra: { stock_adjustments } } as const;
    // The oldest of all copies replaces nothing, and only carries the adjustments.
    if (!(await addExtra(db, change)))
      await requeue(db, { ...change, operation: "add", extra: { ...change.extra, lost_stamp: 1 } });
  }
}

/** A push names only one bill of a membership, but the server may have forgotten its renewals. */
async function addBillsOfMemberships(db: Knex): Promise<void> {
  const queued = db("sync_queue").where("resource_type", "subscription").select("resource_id");
  const links: UnknownRecord[] = await db("subscription_voucher").whereIn("subscription_id", queued).orderBy("id");
  for (const [id, subscription_vouchers] of Map.groupBy(links, ({ subscription_id }) => Number(subscription_id))) {
    await addExtra(db, { type: "subscription", id, extra: { subscription_vouchers } });
  }
}

async function forgetPulls(db: Knex): Promise<void> {
  await db("sync_held_change").delete();
  await db("sync_state").update({
    cursor_syncstamp: 0,
    last_pulled_at: 0,
    snapshot_syncstamp: null,
    status: "pending",
  });
  await db("app_config").update({ last_stock_pulled_at: null });
}

/**
 * For a server that was put back from a backup: queues all that happened since, in its first order and whoever did it,
 * and makes the next pull start from the beginning. The server sorts out the copies of several terminals.
 */
export async function queueWhatServerLost({ backend, db, config, logger, signal }: SyncLink): Promise<void> {
  const marks = await readMarks(db, MARKS_COMPARED);
  const shared = await askSharedMark(backend.server, { tenant_id: config.tenant_id, marks }, signal);
  const stamp = shared?.stamp ?? 0;

  await db.transaction(async (trx) => {
    await abandonUncheckedBatches(trx);
    const ofEachKind: LostChange[][] = [];
    for (const resource of resources) {
      await markWaitingCopies(trx, resource, stamp);
      ofEachKind.push(await lostChanges(trx, resource, stamp));
    }
    const changes = ofEachKind.flat().sort((a, b) => a.extra.lost_stamp - b.extra.lost_stamp);
    for (const change of changes) await requeue(trx, change);
    await queueLostAdjustments(trx, stamp);
    await addBillsOfMemberships(trx);
    await forgetPulls(trx);
    await rewindMarks(trx, shared);
    logger.warn(`[sync] the server has gone back to stamp ${stamp}; sending ${changes.length} record(s) again`);
  });
}
