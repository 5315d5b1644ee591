import type { Knex } from "knex";
import { errorMessage, serverAwayMessage } from "#shared/errors.ts";
import { parseRecord, type UnknownRecord } from "#shared/values/json.ts";
import type { BackendCore } from "../core.ts";
import { readAppConfig } from "../db/appConfig.ts";
import { getSyncTimeoutMs, RequestError, type ServerRequest, signInHeaders } from "../session/serverClient.ts";

/** The business that a database belongs to, and the way to ask the server in its name. */
export async function openImportServer(backend: BackendCore, db: Knex) {
  const config = await readAppConfig(backend, db);
  if (!config?.tenant_id || !config.token || !config.terminal_id) throw new Error("Missing tenant sync configuration");
  return {
    tenantId: config.tenant_id,
    ask: (request: ServerRequest) =>
      backend.server.axiosRequest({ timeout: getSyncTimeoutMs(), ...request, headers: signInHeaders(config) }),
  };
}

/** Why a request failed, for the page. Without an answer, its own reason names only sockets and ports. */
export function shownReason(error: unknown): string {
  const hasNoAnswer = error instanceof RequestError && error.status === undefined;
  return hasNoAnswer ? serverAwayMessage : errorMessage(error);
}

export const batchPath = (batchId: unknown) => `import-sync/${encodeURIComponent(String(batchId))}`;

/** A batch may be wrapped in `data` once or twice. */
export function batchIn(body: unknown): UnknownRecord | null {
  const outer = parseRecord(parseRecord(body)?.data);
  return parseRecord(outer?.data) ?? outer;
}

export const isQueued = (status: unknown) => status === "pending" || status === "staging";
