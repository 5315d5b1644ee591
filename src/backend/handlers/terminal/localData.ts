import { readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { FormatResponse } from "#shared/bridge/envelope.ts";
import { countUnsentChanges, dataFolderOf, deviceMark } from "../../db/dataFolder.ts";
import { guardedOperation, type Operation } from "../frame/operation.ts";

async function emptyFolder(folder: string): Promise<void> {
  const names = await readdir(folder).catch((error: NodeJS.ErrnoException) => {
    if (error.code === "ENOENT") return [];
    throw error;
  });
  await Promise.all(names.map((name) => rm(join(folder, name), { recursive: true, force: true })));
}

export const appPackedStatus: Operation<void, boolean> = (_, { shell }) => shell.isPackaged;

/** What clearing would destroy for good. Null when a database cannot tell. */
export const getUnsentChanges: Operation<void, number | null> = (_, { shell }) => countUnsentChanges(shell.dataDir);

/** Removes every database, the bookmarks and the saved sign-in. The logs lie outside the data folder and stay. */
export const clearAllData = guardedOperation({
  async run(_, backend) {
    await backend.sync.killSyncProcesses();
    // The log stays. Nothing else would tell that bills are gone, since their numbers are given out again.
    const unsent = countUnsentChanges(backend.shell.dataDir);
    if (unsent !== 0) backend.logger.error(`Clearing unsent changes: ${unsent ?? "their number is unknown"}`);
    await backend.tenants.closeAndForgetCurrentTenant();
    // Without its books, a terminal that has no mark yet would be taken for a new one.
    deviceMark(backend.shell.dataDir);
    await emptyFolder(dataFolderOf(backend.shell.dataDir));
    return FormatResponse(true, "Successfully cleared all data", {});
  },
  logAs: "error for while clearing data",
  failed: (reason) => FormatResponse(false, "Error while clearing data!", reason),
});
