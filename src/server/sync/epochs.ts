import { randomUUID } from "node:crypto";
import { z } from "zod";
import { BOOKS_MARK_HEADER, type BooksMark, WENT_BACK } from "#shared/sync/booksMark.ts";
import { noteLostMark, sealed } from "../frame/books/lostHistory.ts";
import type { Database } from "../frame/database.ts";
import { idField, jsonText } from "../frame/fields.ts";
import { Refusal, validate } from "../frame/refusal.ts";
import { businessRoute, openRoute } from "../frame/route.ts";

// A backup can only be put back while the server is stopped, and each run is an epoch with a random name. So the books
// that a terminal has seen are part of these exactly when its epoch is listed here and got as far as its stamp.

export const epochTables = `
  CREATE TABLE epochs (epoch TEXT PRIMARY KEY, last_stamp INTEGER) WITHOUT ROWID;
  CREATE INDEX epochs_current ON epochs (last_stamp) WHERE last_stamp IS NULL;`;

const markField = z.object({ epoch: z.string(), stamp: z.int(), seal: z.string().nullish() });

export function beginEpoch(db: Database): void {
  db.transaction(() => {
    db.run("UPDATE epochs SET last_stamp = (SELECT stamp FROM clock) WHERE last_stamp IS NULL");
    db.run("INSERT INTO epochs (epoch) VALUES (?)", randomUUID());
  });
}

/** As much of a mark as these books hold; undefined when its whole epoch is lost. */
function heldPartOf(db: Database, mark: BooksMark): BooksMark | undefined {
  const sql = "SELECT epoch, min(:stamp, coalesce(last_stamp, stamp)) AS stamp FROM epochs, clock WHERE epoch = :epoch";
  return db.get<BooksMark>(sql, mark);
}

function requireHeld(db: Database, header: string | undefined): void {
  if (header === undefined) return;
  const mark = validate(jsonText(markField), header);
  if (heldPartOf(db, mark)?.stamp !== mark.stamp) {
    throw new Refusal(409, WENT_BACK, "The server has gone back to an earlier copy of the books.");
  }
}

/**
 * A route that exchanges records with a terminal. Its answer carries the mark of the books, and it refuses a terminal
 * that has seen more than they hold, so that no terminal ever mixes two histories.
 */
export const syncRoute: typeof businessRoute = (address, options, handle) =>
  businessRoute(address, options, (call) => {
    requireHeld(call.db, call.request.header(BOOKS_MARK_HEADER));
    const answer = handle(call) as object;
    const mark = call.db.one<BooksMark>("SELECT epoch, stamp FROM epochs, clock WHERE last_stamp IS NULL");
    return { ...answer, books_mark: sealed(call.db, mark) };
  });

/**
 * Answers the latest point that the books share with a terminal's marks, which come newest first. It needs no sign-in,
 * since a terminal also asks about its earlier users' books; only one that held them knows the name of an epoch.
 */
export const sharedMarkRoute = openRoute(
  "POST sync/shared-mark",
  { body: z.object({ tenant_id: idField, marks: z.array(markField) }) },
  ({ accounts, storage, body }) => {
    if (!accounts.get("SELECT 1 FROM tenants WHERE id = ?", body.tenant_id)) return { shared: null };
    const db = storage.business(body.tenant_id);
    for (const mark of body.marks) {
      const held = heldPartOf(db, mark);
      if (held?.stamp !== mark.stamp) noteLostMark(db, mark);
      if (held) return { shared: sealed(db, held) };
    }
    return { shared: null };
  },
);
