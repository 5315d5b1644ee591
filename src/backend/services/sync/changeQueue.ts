import { randomUUID } from "node:crypto";
import type { Knex } from "knex";
import { nowTimestamp } from "#shared/dates.ts";
import type { SyncOperation, SyncResourceType } from "#shared/syncResources.ts";

export interface QueuedChange {
  type: SyncResourceType;
  id: number;
  operation: SyncOperation;
  /** Fields that travel with the record but are not stored on it, such as reward points. */
  extra?: Record<string, unknown>;
}

export function buildDirectSyncIdempotencyKey({ type, operation, id }: QueuedChange): string {
  return `direct-${type}-${operation}-${id}-${randomUUID()}`;
}

/** Records a change for the server. A record has one queue row, which keeps its place when it is rewritten. */
export async function dumpToSyncQueue(db: Knex, change: QueuedChange): Promise<void> {
  const row = { operation: change.operation, is_batch: false, idempotency_key: buildDirectSyncIdempotencyKey(change) };
  await db("sync_queue")
    .insert({ resource_id: change.id, resource_type: change.type, ...row })
    .onConflict(["resource_id", "resource_type"])
    .merge({ ...row, updated_at: nowTimestamp() });
}
