import type { Knex } from "knex";
import { isRecord, type UnknownRecord } from "#shared/values/json.ts";
import type { QueuedChange } from "../../db/changeQueue.ts";
import { pickColumns } from "../../db/columns.ts";
import type { Logger } from "../../logging/logger.ts";
import { storeAnswer } from "../pull/incoming.ts";
import { keepAdjustments, keepDeletions } from "../recovery/traces.ts";
import { resourceOf } from "../resources.ts";

async function patch(rows: Knex.QueryBuilder, columns: UnknownRecord): Promise<void> {
  if (Object.values(columns).some((value) => value !== undefined)) await rows.update(columns);
}

/**
 * Writes the server's verdict on a change onto the record. A field that the result lacks leaves its column alone. Call
 * it once the change is off the queue: the result may bring the server's own version, which a waiting change keeps out.
 * Never throws: the server has the change, whether or not this terminal can note it.
 */
export async function updateSyncStatus(
  db: Knex,
  logger: Logger,
  { type, id, operation }: QueuedChange,
  result: UnknownRecord,
): Promise<void> {
  const { tableName } = resourceOf(type).model;
  const record = db(tableName).where("id", id);
  const verdict = { sync_status: result.status, last_synced_at: result.synced_at, sync_message: result.log };
  // The stamp of a deletion is what keeps an older copy of the record from being pulled back in.
  const syncstamp = result.syncstamp ?? undefined;
  try {
    await keepAdjustments(db, [result]);
    if (operation === "delete" && syncstamp) await keepDeletions(db, resourceOf(type), [{ id, syncstamp }]);
    if (operation === "delete") {
      // One that is turned down shows the record again. It may be the only copy once a server has gone back.
      const queued_for_delete = result.status === "validation_failed" ? 0 : undefined;
      return await patch(record, await pickColumns(db, tableName, { syncstamp, queued_for_delete }));
    }
    if (Object.keys(result).length === 0) return logger.error("No data in batch");
    const photo = (type === "member" && result.photo) || undefined;
    await patch(record, { ...verdict, syncstamp, photo });
    if (isRecord(result.record)) await storeAnswer(db, logger, resourceOf(type), result.record);
    if (type === "voucher") {
      const paymentIds = db("voucher_payment").select("payment_id").where("voucher_id", id);
      await patch(db("payment").whereIn("id", paymentIds), verdict);
    }
  } catch (error) {
    logger.error(`Error while updating ${type} sync status - `, error);
  }
}
