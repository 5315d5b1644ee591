import { randomUUID } from "node:crypto";
import type { Knex } from "knex";
import type { SyncStatus } from "#shared/bridge/events.ts";
import { errorMessage } from "#shared/errors.ts";
import type { AppConfigRow } from "#shared/records/index.ts";
import type { BackendCore } from "../core.ts";
import { readAppConfig } from "../db/appConfig.ts";
import type { ImportService } from "../imports/service.ts";
import type { Logger } from "../logging/logger.ts";
import { getSyncTimeoutMs, RequestError, type ServerRequest, signInHeaders } from "../session/serverClient.ts";
import { requestWithMark } from "./recovery/marks.ts";
import type { ResourceLocks } from "./resourceSyncLock.ts";

export interface SyncBackend extends BackendCore {
  imports: ImportService;
}

/** What the supervision lends to each piece of sync work. */
export interface SyncScope {
  backend: SyncBackend;
  /** Aborted when synchronisation stops. */
  signal: AbortSignal;
  withResourceLocks: ResourceLocks;
  clock: { hasCheckedSystemTime: boolean };
  /** What the user has been warned of already. */
  warnings: Set<string>;
  sendStatus(status: SyncStatus): void;
}

/** One business's database, joined to the server under its sign-in. */
export interface SyncLink extends SyncScope {
  db: Knex;
  config: AppConfigRow;
  logger: Logger;
  /** A signed request that a stop cancels. It uses `db`, so it cannot be made inside a transaction. */
  request<Body = unknown>(request: ServerRequest): Promise<Body>;
}

/** Null while no business is installed. */
export async function openSyncLink(scope: SyncScope): Promise<SyncLink | null> {
  const { backend, signal } = scope;
  const db = await backend.tenants.getKnexForCurrentTenant();
  const config = db && (await readAppConfig(backend, db));
  if (!db || !config) return null;
  return {
    ...scope,
    db,
    config,
    logger: backend.logger,
    request: (request) =>
      requestWithMark(db, backend.server, {
        timeout: getSyncTimeoutMs(),
        signal,
        ...request,
        headers: { ...signInHeaders(config), ...request.headers },
      }),
  };
}

export type LogTransition = (level: "info" | "warn" | "error", state: string, fields?: object) => void;

/** Logs the states of one attempt as JSON lines that share an operation id. */
export function createSyncContext({ logger, config }: SyncLink, path: string, sharedFields?: object): LogTransition {
  const context = {
    event: "sync.transition",
    operation_id: randomUUID(),
    path,
    tenant_id: config.tenant_id,
    terminal_id: config.terminal_id,
  };
  return (level, state, fields) => logger[level](JSON.stringify({ ...context, state, ...sharedFields, ...fields }));
}

export function errorTrace(error: unknown): string {
  return (error instanceof Error && error.stack) || errorMessage(error);
}

export function urlSuffix(error: unknown): string {
  return error instanceof RequestError ? ` url=${error.requestUrl}` : "";
}
