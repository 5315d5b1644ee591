import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { errorMessage } from "#shared/errors.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { parseRecord } from "#shared/values/json.ts";
import { readAppConfig, type Sealer } from "../db/appConfig.ts";
import { dataFolderOf } from "../db/dataFolder.ts";
import type { Tenants } from "../db/tenants.ts";
import { storageTroubleOf } from "./storageTrouble.ts";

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

/** Null after a sign-out, which removes the file: so a damaged one still tells that somebody is signed in. */
function readSessionState(backend: Terminal): SessionState | "damaged" | null {
  const file = getSessionFilePath(backend);
  if (!existsSync(file)) return null;
  return (parseRecord(readFileSync(file, "utf8")) as SessionState | null) ?? "damaged";
}

export function writeSessionState(backend: Terminal, signIn: SignIn): SessionState {
  const state: SessionState = { version: 1, loggedIn: true, ...signIn, updatedAt: nowTimestamp() };
  const file = getSessionFilePath(backend);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(`${file}.new`, JSON.stringify(state, null, 2), { flush: true });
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
  | "empty_database"
  | "missing_app_config"
  | "session_mismatch";

/**
 * An "empty_database" has taken the place of a damaged one: the page still knows who is signed in, and enters the business
 * again. A "validation_error" says nothing of the sign-in: it could not be read. Its `trouble` is for the user.
 */
export type SessionCheck =
  | { valid: true; reason: "ok"; sessionState: SessionState }
  | { valid: false; reason: SessionFault }
  | { valid: false; reason: "validation_error"; trouble: string };

const invalid = (reason: SessionFault): SessionCheck => ({ valid: false, reason });

/** Tests that the saved sign-in belongs to the business that is installed. Never throws. */
export async function hasValidSession(backend: Terminal): Promise<SessionCheck> {
  try {
    const saved = readSessionState(backend);
    if (!saved) return invalid("missing_session");
    const db = await backend.tenants.getKnexForCurrentTenant();
    if (!db) return invalid("missing_current_tenant");
    const row = await readAppConfig(backend, db);
    if (!row) return invalid("empty_database");
    if (!row.token || !row.tenant_id || !row.terminal_id) return invalid("missing_app_config");
    const installed = { userId: Number(storedUserId(row.user)), tenantId: row.tenant_id, terminalId: row.terminal_id };
    const sessionState = saved === "damaged" ? writeSessionState(backend, installed) : saved;

    const { loggedIn, userId, tenantId, terminalId } = sessionState;
    if (!loggedIn || !userId || !tenantId || !terminalId) return invalid("incomplete_session");
    const pairs = [
      [installed.tenantId, tenantId],
      [installed.terminalId, terminalId],
      [installed.userId, userId],
      [row.is_installed, 1],
    ];
    if (pairs.some(([stored, given]) => Number(stored) !== Number(given))) return invalid("session_mismatch");
    return { valid: true, reason: "ok", sessionState };
  } catch (error) {
    backend.logger.error(`[session] Session validation failed: ${errorMessage(error)}`);
    return { valid: false, reason: "validation_error", trouble: storageTroubleOf(error) };
  }
}
