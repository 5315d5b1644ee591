import { formatDocNumber } from "#shared/documentNumbers.ts";
import { documentPrefixes } from "#shared/documentPrefixes.ts";
import type { DocumentType } from "#shared/records/index.ts";
import { resourceIdAfter } from "#shared/resourceIds.ts";
import { SERVER_TERMINAL } from "#shared/terminals.ts";
import type { Area } from "../frame/area.ts";
import type { Database } from "../frame/database.ts";
import { terminalCode } from "../terminals/terminals.ts";

/** Where new records get their ids and document numbers. */
export interface Series {
  nextId(): number;
  nextNumber(type: DocumentType): string;
}

export const documentsArea: Area = {
  name: "documents",
  migrations: ["CREATE TABLE counters (name TEXT PRIMARY KEY, last INTEGER NOT NULL) WITHOUT ROWID"],
  routes: [],
};

function advance(db: Database, name: DocumentType | "id", next: (last: number) => number): number {
  const value = next(db.get<{ last: number }>("SELECT last FROM counters WHERE name = ?", name)?.last ?? 0);
  db.run("REPLACE INTO counters VALUES (?, ?)", name, value);
  return value;
}

/** The server counts like one more terminal. A transaction that fails gives its numbers back. */
export function serverSeries(db: Database): Series {
  return {
    nextId: () => advance(db, "id", (last) => resourceIdAfter(last, SERVER_TERMINAL, Date.now())),
    nextNumber(type) {
      const sequence = advance(db, type, (last) => last + 1);
      return formatDocNumber(documentPrefixes[type], terminalCode(SERVER_TERMINAL), sequence);
    },
  };
}
