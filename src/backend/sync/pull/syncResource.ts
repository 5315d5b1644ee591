import type { Knex } from "knex";
import { errorMessage } from "#shared/errors.ts";
import type { SyncStateRow } from "#shared/records/index.ts";
import { type SyncResourceType, syncNames, syncResourceTypes, withLinkedTypes } from "#shared/sync/syncResources.ts";
import type { UnknownRecord } from "#shared/values/json.ts";
import type { Logger } from "../../logging/logger.ts";
import { resources } from "../resources.ts";
import { type SyncLink, urlSuffix } from "../syncLink.ts";
import { storeDeletions, storeRecords } from "./incoming.ts";
import { type Position, pagesFrom } from "./pages.ts";

/** One of the server's lists of changes, read behind a cursor of its own. */
export interface Feed {
  type: string;
  endpoint: string;
  /** The kinds of record that its entries can change. */
  writes: readonly SyncResourceType[];
  store(db: Knex, logger: Logger, records: UnknownRecord[]): Promise<unknown>;
}

export const deletionFeed: Feed = {
  type: "deletedResources",
  endpoint: "deleted-resources",
  writes: syncResourceTypes,
  store: storeDeletions,
};

export const feeds: Feed[] = resources.flatMap((resource) => {
  const feed: Feed = {
    type: resource.pull.type ?? resource.type,
    endpoint: syncNames[resource.type].pull,
    writes: withLinkedTypes(resource.type),
    store: (db, logger, records) => storeRecords(db, logger, resource, records),
  };
  return resource.type === "member" ? [deletionFeed, feed] : [feed];
});

const cursorRow = (db: Knex, { type }: Feed) => db("sync_state").where("resource_type", type);

function saveCursor(db: Knex, feed: Feed, stamp: number, snapshot: number, status: "in_progress" | "done") {
  const stamps = { cursor_syncstamp: stamp, last_pulled_at: stamp, snapshot_syncstamp: snapshot || null };
  return cursorRow(db, feed).update({ ...stamps, status });
}

interface Pull {
  includeOriginTerminal: boolean;
  /** Gathers the kinds of record that were written. */
  changed: Set<SyncResourceType>;
}

async function pullPages(link: SyncLink, feed: Feed, pull: Pull): Promise<number> {
  const { db, logger } = link;
  const state: SyncStateRow = await cursorRow(db, feed).first();
  const stored = state.cursor_syncstamp ?? state.last_pulled_at ?? 0;
  let isUnfinished = state.status !== "done";
  // Only the stamp is stored, and a pull may have broken off among the records of one stamp: take them again.
  const start = isUnfinished ? Math.max(stored - 1, 0) : stored;
  let position: Position = { stamp: start, snapshot: state.snapshot_syncstamp ?? 0, bootstrap: false };

  for await (const { records, next, hasMore } of pagesFrom(link, feed.endpoint, position, pull.includeOriginTerminal)) {
    if (records.length > 0 || hasMore) {
      await db.transaction(async (trx) => {
        await feed.store(trx, logger, records);
        await saveCursor(trx, feed, next.stamp, next.snapshot, "in_progress");
      });
      for (const type of feed.writes) pull.changed.add(type);
      isUnfinished = true;
    }
    position = next;
  }

  // 1 marks a type as pulled although the server had nothing.
  const stamp = position.stamp || 1;
  if (isUnfinished || stamp !== stored) await saveCursor(db, feed, stamp, 0, "done");
  // A resumed pull ends at its old snapshot, and newer changes may wait behind that.
  return state.snapshot_syncstamp ? pullPages(link, feed, pull) : stamp;
}

/** Pulls every page of one type. A page and its cursor are stored together or not at all. */
export async function syncResource(link: SyncLink, feed: Feed, pull: Pull): Promise<void> {
  try {
    const stamp = await pullPages(link, feed, pull);
    link.logger.info(`[syncResource] ${feed.type} synced to cursor ${stamp}`);
  } catch (error) {
    link.logger.error(`error @ syncResource[${feed.type}] > ${errorMessage(error)}${urlSuffix(error)}`);
    await cursorRow(link.db, feed).update({ status: "failed" });
    link.logger.error(`error @ syncAllResources[${feed.type}] > stopping pull after failure`);
    throw error;
  }
}
