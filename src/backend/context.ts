import type { EventEmitter } from "node:events";
import type { Flavor } from "#shared/editions.ts";
import type { Shell } from "#shell/shell.ts";
import type { Tenants } from "./db/helpers/connectionHelper.ts";
import type { Ids } from "./db/helpers/sequenceHelper.ts";
import type { ServerClient } from "./helpers/requestHelper.ts";
import type { QueuedChange } from "./services/sync/changeQueue.ts";

export interface Logger {
  info(message: string): void;
  warn(message: string): void;
  error(message: string, error?: unknown): void;
}

/** Start-up values, fixed for the life of the process. */
export interface BackendConfig {
  flavor: Flavor;
  track: "stable" | "beta";
  apiUrl: string;
}

export interface BackendEvents {
  /** A transaction has committed these queue rows. */
  queued: [changes: QueuedChange[]];
}

/**
 * One running back end. All state hangs on this record and none on modules,
 * so a test can run several terminals in one process.
 */
export interface Backend {
  shell: Shell;
  config: BackendConfig;
  logger: Logger;
  events: EventEmitter<BackendEvents>;
  server: ServerClient;
  tenants: Tenants;
  ids: Ids;
}
