import type { EventEmitter } from "node:events";
import type { Flavor } from "#shared/editions.ts";
import type { BusinessNotification } from "#shared/notifications/notification.ts";
import type { Shell } from "#shell/shell.ts";
import type { QueuedChange } from "./db/changeQueue.ts";
import type { Ids } from "./db/ids.ts";
import type { Tenants } from "./db/tenants.ts";
import type { Logger } from "./logging/logger.ts";
import type { Credentials, ServerClient } from "./session/serverClient.ts";
import type { ProcessStarter } from "./system/processes.ts";

/** Start-up values, fixed for the life of the process. */
export interface BackendConfig {
  flavor: Flavor;
  track: "stable" | "beta";
  apiUrl: string;
  /** The base address of this edition's update feed. */
  updateFeedUrl?: string;
}

export interface BackendEvents {
  /** A transaction has committed these queue rows. */
  queued: [changes: QueuedChange[]];
  /** The first reconciliation since a start has reached the server under this sign-in. */
  serverReached: [credentials: Credentials];
  /** A user has entered a business. */
  signedIn: [];
  /** The user's real-time channel has delivered a notification. */
  businessNotification: [notification: BusinessNotification];
  syncStopped: [];
}

/** The part of a back end that synchronisation, notifications and updates are built on. */
export interface BackendCore {
  shell: Shell;
  config: BackendConfig;
  logger: Logger;
  events: EventEmitter<BackendEvents>;
  server: ServerClient;
  tenants: Tenants;
  ids: Ids;
  processes: ProcessStarter;
}
