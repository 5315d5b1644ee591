import { extractDocSequenceFromDocNumber, formatDocNumber } from "#shared/documents/numbers.ts";
import { documentPrefixes } from "#shared/documents/prefixes.ts";
import type { DocumentType } from "#shared/records/index.ts";
import { leapFromFuture, resourceIdAfter, terminalOfResourceId } from "#shared/sync/resourceIds.ts";
import { SERVER_TERMINAL } from "#shared/sync/terminals.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import type { Area } from "../frame/area.ts";
import type { Effect } from "../frame/books/books.ts";
import { lostUntil } from "../frame/books/lostHistory.ts";
import { findRecord } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { Refusal } from "../frame/refusal.ts";
import { terminalCode } from "../terminals/terminals.ts";

/** Where new records get their ids and document numbers. */
export interface Series {
  nextId(): number;
  /** A number carries the day of its issue, today by default. */
  nextNumber(type: DocumentType, at?: string): string;
}

export const documentsArea: Area = {
  name: "documents",
  migrations: [
    "CREATE TABLE counters (name TEXT PRIMARY KEY, last INTEGER NOT NULL) WITHOUT ROWID",
    "CREATE TABLE issued_numbers (number TEXT PRIMARY KEY, id INTEGER NOT NULL) WITHOUT ROWID",
  ],
  onOpen: (db) => advance(db, "id", (last) => leapFromFuture(last, Date.now())),
  routes: [],
};

function advance(db: Database, name: DocumentType | "id", next: (last: number) => number): number {
  const value = next(db.get<{ last: number }>("SELECT last FROM counters WHERE name = ?", name)?.last ?? 0);
  db.run("REPLACE INTO counters (name, last) VALUES (?, ?)", name, value);
  return value;
}

/** The server counts like one more terminal. A transaction that fails gives its numbers back. */
export function serverSeries(db: Database): Series {
  return {
    nextId: () => advance(db, "id", (last) => resourceIdAfter(last, SERVER_TERMINAL, Date.now())),
    nextNumber(type, at) {
      const numberAt = (sequence: number) =>
        formatDocNumber(documentPrefixes[type], terminalCode(SERVER_TERMINAL), sequence, at);
      // A made-up document may hold the next number, or a day have used up all that fit.
      const nextFree = (last: number) => {
        let sequence = last + 1;
        while (db.get("SELECT 1 FROM issued_numbers WHERE number = ?", numberAt(sequence))) {
          sequence += 1;
          if (numberAt(sequence) === numberAt(last + 1))
            throw new Refusal(409, "conflict", "No document number is left for today. Please try again tomorrow.");
        }
        return sequence;
      };
      return numberAt(advance(db, type, nextFree));
    },
  };
}

/**
 * A server that was put back from a backup counts on from there until terminals return what it has lost. Its counter
 * then catches up, and of two documents that share a number by now, the later gets a new one.
 */
export const keepNumbersApart: Effect = (books, { type, id, before, data }) => {
  const column = `${type}_number`;
  if (before?.data[column] === data[column] || terminalOfResourceId(id) !== SERVER_TERMINAL) return;
  const { db } = books;
  const kind = data.type as DocumentType;
  const number = String(data[column]);
  const sequence = extractDocSequenceFromDocNumber(number, terminalCode(SERVER_TERMINAL));
  if (!sequence) return;
  // A server that never went back has lost no number: it knows how far it has come, and whoever holds one keeps it.
  const hasLost = lostUntil(db) > 0;
  if (hasLost) advance(db, kind, (last) => Math.max(last, sequence));

  const holder = db.get<{ id: number }>("SELECT id FROM issued_numbers WHERE number = ?", number);
  const [first, second] = [...new Set([holder?.id ?? id, id])]
    .flatMap((each) => findRecord(db, type, each) ?? [])
    .filter(({ state }) => state !== "purged")
    .sort((one, other) => (hasLost ? one.id - other.id : 0));
  if (first) db.run("REPLACE INTO issued_numbers (number, id) VALUES (?, ?)", number, first.id);
  if (!second) return;
  const renumbered = { ...second.data, [column]: serverSeries(db).nextNumber(kind), updated_at: nowTimestamp() };
  books.save(type, renumbered, second.state === "live" ? "live" : "deleted");
};
