/*
 * Deletes the data folders of users other than the stored one, each folder only after all its
 * databases have passed the checks. A check that fails throws, which keeps that folder, logs the
 * reason and lets the loop go on with the next.
 */
import { rmSync } from "node:fs";
import { errorMessage } from "#shared/errors.ts";
import { holdsDamagedFile } from "../../db/damagedFiles.ts";
import { databasesIn, otherUserFolders, readSyncPosition } from "../../db/dataFolder.ts";
import { storedUserId } from "../../session/sessionState.ts";
import type { SyncLink } from "../syncLink.ts";
import { askSharedMark } from "./marks.ts";
import { OTHER_USERS_BILLS_MESSAGE, warnUserOnce } from "./warnings.ts";

async function requireHeldByServer({ backend, signal }: SyncLink, dbPath: string): Promise<void> {
  const { tenant_id, mark, hasUnsentChanges } = readSyncPosition(dbPath);
  if (hasUnsentChanges) throw new Error("it holds changes that have not reached the server");
  // Without a mark the server is not even asked, and the folder stays. With a mark at stamp 120,
  // an answer of 90 means that the server lacks the later changes, so it stays too.
  const shared = mark && (await askSharedMark(backend.server, { tenant_id, marks: [mark] }, signal));
  if (!mark || shared?.stamp !== mark.stamp) throw new Error("this server is not known to hold those books");
}

/** Removes another user's databases only when the server in use holds all that is in them. Never fails. */
export async function removeOtherUsersBooks(link: SyncLink): Promise<void> {
  const { backend, config, logger, signal } = link;
  for (const folder of otherUserFolders(backend.shell.dataDir, String(storedUserId(config.user)), logger)) {
    try {
      if (holdsDamagedFile(folder)) throw new Error("a damaged database in it may hold the only copy of some changes");
      const databases = databasesIn(folder);
      // A loop of its own, so that unsent bills in a later database are still noticed when an
      // earlier one is refused below.
      for (const dbPath of databases)
        if (readSyncPosition(dbPath).hasUnsentBills) warnUserOnce(link, OTHER_USERS_BILLS_MESSAGE);
      for (const dbPath of databases) await requireHeldByServer(link, dbPath);
      // After a stop, that user may be the one who is signing in.
      if (!signal.aborted) rmSync(folder, { recursive: true, force: true });
    } catch (error) {
      logger.warn(`Kept ${folder}: ${errorMessage(error)}`);
    }
  }
}
