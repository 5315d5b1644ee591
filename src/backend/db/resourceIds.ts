import type { Knex } from "knex";
import type { AppConfigRow } from "#shared/records/index.ts";

// id = 2^52 + milliseconds since 2025 * 8192 + terminal * 8 + counter. Too wide for bit operators.
const V2_RESOURCE_ID_MARKER = 2 ** 52;
const V2_RESOURCE_ID_EPOCH_MS = 1_735_689_600_000;
const V2_RESOURCE_ID_TERMINAL_LIMIT = 1023;
const V2_RESOURCE_ID_COUNTER_LIMIT = 7;
const MAX_SAFE_RESOURCE_ID = Number.MAX_SAFE_INTEGER;
const IDS_PER_TERMINAL = V2_RESOURCE_ID_COUNTER_LIMIT + 1;
const IDS_PER_MILLISECOND = IDS_PER_TERMINAL * (V2_RESOURCE_ID_TERMINAL_LIMIT + 1);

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
  let last = { id: -1, timestamp: -1, counter: 0 };
  let minimumTimestamp = -1;
  let trusted: { serverTime: number; monotonic: number } | undefined;

  function now(): number {
    return trusted ? trusted.serverTime + Math.floor(performance.now() - trusted.monotonic) : Date.now();
  }

  function nextV2ResourceId(terminalId: number | null, nowUtcMs = now()): number {
    if (
      terminalId === null ||
      !Number.isInteger(terminalId) ||
      terminalId < 0 ||
      terminalId > V2_RESOURCE_ID_TERMINAL_LIMIT
    ) {
      throw new RangeError("terminalId must be an integer between 0 and 1023");
    }
    const elapsed = nowUtcMs - V2_RESOURCE_ID_EPOCH_MS;
    if (!Number.isInteger(elapsed) || elapsed < 0) throw new Error("System clock is before the v2 resource-ID epoch");

    let timestamp = Math.max(elapsed, last.timestamp, minimumTimestamp);
    let counter = timestamp === last.timestamp ? last.counter + 1 : 0;
    const compose = () =>
      V2_RESOURCE_ID_MARKER + timestamp * IDS_PER_MILLISECOND + terminalId * IDS_PER_TERMINAL + counter;
    // The last id may be a higher terminal's, seen in a pull: only a later millisecond lies above it.
    if (counter > V2_RESOURCE_ID_COUNTER_LIMIT || compose() <= last.id) {
      timestamp += 1;
      counter = 0;
    }
    const id = compose();
    if (id > MAX_SAFE_RESOURCE_ID) throw new RangeError("v2 resource-ID range is exhausted");
    last = { id, timestamp, counter };
    return id;
  }

  function observeV2ResourceId(id: number | null): void {
    if (id === null || !Number.isSafeInteger(id) || id < V2_RESOURCE_ID_MARKER || id <= last.id) return;
    const offset = id - V2_RESOURCE_ID_MARKER;
    last = { id, timestamp: Math.floor(offset / IDS_PER_MILLISECOND), counter: offset % IDS_PER_TERMINAL };
  }

  return {
    nextV2ResourceId,

    /** From now on ids follow the server's clock instead of this computer's. */
    observeV2ResourceServerTime(serverTimeMs: number): void {
      const timestamp = serverTimeMs - V2_RESOURCE_ID_EPOCH_MS;
      if (!Number.isInteger(timestamp) || timestamp < 0) return;
      minimumTimestamp = Math.max(minimumTimestamp, timestamp);
      trusted = { serverTime: serverTimeMs, monotonic: performance.now() };
    },

    getNextId: (db: Knex): Promise<number> =>
      atomically(db, async (trx) => {
        const config = await configRow(trx).first("terminal_id", "initial_sync_completed", "last_v2_resource_id");
        if (!config) throw new Error("App_config not found");
        if (Number(config.initial_sync_completed) !== 1) {
          throw new Error("Initial synchronization is incomplete; creating records is temporarily blocked.");
        }
        observeV2ResourceId(config.last_v2_resource_id);
        const id = nextV2ResourceId(config.terminal_id);
        await configRow(trx).update({ last_v2_resource_id: id });
        return id;
      }),

    /** Raises the stored watermark to the largest id among the records; null when there is none. */
    alignV2ResourceWatermark: (db: Knex): Promise<number | null> =>
      atomically(db, async (trx) => {
        let watermark = (await configRow(trx).first("last_v2_resource_id"))?.last_v2_resource_id ?? 0;
        for (const table of RESOURCE_TABLES) {
          const largest = await trx(table).where("id", ">=", V2_RESOURCE_ID_MARKER).orderBy("id", "desc").first("id");
          watermark = Math.max(watermark, largest?.id ?? 0);
        }
        if (watermark <= 0) return null;
        observeV2ResourceId(watermark);
        await configRow(trx).update({ last_v2_resource_id: watermark });
        return watermark;
      }),
  };
}
