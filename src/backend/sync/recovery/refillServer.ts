import type { Knex } from "knex";
import { parseRecord, type UnknownRecord } from "#shared/values/json.ts";
import { addExtra, pendingIdsOf, requeue } from "../../db/changeQueue.ts";
import { columnsOf } from "../../db/columns.ts";
import { prepareResourceForRemoteSync } from "../metadata.ts";
import { abandonUncheckedBatches } from "../push/batchCheck.ts";
import { type Resource, resources } from "../resources.ts";
import type { SyncLink } from "../syncLink.ts";
import { askSharedMark, readMarks, rewindMarks } from "./marks.ts";

/** With a backup that is older than this many runs of the server, the whole books are sent. */
const MARKS_COMPARED = 400;

/** The live rows of a kind's table, as SQL. */
async function liveRows(db: Knex, { model }: Resource): Promise<string> {
  const isFlagged = (await columnsOf(db, model.tableName)).has("queued_for_delete");
  return `${model.tableName} where ${isFlagged ? "coalesce(queued_for_delete, 0) = 0" : "true"}`;
}

/** The deletions that the server has lost, as queue rows. There are few, and a party brings its whole record. */
async function lostDeletions(db: Knex, resource: Resource, stamp: number): Promise<unknown[]> {
  const { type } = resource;
  const deleted: { resource_id: number; syncstamp: number; record: string | null }[] = await db("sync_deletion")
    .where({ resource_type: type })
    .where("syncstamp", ">", stamp)
    .whereRaw(`resource_id not in (select id from ${await liveRows(db, resource)})`)
    .whereNotIn("resource_id", pendingIdsOf(db, type));
  return deleted.map(({ resource_id, syncstamp, record }) => {
    const party = type === "party" && prepareResourceForRemoteSync(parseRecord(record) ?? {});
    const extra = { ...party, lost_stamp: syncstamp };
    return [type, resource_id, "delete", syncstamp, extra];
  });
}

/**
 * Queues what the server made or accepted after a stamp, in its first order. What is pending goes out anyway. It is one
 * statement, because a sale waits for it.
 */
async function queueLostChanges(db: Knex, stamp: number): Promise<number> {
  const deletions: unknown[] = [];
  const kinds: string[] = [];
  for (const resource of resources) {
    const { type } = resource;
    deletions.push(...(await lostDeletions(db, resource, stamp)));
    kinds.push(`select '${type}', id, 'add', syncstamp, json_object('lost_stamp', syncstamp)
      from ${await liveRows(db, resource)} and syncstamp > :stamp and id not in (${pendingIdsOf(db, type)})`);
  }
  const before = await db("sync_queue").max({ id: "id" }).first();
  await db.raw(
    `with lost (type, id, operation, stamp, extra) as (
       ${kinds.join(" union all ")}
       union all select value ->> 0, value ->> 1, value ->> 2, value ->> 3, value ->> 4 from json_each(:deletions)
     )
     insert into sync_queue (resource_type, resource_id, operation, is_batch, idempotency_key, extra_payload)
     select type, id, operation, 0, 'lost-' || type || '-' || id || '-' || lower(hex(randomblob(16))), extra
     from lost order by stamp`,
    { stamp, deletions: JSON.stringify(deletions) },
  );
  const queued = db("sync_queue").where("id", ">", before?.id ?? 0);
  for (const { type, model } of resources) {
    // A stamp of the lost history must not make a row look newer than what the server now sends.
    const ofType = queued.clone().where("resource_type", type).select("resource_id");
    await db(model.tableName)
      .whereIn("id", ofType)
      .update({ syncstamp: Math.max(stamp, 1) });
  }
  return Number((await queued.clone().count({ rows: "*" }).first())?.rows);
}

/**
 * Prepares the records that are queued already. They name the lost version that they come from, which the server takes
 * along unless another terminal has sent back a later one. One that has no stamp goes as a whole, not by its changed
 * fields: the server may have lost the version that they belong to.
 */
async function markWaitingCopies(db: Knex, { type, model }: Resource, stamp: number): Promise<void> {
  const waiting = `from ${model.tableName} as record
    where resource_type = ? and operation = 'add' and record.id = resource_id`;
  await db.raw(
    `update sync_queue set extra_payload =
       json_set(extra_payload, '$.lost_stamp', max(record.syncstamp, coalesce(extra_payload ->> 'lost_stamp', 0)))
     ${waiting} and extra_payload ->> 'changed_fields' is not null and record.syncstamp > ?`,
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
    // With a stamp of 1 the product counts as the oldest copy: it replaces nothing, and only brings the adjustments.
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
    for (const resource of resources) await markWaitingCopies(trx, resource, stamp);
    const count = await queueLostChanges(trx, stamp);
    await queueLostAdjustments(trx, stamp);
    await addBillsOfMemberships(trx);
    await forgetPulls(trx);
    await rewindMarks(trx, shared);
    logger.warn(`[sync] the server has gone back to stamp ${stamp}; sending ${count} record(s) again`);
  });
}
