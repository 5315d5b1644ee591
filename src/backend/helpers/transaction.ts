import type { Knex } from "knex";
import type { SyncOperation, SyncResourceType } from "#shared/syncResources.ts";
import type { Backend, Logger } from "../context.ts";
import { dumpToSyncQueue, type QueuedChange } from "../services/sync/changeQueue.ts";

export interface Transaction {
  /** The database has one connection: inside a transaction, a query on any other handle waits for ever. */
  db: Knex.Transaction;
  logger: Logger;
  nextId(): Promise<number>;
  queue(type: SyncResourceType, id: number, operation: SyncOperation, extra?: QueuedChange["extra"]): Promise<void>;
}

/** Commits rows together with their queue rows, then announces the changes. Nobody waits for their push. */
export async function writeAndQueue<Result>(
  backend: Backend,
  db: Knex,
  work: (tx: Transaction) => Promise<Result>,
): Promise<Result> {
  const changes = new Map<string, QueuedChange>();
  const result = await db.transaction((trx) =>
    work({
      db: trx,
      logger: backend.logger,
      nextId: () => backend.ids.getNextId(trx),
      async queue(type, id, operation, extra) {
        const change = { type, id, operation, extra };
        await dumpToSyncQueue(trx, change);
        changes.set(`${type}:${id}`, change);
      },
    }),
  );
  if (changes.size > 0) backend.events.emit("queued", [...changes.values()]);
  return result;
}
