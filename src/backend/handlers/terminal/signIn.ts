/*
 * Keeps the terminal's sign-in: who is signed in, to which business, with which token and
 * settings. The configuration row in the business database holds these, and a separate session
 * state names user, tenant and terminal. `saveUserDetail` writes both and then announces the
 * sign-in; `logout` clears the session state but leaves the row.
 */
import { FormatResponse } from "#shared/bridge/envelope.ts";
import type { AppConfigRow } from "#shared/records/index.ts";
import { type AppConfigChanges, readAppConfig, saveAppConfig } from "../../db/appConfig.ts";
import { clearSessionState, storedUserId, writeSessionState } from "../../session/sessionState.ts";
import { guardedOperation, type OperationContext, openContext, operation } from "../frame/operation.ts";

const SAVED = "Successfully saved to db";
const RETRIEVED = "Successfully reterived to db";
const LOGOUT_FAILED = "logout error - bookmark not reset";
const configFailure = { failure: "Error while saving Products to db!", logAs: "error for save details" };

/**
 * The page gets a list: one row, or none before anything has been saved.
 */
async function configRows(_: unknown, { backend, db }: OperationContext): Promise<AppConfigRow[]> {
  const row = await readAppConfig(backend, db);
  return row ? [row] : [];
}

/**
 * Answers with the stored row, so the caller also sees the fields that it did not change.
 */
async function saveAndReadBack({ backend, db }: OperationContext, changes: AppConfigChanges) {
  await saveAppConfig(backend, db, changes);
  return readAppConfig(backend, db);
}

export const getUserDetails = operation({ ...configFailure, success: RETRIEVED, run: configRows });

export const getSettingsConfig = operation({ ...configFailure, success: SAVED, run: configRows });

export const getTerminalNumber = operation({
  ...configFailure,
  success: RETRIEVED,
  // Undefined as long as there is no configuration row.
  run: async (_, { backend, db }) => (await readAppConfig(backend, db))?.terminal_id,
});

export const saveSettingsConfig = operation({
  ...configFailure,
  success: SAVED,
  async run(row: AppConfigChanges, { backend, db }) {
    await saveAppConfig(backend, db, row);
    // Returns the row as it was passed in, not as it is stored: `settings` given as an object
    // stays an object here.
    return row;
  },
});

export const saveUserDetail = operation({
  ...configFailure,
  success: SAVED,
  async run(row: AppConfigChanges, { backend, db }) {
    // The order matters: the row is stored before the session state refers to it, and listeners to
    // "signedIn" run after both are in place. If saving fails, neither of the later steps happens.
    await saveAppConfig(backend, db, row);
    const userId = Number(storedUserId(row.user));
    writeSessionState(backend, { userId, tenantId: row.tenant_id, terminalId: row.terminal_id });
    backend.events.emit("signedIn");
    return row;
  },
});

export const initInstall = operation({
  success: "Successfully altered to db",
  failure: "Error to  altered db!",
  logAs: "Error to altered db!",
  run: ({ terminal_id, tenant_id }: { terminal_id: number; tenant_id: number }, context) =>
    saveAndReadBack(context, { terminal_id, tenant_id, is_installed: 1 }),
});

export const saveUserLogin = operation({
  ...configFailure,
  success: SAVED,
  logAs: "Unable to login",
  // Only the user and the token are taken from `data`; other fields sent along are not saved.
  run: ({ data }: { data: { user: unknown; token: string } }, context) =>
    saveAndReadBack(context, { user: data.user, token: data.token }),
});

/** The business and its database stay, so the same user finds the books again. */
export const logout = guardedOperation({
  async run(_, backend) {
    // Synchronisation is stopped first, and awaited, so that it does not go on working for a user
    // who is being signed out.
    await backend.sync.killSyncProcesses();
    clearSessionState(backend);
    backend.tenants.clearCurrentUser();
    backend.logger.info("Logged out");
  },
  logAs: LOGOUT_FAILED,
  failed: () => undefined,
});

/** How many changes have not reached the server; the page warns of them before signing out. */
export const getLogOutSyncStatus = guardedOperation({
  async run(_, backend) {
    const { db } = await openContext(backend);
    const queued = await db("sync_queue").count({ count: "*" }).first();
    // Counts the queue of the current business only, unlike `getUnsentChanges`, which looks
    // through the data folder. `Number` turns the driver's count into a plain number.
    return FormatResponse(true, "sync status successfully  checked", Number(queued?.count));
  },
  logAs: LOGOUT_FAILED,
  failed: () => undefined,
});
