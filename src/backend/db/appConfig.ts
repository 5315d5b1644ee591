import type { Knex } from "knex";
import type { AppConfigRow } from "#shared/records/index.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { isRecord, parseRecord } from "#shared/values/json.ts";
import type { Shell } from "#shell/shell.ts";
import type { Logger } from "../logging/logger.ts";
import { pickColumns } from "./columns.ts";

export interface Sealer {
  shell: Shell;
  logger: Logger;
}

/** Columns to write. The JSON columns also take the value itself. */
export type AppConfigChanges = Partial<
  Omit<AppConfigRow, "user" | "settings" | "permissions" | "features"> &
    Record<"user" | "settings" | "permissions" | "features", unknown>
>;

/**
 * A token that cannot be opened (the folder came from another machine) counts as none: the user signs in again.
 * That the key's file is held by another program for the moment says nothing of the token.
 */
function openToken({ shell, logger }: Sealer, sealed: string): string | null {
  try {
    return shell.secrets.open(sealed);
  } catch (error) {
    if (isRecord(error) && error.syscall) throw error;
    logger.error("Unable to open the stored token", error);
    return null;
  }
}

/** The terminal's configuration with its token in clear; undefined before the installation. */
export async function readAppConfig(backend: Sealer, db: Knex): Promise<AppConfigRow | undefined> {
  const row = await db<AppConfigRow>("app_config").where("id", 1).first();
  return row?.token ? { ...row, token: openToken(backend, row.token) } : row;
}

/** The business's settings, as this terminal last had them from the server. */
export async function readSettings(db: Knex): Promise<BusinessSettings> {
  return parseRecord((await db("app_config").orderBy("id").first("settings"))?.settings) ?? {};
}

/** Merges the given columns into the configuration, creating it when missing. The token is stored sealed. */
export async function saveAppConfig({ shell }: Sealer, db: Knex, changes: AppConfigChanges): Promise<void> {
  const token = changes.token && shell.secrets.seal(changes.token);
  const row = await pickColumns(db, "app_config", { ...changes, token, id: 1 });
  await db("app_config").insert(row).onConflict("id").merge();
}
