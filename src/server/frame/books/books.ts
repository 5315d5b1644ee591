import type { z } from "zod";
import { isEnteredSince } from "#shared/sampleData.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { without } from "#shared/values/json.ts";
import type { Member, Need, User } from "../access.ts";
import type { Database, Row } from "../database.ts";
import { deliverNotices, type Notice, type Sender } from "../notices.ts";
import { validate } from "../refusal.ts";
import {
  findRecord,
  nameKeyOf,
  nextStamp,
  type RecordData,
  type RecordState,
  type RecordType,
  type StoredRecord,
  selectRecords,
} from "./records.ts";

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

/** Who may change one kind of record, what of a push counts, and what follows from it. */
export interface Resource {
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
  /** Fields that say what a record was made for, and never change. */
  fixed?: readonly string[];
  /** Fields of a push that are not kept in the record. */
  transient?: readonly string[];
  /** Transient fields that a user edits like the stored ones. The others, such as payments, count with any push. */
  edited?: readonly string[];
  /** Fields that change along with another record. Alone they are no edit: they bring no deleted record back. */
  followUps?: readonly string[];
  /** Records that hang on this one, and their column that names it. They follow a restore and a purge. */
  dependents?: { type: RecordType; column: string };
  /** How named items of a list are laid over the stored one, where they have no ids. */
  joinItems?: Record<string, (stored: unknown, sent: unknown, items: readonly string[]) => unknown>;
  /** Stored fields that differ in shape from the pushed ones. */
  reshape?: (payload: Row, before: Row) => Row;
  /** What is taken from a push that counts, where a terminal may not choose all that a record says. */
  admit?: (payload: Row, db: Database) => Row;
  /** Whether the server alone changes the stored record. Of a push, only incidents and missing follow-ups count then. */
  isServersOwn?: (db: Database, payload: Row) => boolean;
  /** Whether a push only repeats a version stored before. Then nothing but its transient fields counts. */
  isUnedited?: (db: Database, payload: Row) => boolean;
  /** Puts right what else a terminal has changed along with a push that is turned down. */
  onTurnDown?: (books: Books, id: number) => void;
  effects?: readonly Effect[];
  /** Fields that a pull adds from other tables. */
  present?: (db: Database, data: RecordData) => Row;
}

export type Resources = Record<RecordType, Resource>;

/** In whose name records are written, and what follows from it. */
interface Writer {
  /** The database of the business that `X-Tenant` names. */
  db: Database;
  user: User;
  /** The terminal that `X-Terminal-Number` names; the server's own number when the request names none. */
  terminalId: number;
  resources: Resources;
  /** No user has ordered this work, so what it writes gives way to a user's change. */
  isServersOwn?: boolean;
}

/** What changing the books needs of a request or of timed work. */
export interface BooksCall extends Writer, Sender {
  /** Tells every terminal of the business, after the commit. */
  broadcast(type: string, payload?: Row): void;
}

export const SYNC_FIELDS = [
  "sync_operation",
  "sync_status",
  "sync_message",
  "syncstamp",
  "last_synced_at",
  "deleted_at",
];

/** The one way to change a business's records. All that one request writes gets one stamp. */
export class Books {
  readonly db: Database;
  readonly user: User;
  readonly terminalId: number;
  readonly stamp: number;
  readonly #resources: Resources;
  readonly changedTypes = new Set<RecordType>();
  /** What the owner is told once the changes are stored. */
  readonly notices: Notice[] = [];
  /** Whether what is being written is a user's own change, as opposed to one that follows from something else. */
  #isUsersChange: boolean;
  #firstTerminal: unknown;

  constructor({ db, user, terminalId, resources, isServersOwn }: Writer) {
    this.#resources = resources;
    this.#isUsersChange = !isServersOwn;
    this.db = db;
    this.user = user;
    this.terminalId = terminalId;
    this.stamp = nextStamp(db);
  }

  /** Stores a record as a terminal sent it. The last write wins, so an edit also brings a deleted record back. */
  save(type: RecordType, sent: unknown, state: "live" | "deleted" = "live"): void {
    const payload = validate(this.#resources[type].schema, sent);
    const before = findRecord(this.db, type, payload.id);
    this.#write({ type, id: payload.id, before, state, payload, data: this.#merge(type, payload, before?.data) });
  }

  /** For a record that travels inside another: the copy may be stale, so it counts only when it is the first. */
  saveIfUnknown(type: RecordType, sent: Row): void {
    if (!sent.id || isFlagOn(sent.queued_for_delete) || findRecord(this.db, type, sent.id)) return;
    this.save(type, this.#resources[type].admit?.(sent, this.db) ?? sent);
  }

  remove(type: RecordType, id: number): void {
    const record = findRecord(this.db, type, id);
    if (!record) this.purge(type, id);
    else if (record.state === "live") this.#move(record, "deleted");
    else this.touch(type, id);
  }

  restoreIfDeleted(type: RecordType, id: unknown): void {
    const record = findRecord(this.db, type, id);
    // A purged one can come back too, if it left its content behind.
    if (record && record.state !== "live" && "created_at" in record.data) this.#move(record, "live");
  }

  purge(type: RecordType, id: number): void {
    this.#write({ type, id, before: findRecord(this.db, type, id), state: "purged", data: { id }, payload: {} });
    for (const dependent of this.#dependentsOf(type, id)) this.purge(dependent.type, dependent.id);
  }

  /** Writes what nobody has asked for, which therefore gives way to a change that a terminal sends back. */
  derive(work: () => void): void {
    const outer = this.#isUsersChange;
    this.#isUsersChange = false;
    try {
      work();
    } finally {
      this.#isUsersChange = outer;
    }
  }

  /** Repeats a change that was lost with the server's books. It keeps its age and its terminal, and is no news. */
  putBack({ type, id, payload }: Pick<Change, "type" | "id" | "payload">, written: number, work: () => void): void {
    const noticeCount = this.notices.length;
    this.#firstTerminal = payload.terminal_number;
    try {
      this.derive(work);
    } finally {
      this.#firstTerminal = undefined;
    }
    this.notices.length = noticeCount;
    this.db.run("UPDATE records SET written = max(written, ?) WHERE type = ? AND id = ?", written, type, id);
  }

  /** Makes every terminal pull the record, or its deletion, again. */
  touch(type: RecordType, id: number): void {
    this.db.run("UPDATE records SET stamp = ? WHERE type = ? AND id = ?", this.stamp, type, id);
    this.changedTypes.add(type);
  }

  #merge(type: RecordType, payload: RecordData, before: Row = {}): RecordData {
    const { fixed = [], transient = [], reshape } = this.#resources[type];
    const kept = "created_at" in before ? fixed : [];
    return {
      ...before,
      ...without(payload, [...SYNC_FIELDS, ...transient]),
      ...reshape?.(payload, before),
      ...Object.fromEntries(kept.map((field) => [field, before[field]])),
      ...("queued_for_delete" in payload && { queued_for_delete: 0 }),
      ...(this.#isFalseSample(payload, before) && { is_sample_data: 0 }),
      id: payload.id,
      created_by: before.created_by ?? payload.created_by,
      terminal_number: before.terminal_number ?? String(this.#firstTerminal ?? this.terminalId),
      created_at: payload.created_at ?? before.created_at ?? nowTimestamp(),
    };
  }

  /**
   * Sample data is purged wholesale, so a real record joins it only by naming a sample party. A new one is the business's
   * own if the samples have gone before it arrived: nobody was asked about it.
   */
  #isFalseSample({ id, is_sample_data, party_id }: RecordData, before: Row): boolean {
    if (!isFlagOn(is_sample_data) || isFlagOn(before.is_sample_data)) return false;
    if ("created_at" in before) return !isFlagOn(findRecord(this.db, "party", party_id ?? 0)?.data.is_sample_data);
    return isEnteredSince(id) && !this.db.get("SELECT 1 FROM records WHERE is_sample");
  }

  #move(record: StoredRecord, state: RecordState): void {
    this.#write({ type: record.type, id: record.id, before: record, state, data: record.data, payload: {} });
  }

  #dependentsOf(type: RecordType, id: number): StoredRecord[] {
    const { dependents } = this.#resources[type];
    if (!dependents) return [];
    return selectRecords(
      this.db,
      "type = ? AND state = 'live' AND data ->> ? = ?",
      dependents.type,
      dependents.column,
      id,
    );
  }

  #write(change: Change): void {
    const { type, id, state, data, before } = change;
    this.db.run(
      `INSERT INTO records (type, id, stamp, written, state, deleted_at, is_sample, name_key, data)
       VALUES (:type, :id, :stamp, :written, :state, :deletedAt, :isSample, :nameKey, :data)
       ON CONFLICT (type, id) DO UPDATE SET
         stamp = :stamp, written = :written, state = :state, deleted_at = :deletedAt, is_sample = :isSample,
         name_key = :nameKey, data = :data`,
      {
        type,
        id,
        state,
        stamp: this.stamp,
        written: this.#isUsersChange ? this.stamp : (before?.written ?? 0),
        deletedAt: state === "live" ? null : (before?.deleted_at ?? nowTimestamp()),
        isSample: Number(isFlagOn(data.is_sample_data)),
        nameKey: nameKeyOf(type, data),
        data: JSON.stringify(data),
      },
    );
    this.changedTypes.add(type);
    if (before?.state === "deleted" && state === "live") {
      // Terminals may have dropped these along with the record.
      for (const dependent of this.#dependentsOf(type, id)) this.touch(dependent.type, dependent.id);
    }
    for (const effect of this.#resources[type].effects ?? []) this.derive(() => effect(this, change));
  }
}

/** Changes records and, once that is committed, tells the terminals and the owner. */
export function changeBooks<Result>(call: BooksCall, work: (books: Books) => Result): Result {
  const books = new Books(call);
  const result = work(books);
  call.broadcast("sync.changed", { resources: [...books.changedTypes] });
  deliverNotices(call, books.notices);
  return result;
}
