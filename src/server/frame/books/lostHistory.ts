// Copies that terminals send back pass rules that bind every other push. Anybody could claim that the server has gone
// back, so it believes only its own seal on a mark that it does not hold.
import { createHmac } from "node:crypto";
import type { BooksMark } from "#shared/sync/booksMark.ts";
import { timeOfResourceId } from "#shared/sync/resourceIds.ts";
import type { Database } from "../database.ts";

export const lostHistoryTables = `
  CREATE TABLE lost_history (seal_key BLOB NOT NULL, until INTEGER NOT NULL);
  INSERT INTO lost_history VALUES (randomblob(32), 0);`;

export const terminalRoom = "ALTER TABLE lost_history ADD COLUMN room_left_at INTEGER NOT NULL DEFAULT 0";

export function sealed(db: Database, { epoch, stamp }: BooksMark): BooksMark {
  const key = db.one<{ seal_key: Buffer }>("SELECT seal_key FROM lost_history").seal_key;
  return { epoch, stamp, seal: createHmac("sha256", key).update(`${epoch} ${stamp}`).digest("base64url") };
}

/** For a mark that the books do not hold. */
export function noteLostMark(db: Database, mark: BooksMark): void {
  if (mark.seal === sealed(db, mark).seal) db.run("UPDATE lost_history SET until = max(until, ?)", mark.stamp);
}

/** The latest stamp that the server is known to have given and lost; 0 when it has never gone back. */
export function lostUntil(db: Database): number {
  return db.one<{ until: number }>("SELECT until FROM lost_history").until;
}

/** Whether terminals may be forgotten that no room was left for so far. A loss answers this once. */
export const mustLeaveRoom = (db: Database): boolean =>
  db.run("UPDATE lost_history SET room_left_at = ? WHERE room_left_at < until", Date.now()) > 0;

/** Whether something of that time can have been lost. What is claimed to have been, but came later, is made up. */
export const isFromBeforeLoss = (db: Database, time: number): boolean => time > 0 && time <= lostUntil(db);

/** An id is made a little after the stamp of its change. */
const ID_DELAY_MS = 60_000;

export const isIdFromBeforeLoss = (db: Database, id: unknown): boolean =>
  isFromBeforeLoss(db, timeOfResourceId(Number(id)) - ID_DELAY_MS);
