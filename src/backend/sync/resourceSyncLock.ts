import type { QueuedChange } from "../db/changeQueue.ts";

export type ResourceLocks = <Result>(resources: QueuedChange[], work: () => Promise<Result>) => Promise<Result>;

/**
 * A push sends the record as it is at that moment, so two pushes of one record must not overlap.
 * An attempt joins the lines of all its records in one step, so attempts never wait for each other crosswise.
 */
export function createResourceLocks(): ResourceLocks {
  const lastInLine = new Map<string, Promise<void>>();

  return async function withResourceLocks(resources, work) {
    const keys = resources.map(({ type, id }) => `${type}:${id}`);
    const earlier = keys.map((key) => lastInLine.get(key));
    const { promise: turn, resolve: release } = Promise.withResolvers<void>();
    for (const key of keys) lastInLine.set(key, turn);
    try {
      await Promise.all(earlier);
      return await work();
    } finally {
      release();
      for (const key of keys) if (lastInLine.get(key) === turn) lastInLine.delete(key);
    }
  };
}
