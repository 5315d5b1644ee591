import type { Knex } from "knex";
import { errorMessage } from "#shared/errors.ts";
import type { SyncOperation, SyncResourceType } from "#shared/sync/syncResources.ts";
import type { Logger } from "../logging/logger.ts";
import { dumpToSyncQueue, type QueuedChange } from "./changeQueue.ts";
import type { Ids } from "./ids.ts";

export interface Transaction {
  /** The database has one connection: inside a transaction, a query on any other handle waits for ever. */
  db: Knex.Transaction;
  logger: Logger;
  nextId(): Promise<number>;
  nextIds(count: number): Promise<number[]>;
  queue(
    type: SyncResourceType,
    id: number,
    operation: SyncOperation,
    fields?: QueuedChange["fields"],
    extra?: QueuedChange["extra"],
  ): Promise<void>;
}

interface Writer {
  logger: Logger;
  ids: Ids;
  events: { emit(event: "queued", changes: QueuedChange[]): unknown };
}

/** Commits rows together with their queue rows, then announces the changes. Nobody waits for their push. */
export async function writeAndQueue<Result>(
  backend: Writer,
  db: Knex,
  work: (tx: Transaction) => Promise<Result>,
): Promise<Result> {
  const changes = new Map<string, QueuedChange>();
  const result = await db.transaction((trx) =>
    work({
      db: trx,
      logger: backend.logger,
      nextId: () => backend.ids.getNextId(trx),
      nextIds: (count) => backend.ids.getNextIds(trx, count),
      async queue(type, id, operation, fields, extra) {
        const change = { type, id, operation, fields, extra };
        const texts = {
          logAs: `[sync] unable to dump queue row for ${type}:${id}:`,
          failure: "Dump Sync queue error!",
        };
        await step(backend, texts, () => dumpToSyncQueue(trx, change));
        changes.set(`${type}:${id}`, change);
      },
    }),
  );
  if (changes.size > 0) backend.events.emit("queued", [...changes.values()]);
  return result;
}

/** Runs one step of a save. Its failure is logged as it is and answered in words that name the step. */
export async function step<Result>(
  { logger }: Pick<Transaction, "logger">,
  { logAs, failure }: { logAs: string; failure: string | ((reason: string) => string) },
  work: () => Promise<Result>,
): Promise<Result> {
  try {
    return await work();
  } catch (cause) {
    logger.error(logAs, cause);
    throw new Error(typeof failure === "string" ? failure : failure(errorMessage(cause)), { cause });
  }
}
