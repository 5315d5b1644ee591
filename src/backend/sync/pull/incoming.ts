import type { Knex } from "knex";
import { errorMessage } from "#shared/errors.ts";
import { isRecord, parseRecord, recordsIn, type UnknownRecord, without } from "#shared/values/json.ts";
import { recalcVouchers } from "../../db/allocations.ts";
import { listOf, upsertRows } from "../../db/bulkRows.ts";
import { pendingIdsOf } from "../../db/changeQueue.ts";
import type { Logger } from "../../logging/logger.ts";
import { type Resource, resourceDeletedAs, resourceOf } from "../resources.ts";
import { errorTrace } from "../syncLink.ts";
import { sortByLocalState } from "./localWins.ts";
import { deleteRecords, writeRecords } from "./writers.ts";

const writers = { upsert: writeRecords, delete: deleteRecords };

type Action = keyof typeof writers;

const IDS_IN_LOG = 50;

function describeIds(records: UnknownRecord[]): string {
  const ids = records.slice(0, IDS_IN_LOG).map((record) => record.id ?? "unknown");
  const rest = records.length - ids.length;
  return `[${ids.join(", ")}${rest > 0 ? `, ... +${rest} more` : ""}]`;
}

/** A record is held without its payments and bills: they may be deleted while it waits, and come by their own feeds. */
function withoutEmbeddedRecords(record: UnknownRecord): UnknownRecord {
  const subscription_vouchers = recordsIn(record.subscription_vouchers).map((link) => without(link, ["voucher"]));
  return { ...without(record, ["voucher_payments"]), subscription_vouchers };
}

/**
 * Takes the held versions of these records out of storage, and fills the records up with the fields that only those
 * have: an answer about a product's stock, for one, is not the whole product.
 */
async function overHeldChanges(db: Knex, action: Action, { type }: Resource, records: UnknownRecord[]) {
  const ids = records.map((record) => record.id);
  const heldRows = () => db("sync_held_change").where("resource_type", type).whereIn("resource_id", listOf(db, ids));
  const held: { action: Action; resource_id: number; record: string }[] = await heldRows();
  if (held.length === 0) return records;
  await heldRows().delete();
  const earlier = new Map(held.filter((row) => row.action === action).map((row) => [row.resource_id, row.record]));
  return records.map((record) => ({ ...parseRecord(earlier.get(Number(record.id))), ...record }));
}

function hold(db: Knex, action: Action, { type }: Resource, records: UnknownRecord[], fault?: string): Promise<void> {
  const rows = records.map((record) => ({
    resource_type: type,
    resource_id: record.id,
    action,
    record: withoutEmbeddedRecords(record),
    fault,
  }));
  return upsertRows(db, "sync_held_change", rows);
}

/**
 * Applies pulled records or deletions, and resolves to how many it applied. A pending local change wins. What it beats
 * is held, since no later pull brings it again: it may prove the newer one, if only the answer to the push was late.
 */
async function applyAll(db: Knex, logger: Logger, action: Action, resource: Resource, records: UnknownRecord[]) {
  const { type } = resource;
  try {
    const incoming = await overHeldChanges(db, action, resource, records);
    const { writable, contested } = await sortByLocalState(db, resource, incoming);
    await hold(db, action, resource, contested);
    for (const { id } of contested) {
      logger.warn(`[syncResource] conflict remote ${action} ignored; pending local ${type}:${id} wins`);
    }
    await writers[action](db, resource, writable);
    return writable.length;
  } catch (error) {
    const context = action === "delete" ? "deleteSyncQueue" : `dump ${resource.pull.label}`;
    const isGraph = action === "upsert" && (type === "voucher" || type === "subscription");
    const what = isGraph
      ? `${type} graph failed`
      : `${context} failed count=${records.length}, ids=${describeIds(records)}`;
    logger.error(`[dump] ${what}: ${errorTrace(error)}`);
    throw new Error(`Unable to ${context}!`, { cause: error });
  }
}

/** A full disk or a damaged file is no fault of a record, and must fail the page so that it is fetched again. */
function isFaultOfRecord(cause: unknown): boolean {
  const code = String(isRecord(cause) && cause.code);
  return !code.startsWith("SQLITE_") || /^SQLITE_(CONSTRAINT|MISMATCH|TOOBIG)/.test(code);
}

/** A record that cannot be stored is held with its fault, and the rest go on. A newer version takes its place. */
async function apply(
  db: Knex,
  logger: Logger,
  action: Action,
  resource: Resource,
  records: UnknownRecord[],
): Promise<number> {
  try {
    return await db.transaction((trx) => applyAll(trx, logger, action, resource, records));
  } catch (error) {
    const cause = error instanceof Error && error.cause;
    if (!cause || !isFaultOfRecord(cause)) throw error;
    if (records.length > 1) {
      let applied = 0;
      for (const record of records) applied += await apply(db, logger, action, resource, [record]);
      return applied;
    }
    logger.error(`[sync] ${resource.type} ${describeIds(records)} cannot be stored and is set aside`);
    const identified = records.filter(({ id }) => Number.isSafeInteger(Number(id)) && Number(id) > 0);
    await hold(db, action, resource, await overHeldChanges(db, action, resource, identified), errorMessage(cause));
    return 0;
  }
}

export function storeRecords(db: Knex, logger: Logger, resource: Resource, records: UnknownRecord[]) {
  return apply(db, logger, "upsert", resource, records);
}

/** Stores the version that the answer to a push brings, unless a pull has brought a later one meanwhile. */
export async function storeAnswer(db: Knex, logger: Logger, resource: Resource, record: UnknownRecord): Promise<void> {
  const place = { resource_type: resource.type, resource_id: record.id };
  const held = await db("sync_held_change").where(place).first("record");
  const isOvertaken = Number(parseRecord(held?.record)?.syncstamp) > Number(record.syncstamp);
  if (!isOvertaken) await storeRecords(db, logger, resource, [record]);
}

/** Entries under a name that this terminal does not know delete nothing. */
export async function storeDeletions(db: Knex, logger: Logger, entries: UnknownRecord[]): Promise<void> {
  for (const [resource, named] of Map.groupBy(entries, (entry) => resourceDeletedAs(entry.resource_type))) {
    const records = named.map(({ resource_id, syncstamp }) => ({ id: resource_id, syncstamp }));
    if (resource) await apply(db, logger, "delete", resource, records);
  }
}

/**
 * Applies the held changes whose records have no pending local change any more, unless those records are newer; tells
 * whether any was applied. One that could not be stored is tried again only on request, since it mostly fails again.
 */
export function releaseHeldChanges(db: Knex, logger: Logger, withSetAside = false): Promise<boolean> {
  return db.transaction(async (trx) => {
    let applied = 0;
    const kinds: { resource_type: Resource["type"]; action: Action }[] = await trx("sync_held_change").distinct(
      "resource_type",
      "action",
    );
    for (const kind of kinds) {
      const released: { record: string }[] = await trx("sync_held_change")
        .where(withSetAside ? kind : { ...kind, fault: null })
        .whereNotIn("resource_id", pendingIdsOf(trx, kind.resource_type))
        .select("record");
      const records = released.map(({ record }) => JSON.parse(record));
      applied += await apply(trx, logger, kind.action, resourceOf(kind.resource_type), records);
      const ids = records.map((record) => Number(record.id));
      if (kind.resource_type === "voucher") await recalcVouchers(trx, ids);
    }
    return applied > 0;
  });
}
