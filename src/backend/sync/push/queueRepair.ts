import type { Knex } from "knex";
import { WALK_IN_PARTY_ID } from "#shared/records/parties.ts";
import { pendingIdsOf, requeue } from "../../db/changeQueue.ts";
import { type Resource, resources } from "../resources.ts";
import { errorTrace, type SyncLink } from "../syncLink.ts";

async function strandedIds(db: Knex, { type, model }: Resource): Promise<number[]> {
  // The first condition is that of a partial index, word for word.
  const query = db(model.tableName)
    .whereRaw("coalesce(syncstamp, 0) = 0")
    .whereNot("sync_status", "synced")
    .whereNotIn("id", pendingIdsOf(db, type));
  if (type === "party") query.whereNot("id", WALK_IN_PARTY_ID);
  if (type !== "subscription") query.whereRaw("coalesce(queued_for_delete, 0) = 0");
  return query.pluck("id");
}

/** Queues every record that the server never accepted and that is not on its way there. Never fails. */
export async function repairSyncQueue({ db, logger }: SyncLink): Promise<void> {
  for (const resource of resources) {
    const { type } = resource;
    try {
      await db.transaction(async (trx) => {
        for (const id of await strandedIds(trx, resource)) {
          await requeue(trx, { type, id, operation: "add" });
          logger.warn(`warn @ repairSyncQueue[${type}/${id}] > orphaned record re-queued`);
        }
      });
    } catch (error) {
      logger.error(`error @ repairSyncQueue[${type}] > ${errorTrace(error)}`);
    }
  }
}
