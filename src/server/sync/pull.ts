import { z } from "zod";
import { deletionNames, syncNames } from "#shared/sync/syncResources.ts";
import { without } from "#shared/values/json.ts";
import { type RecordType, type StoredRecord, selectRecords, withSyncColumns } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import type { Route } from "../frame/route.ts";
import { syncRoute } from "./epochs.ts";
import { recordTypes, resources } from "./resources/index.ts";

const pageQuery = z.object({
  limit: z.coerce.number().int().min(1).max(1000).default(200),
  cursor_syncstamp: z.coerce.number().default(0),
  cursor_id: z.coerce.number().optional(),
});

export function presentRecord(db: Database, record: StoredRecord): Row {
  return Object.assign(withSyncColumns(record), resources[record.type].present?.(db, record.data));
}

/**
 * Up to `limit` records after the cursor. The rest of the cursor's own stamp is read apart from the later stamps: that
 * way both reads start at their first row in the index, however many records share one stamp.
 */
function readAfter(db: Database, condition: string, query: z.infer<typeof pageQuery>, limit: number): StoredRecord[] {
  const { cursor_syncstamp: stamp, cursor_id: seq } = query;
  const sameStamp =
    seq === undefined
      ? []
      : selectRecords(db, `${condition} AND stamp = ? AND seq > ? ORDER BY seq LIMIT ?`, stamp, seq, limit);
  const later = selectRecords(
    db,
    `${condition} AND stamp > ? ORDER BY stamp, seq LIMIT ?`,
    stamp,
    limit - sameStamp.length,
  );
  return [...sameStamp, ...later];
}

/** A terminal gets its own changes back too: they return with the stock and paid amounts that the server worked out. */
function pullRoute(path: string, condition: string, present: (db: Database, record: StoredRecord) => Row): Route {
  return syncRoute(`GET sync/${path}`, { query: pageQuery }, ({ db, query }) => {
    const found = readAfter(db, condition, query, query.limit + 1);
    const page = found.slice(0, query.limit);
    const last = page.at(-1);
    return {
      // Outside a transaction, each of these hundreds of reads would lock the file anew.
      data: db.transaction(() => page.map((record) => present(db, record))),
      has_more: found.length > page.length,
      next_cursor: last ? { syncstamp: last.stamp, id: last.seq } : null,
    };
  });
}

function liveRecordsRoute(type: RecordType): Route {
  return pullRoute(syncNames[type].pull, `type = '${type}' AND state = 'live'`, presentRecord);
}

export const pullRoutes = [
  ...recordTypes.map(liveRecordsRoute),
  pullRoute("deleted-resources", "state <> 'live'", (_, { type, id, stamp }) => ({
    resource_type: deletionNames(type)[0],
    resource_id: id,
    syncstamp: stamp,
  })),

  // A product that changed since its stock last did is left out: the pull of products brings it, with its stock.
  syncRoute(
    "GET stock-sync",
    { query: z.object({ last_pulled_at: z.coerce.number().default(0) }) },
    ({ db, query }) => {
      const products = selectRecords(
        db,
        `seq IN (SELECT seq FROM stock CROSS JOIN records ON type = 'catalog_product' AND id = product_id
                   WHERE stock.stamp > ? AND stock.stamp > records.stamp AND state = 'live')`,
        query.last_pulled_at,
      );
      return {
        products: products.map((product) =>
          without(presentRecord(db, product), ["product_images", "stock_adjustments"]),
        ),
        last_pulled_at: db.one("SELECT stamp FROM clock").stamp,
      };
    },
  ),
];
