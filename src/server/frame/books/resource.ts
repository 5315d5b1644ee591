import type { z } from "zod";
import type { Member, Need } from "../frame/access.ts";
import type { Database, Row } from "../frame/database.ts";
import type { Books } from "./books.ts";
import type { RecordData, RecordState, RecordType, StoredRecord } from "./records.ts";

/** One write of a record, as the rules that follow from it see it. */
export interface Change {
  type: RecordType;
  id: number;
  /** The record as it was, if the server knew it. */
  before: StoredRecord | undefined;
  state: RecordState;
  data: RecordData;
  /** What the terminal sent, the fields that are not stored included. Empty for a bare change of state. */
  payload: Row;
}

export type Effect = (books: Books, change: Change) => void;

/** How one kind of record travels and what follows from its changes. */
export interface Resource {
  /** Takes a POST of the record, and a DELETE with the id appended. */
  path: string;
  /** Where the POST goes when that is not `path`. */
  addPath?: string;
  /** The last part of the pull's address. */
  pullPath: string;
  /** The name in the feed of deletions when it is not the type's own. */
  deletionName?: string;
  /** Who may make such a record, be it only on the way to something else. */
  needs: Need;
  /** Who may change one that is stored, where that is fewer. */
  editNeeds?: (stored: RecordData) => Need;
  /** Who may delete one, where that is fewer than may change it. */
  deleteNeeds?: Need;
  staffMayNotDelete?: boolean;
  /** Whether this user may make this very change, where that hangs on what is sent. */
  permits?: (member: Member, payload: Row, stored: RecordData | undefined) => boolean;
  /** Must refuse whatever a terminal's table would refuse: one such record would stop every terminal's pull. */
  schema: z.ZodType<RecordData>;
  /** Fields of a push that are not kept in the record. */
  transient?: readonly string[];
  /** Columns that terminals do not take from a pull. An empty one in a push is ignorance, not an edit. */
  unpulled?: readonly string[];
  /** Records that hang on this one, and their column that names it. They follow a restore and a purge. */
  dependents?: { type: RecordType; column: string };
  /** Stored fields that differ in shape from the pushed ones. */
  reshape?: (payload: Row, before: Row) => Row;
  /** What is taken from a push that counts, where a terminal may not choose all that a record says. */
  admit?: (payload: Row) => Row;
  /** Whether a push only repeats a version stored before. Then nothing but its transient fields counts. */
  isUnedited?: (db: Database, payload: Row) => boolean;
  /** Puts right what else a terminal has changed along with a push that is turned down. */
  onTurnDown?: (books: Books, id: number) => void;
  effects?: readonly Effect[];
  /** Fields that a pull adds from other tables. */
  present?: (db: Database, data: RecordData) => Row;
}
