import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { nowTimestamp } from "#shared/dates.ts";
import { errorMessage } from "#shared/errors.ts";
import { isRecord, parseRecord } from "#shared/json.ts";
import { readAppConfig, type Sealer } from "../db/appConfig.ts";
import { dataFolderOf } from "../db/dataFolder.ts";
import type { Tenants } from "../db/tenants.ts";

type Terminal = Sealer & { tenants: Tenants };

type Id = number | string | null | undefined;

interface SignIn {
  userId: Id;
  tenantId: Id;
  terminalId: Id;
}

export interface SessionState extends SignIn {
  version: 1;
  loggedIn: boolean;
  updatedAt: string;
}

function getSessionFilePath({ shell }: Terminal): string {
  return join(dataFolderOf(shell.dataDir), "session.json");
}

function readSessionState(backend: Terminal): SessionState | null {
  try {
    return JSON.parse(readFileSync(getSessionFilePath(backend), "utf8"));
  } catch (error) {
    const isMissing = isRecord(error) && error.code === "ENOENT";
    if (!isMissing) backend.logger.error(`[session] Failed to read session state: ${errorMessage(error)}`);
    return null;
  }
}

export function writeSessionState(backend: Terminal, signIn: SignIn): SessionState {
  const state: SessionState = { version: 1, loggedIn: true, ...signIn, updatedAt: nowTimestamp() };
  const file = getSessionFilePath(backend);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(`${file}.new`, JSON.stringify(state, null, 2));
  renameSync(`${file}.new`, file);
  backend.logger.info(`[session] Session activated for tenant=${signIn.tenantId} user=${signIn.userId}`);
  return state;
}

export function clearSessionState(backend: Terminal): void {
  try {
    rmSync(getSessionFilePath(backend), { force: true });
    backend.logger.info("[session] Session cleared");
  } catch (error) {
    backend.logger.error(`[session] Failed to clear session state: ${errorMessage(error)}`);
  }
}

/** The configuration row's `user` is an id, or a record (or its JSON text) that holds one. */
export function storedUserId(user: unknown): unknown {
  const record = parseRecord(user);
  return record ? (record.id ?? record.user_id) : user;
}

type SessionFault =
  | "missing_session"
  | "incomplete_session"
  | "missing_current_tenant"
  | "missing_app_config"
  | "session_mismatch"
  | "validation_error";

export type SessionCheck =
  { valid: true; reason: "ok"; sessionState: SessionState } | { valid: false; reason: SessionFault };

const invalid = (reason: SessionFault): SessionCheck => ({ valid: false, reason });

/** Tests that the saved sign-in belongs to the business that is installed. Never throws. */
export async function hasValidSession(backend: Terminal): Promise<SessionCheck> {
  const sessionState = readSessionState(backend);
  if (sessionState?.loggedIn !== true) return invalid("missing_session");
  const { userId, tenantId, terminalId } = sessionState;
  if (!userId || !tenantId || !terminalId) return invalid("incomplete_session");
  try {
    const db = await backend.tenants.getKnexForCurrentTenant();
    if (!db) return invalid("missing_current_tenant");
    const row = await readAppConfig(backend, db);
    if (!row?.token || !row.tenant_id || !row.terminal_id) return invalid("missing_app_config");
    const pairs = [
      [row.tenant_id, tenantId],
      [row.terminal_id, terminalId],
      [storedUserId(row.user), userId],
      [row.is_installed, 1],
    ];
    if (pairs.some(([stored, saved]) => Number(stored) !== Number(saved))) return invalid("session_mismatch");
    return { valid: true, reason: "ok", sessionState };
  } catch (error) {
    backend.logger.error(`[session] Session validation failed: ${errorMessage(error)}`);
    return invalid("validation_error");
  }
}
