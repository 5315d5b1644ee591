import type { EventEmitter } from "node:events";
import type { Flavor } from "#shared/editions.ts";
import type { BusinessNotification } from "#shared/notifications/notification.ts";
import type { Shell } from "#shell/shell.ts";
import type { QueuedChange } from "./db/changeQueue.ts";
import type { Ids } from "./db/ids.ts";
import type { Tenants } from "./db/tenants.ts";
import type { BusinessNotifications } from "./notifications/businessNotifications.ts";
import type { Credentials, ServerClient } from "./session/serverClient.ts";
import type { ProcessManager } from "./sync/processManager.ts";
import type { TenantNotification } from "./sync/realtime/notifications.ts";
import type { ProcessStarter } from "./system/processes.ts";
import type { UpdateManager } from "./updates/updateManager.ts";

export interface LogEntry {
  timestamp: string;
  level: "info" | "warn" | "error";
  message: string;
}

export type LogSink = (entry: LogEntry) => void;

export interface Logger {
  info(message: string): void;
  warn(message: string): void;
  error(message: string, error?: unknown): void;
  /** Adds a sink, in place of an earlier one of that name. */
  add(name: string, sink: LogSink): void;
}

/** Start-up values, fixed for the life of the process. */
export interface BackendConfig {
  flavor: Flavor;
  track: "stable" | "beta";
  apiUrl: string;
  /** The background worker's entry in a bundled build; by default its source file. */
  workerPath?: string;
  /** The base address of this edition's update feed. */
  updateFeedUrl?: string;
}

export interface BackendEvents {
  /** A transaction has committed these queue rows. */
  queued: [changes: QueuedChange[]];
  /** The first reconciliation since a start has reached the server under this sign-in. */
  serverReached: [credentials: Credentials];
  /** An import has ended on the server, and the records that it made are in the database. */
  importPulled: [notification: TenantNotification];
  /** The user's real-time channel has delivered a notification. */
  businessNotification: [notification: BusinessNotification];
  syncStopped: [];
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
  processes: ProcessStarter;
  sync: ProcessManager;
  notifications: BusinessNotifications;
  updates: UpdateManager;
}

/** The part of a back end that its managers are built on. */
export type BackendCore = Pick<
  Backend,
  "shell" | "config" | "logger" | "events" | "server" | "tenants" | "ids" | "processes"
>;
