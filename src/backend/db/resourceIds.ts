import type { Knex } from "knex";
import type { AppConfigRow } from "#shared/records/index.ts";
import {
  largestPlausibleId,
  leapFromFuture,
  resourceIdAfter,
  V2_RESOURCE_ID_EPOCH_MS,
  V2_RESOURCE_ID_MARKER,
} from "#shared/sync/resourceIds.ts";

const RESOURCE_TABLES = [
  "party",
  "party_address",
  "party_notes",
  "catalog_product",
  "voucher",
  "voucher_item",
  "voucher_charge",
  "voucher_payment",
  "voucher_address",
  "payment",
  "category",
  "member",
  "member_progress",
  "subscription",
  "enquiry",
  "enquiry_notes",
  "training_plans",
];

const configRow = (db: Knex) => db<AppConfigRow>("app_config").where("id", 1);

/** Joins the caller's transaction when there is one. */
export function atomically<Result>(db: Knex, work: (trx: Knex) => Promise<Result>): Promise<Result> {
  return db.isTransaction ? work(db) : db.transaction(work);
}

/** Hands out record ids that no other terminal can produce and that never go back, whatever the clock does. */
export function createIdAllocator() {
  let lastId = -1;
  let earliestTime = 0;
  let trusted: { serverTime: number; monotonic: number } | undefined;
  /** The connections that this run has leapt on for. */
  const leapt = new WeakSet<object>();

  function now(): number {
    return trusted ? trusted.serverTime + Math.floor(performance.now() - trusted.monotonic) : Date.now();
  }

  const plausible = (id: number | null | undefined) => (id && id <= largestPlausibleId(now()) ? id : 0);

  function nextV2ResourceId(terminalId: number | null, nowUtcMs = now()): number {
    lastId = resourceIdAfter(lastId, terminalId, Math.max(nowUtcMs, earliestTime));
    return lastId;
  }

  function observeV2ResourceId(id: number | null): void {
    if (id !== null && Number.isSafeInteger(id) && id >= V2_RESOURCE_ID_MARKER) lastId = Math.max(lastId, id);
  }

  /** Several cost no more than one. */
  function getNextIds(db: Knex, count: number): Promise<number[]> {
    return atomically(db, async (trx) => {
      const config = await configRow(trx).first("terminal_id", "initial_sync_completed", "last_v2_resource_id");
      if (!config) throw new Error("App_config not found");
      if (Number(config.initial_sync_completed) !== 1) {
        throw new Error("Initial synchronization is incomplete; creating records is temporarily blocked.");
      }
      observeV2ResourceId(plausible(config.last_v2_resource_id));
      const afterLeap = leapFromFuture(lastId, now());
      // Its transactions share this object with a connection.
      if (afterLeap > lastId && !leapt.has(trx.client.config)) {
        leapt.add(trx.client.config);
        lastId = afterLeap;
      }
      const ids = Array.from({ length: count }, () => nextV2ResourceId(config.terminal_id));
      await configRow(trx).update({ last_v2_resource_id: lastId });
      return ids;
    });
  }

  return {
    nextV2ResourceId,

    /** From now on ids follow the server's clock instead of this computer's. */
    observeV2ResourceServerTime(serverTimeMs: number): void {
      if (!Number.isInteger(serverTimeMs) || serverTimeMs < V2_RESOURCE_ID_EPOCH_MS) return;
      earliestTime = Math.max(earliestTime, serverTimeMs);
      trusted = { serverTime: serverTimeMs, monotonic: performance.now() };
      // This computer's clock may have been years ahead until now.
      if (!plausible(lastId)) lastId = -1;
    },

    getNextIds,
    getNextId: async (db: Knex) => Number((await getNextIds(db, 1))[0]),

    /** Raises the stored watermark to the largest id among the records; null when there is none. */
    alignV2ResourceWatermark: (db: Knex): Promise<number | null> =>
      atomically(db, async (trx) => {
        let watermark = plausible((await configRow(trx).first("last_v2_resource_id"))?.last_v2_resource_id);
        const range: [number, number] = [V2_RESOURCE_ID_MARKER, largestPlausibleId(now())];
        for (const table of RESOURCE_TABLES) {
          const largest = await trx(table).whereBetween("id", range).orderBy("id", "desc").first("id");
          watermark = Math.max(watermark, largest?.id ?? 0);
        }
        if (watermark <= 0) return null;
        observeV2ResourceId(watermark);
        await configRow(trx).update({ last_v2_resource_id: watermark });
        return watermark;
      }),
  };
}
