/*
 * Works through the uploaded files of a business in the background, a little at a time. Generators
 * pause at each yield: the CSV is read, its rows are checked and grouped into records, and the
 * records are stored in slices of about SLICE_MS. A slice commits its records together with the
 * batch's counters, and the sum of those counters is the position to go on from. After an
 * interruption the file is read and checked anew, and the records already counted are skipped, so
 * importers must return the records of a file in the same order each time.
 */
import { type CsvTable, readCsv, unreadableCsvMessage } from "#shared/files/csv.ts";
import type { ImportKind } from "#shared/imports/kinds.ts";
import { addError, checkEachRow } from "#shared/imports/rows.ts";
import { type Template, templates } from "#shared/imports/templates.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { type Books, changeBooks } from "../frame/books/books.ts";
import type { Database } from "../frame/database.ts";
import { Refusal } from "../frame/refusal.ts";
import { type BusinessWork, inBackground } from "../frame/route.ts";
import type { Services } from "../frame/services.ts";
import { type Batch, finalEventOf, nextOpenBatch } from "./batches.ts";
import { type ImportRecord, RowFault } from "./importer.ts";
import { importers } from "./kinds/index.ts";
import { payloadOf, recordWithCells } from "./sentAgain.ts";

/** The longest that a sale at the counter waits for an import. */
const SLICE_MS = 30;

const repeats = (line: number) => `Row ${line} of this file has this too. Give each its own.`;

/**
 * Leaves the first record with a key alone and faults the later ones. If rows 2, 5 and 9 share a
 * key, 5 and 9 both point to row 2.
 */
function markRepeats(records: ImportRecord[]): void {
  const firstLines = new Map<string, number>();
  for (const {
    key,
    rows: [row],
  } of records) {
    if (!key || !row) continue;
    // The field is part of the name, so that equal values under two different fields do not clash.
    const name = `${key.field}:${key.value}`;
    const first = firstLines.get(name);
    if (first) addError(row, key.field, repeats(first));
    else firstLines.set(name, row.line);
  }
}

/** Stores one record whole or not at all, and answers its id or its faults. */
function storeRecord(books: Books, call: BusinessWork, batch: Batch, record: ImportRecord): number | RowFault[] {
  // One faulty row holds back the whole record: a bill of three rows with one bad cell stores none
  // of them.
  const broken = record.rows.flatMap(({ errors }) => errors);
  if (broken.length > 0) return broken.map(({ Field, Message, Line }) => new RowFault(Field, Message, Line));
  try {
    return books.db.transaction(() => {
      record.settle?.(books, call.member);
      // When the same cells have already made a live record, its id is the answer and store is not
      // called, so the row still counts as a success.
      const id = recordWithCells(books.db, batch, payloadOf(record.rows)) ?? record.store(books, call.member);
      // One row may name a product by its code, and another by its name.
      const sql = "SELECT row_id FROM import_items WHERE batch = ? AND resource_id = ?";
      const earlier = books.db.get<{ row_id: number }>(sql, batch.id, id);
      // By now the record may already be written. The throw makes the transaction undo that, while
      // the records before it in the slice stay.
      if (earlier) throw new RowFault(record.key?.field ?? "", repeats(earlier.row_id));
      return id;
    });
  } catch (error) {
    if (error instanceof RowFault) return [error];
    if (error instanceof Refusal) return [new RowFault("", error.message)];
    // A full or failing disk is no fault of the row. The slice is tried again later.
    if (/^SQLITE_(FULL|IOERR|BUSY)/.test(String(Object(error).code))) throw error;
    console.error(`A record of import ${batch.import_batch_id} could not be stored`, error);
    return [new RowFault("", "The server could not store this record.")];
  }
}

/**
 * Writes one item per record, not per row. A record without an id gets a null resource_id and its
 * reasons, one to a line.
 */
function saveOutcome(db: Database, batch: Batch, record: ImportRecord, outcome: number | RowFault[]): void {
  const { columns }: Template = templates[batch.kind];
  const faults = typeof outcome === "number" ? [] : outcome;
  const line = faults[0]?.line ?? record.rows[0]?.line;
  // Faults on rows 5 and 6 of one bill give an item for row 5, and only the second reason starts
  // with "Row 6". A fault without a line counts as the item's own, and an empty field adds no
  // column name.
  const reasons = faults.map(({ field, message, line: own = line }) =>
    [own !== line && `Row ${own}`, columns[field] ?? field, message].filter(Boolean).join(": "),
  );
  db.run(
    "INSERT INTO import_items (batch, row_id, resource_id, error, payload) VALUES (?, ?, ?, ?, ?)",
    batch.id,
    line,
    typeof outcome === "number" ? outcome : null,
    reasons.join("\n") || null,
    payloadOf(record.rows),
  );
}

/**
 * Also the index of the next record: 40 stored and 2 failed make 42, and records[42] is next.
 */
const doneCount = (batch: Batch) => batch.success_count + batch.failed_count;

/** Records and outcomes commit together. Terminals hear of it all at the end, and the owner gets no notices. */
function storeSlice(call: BusinessWork, before: Batch, records: ImportRecord[]): Batch {
  return changeBooks({ ...call, broadcast() {} }, (books) => {
    // Counting happens on a copy, so a slice that throws leaves the caller's batch at the old
    // position.
    const batch = { ...before };
    const end = performance.now() + SLICE_MS;
    for (let record = records[doneCount(batch)]; record; record = records[doneCount(batch)]) {
      const outcome = storeRecord(books, call, batch, record);
      saveOutcome(books.db, batch, record, outcome);
      batch[typeof outcome === "number" ? "success_count" : "failed_count"]++;
      // The clock is read after a record, so each slice gets at least one done, however slow it
      // is.
      if (performance.now() > end) break;
    }
    books.notices.length = 0;
    // The total counts records, not rows. The types changed in this slice join those of earlier
    // slices, without duplicates.
    return books.db.one<Batch>(
      `UPDATE import_batches SET status = 'processing', started_at = coalesce(started_at, ?), total_count = ?,
         success_count = ?, failed_count = ?, resources = ? WHERE id = ? RETURNING *`,
      nowTimestamp(),
      records.length,
      batch.success_count,
      batch.failed_count,
      JSON.stringify([...new Set([...JSON.parse(batch.resources), ...books.changedTypes])]),
      batch.id,
    );
  });
}

/**
 * One stored record is enough for 'completed'; 'failed' means that none was. A file that never
 * reached a slice gets its started_at here.
 */
function finish({ db, broadcast }: BusinessWork, { id }: Batch, error: string | null): void {
  db.run("DELETE FROM import_files WHERE batch = ?", id);
  const batch = db.one<Batch>(
    `UPDATE import_batches SET status = iif(success_count > 0, 'completed', 'failed'), error = :error,
       started_at = coalesce(started_at, :now), finished_at = :now WHERE id = :id RETURNING *`,
    { id, error, now: nowTimestamp() },
  );
  const { type, ...event } = finalEventOf(batch);
  broadcast(type, event);
}

/** Checking the rows of a large file takes far longer than a slice, so it pauses too. */
function* readRecords<Kind extends ImportKind>(kind: Kind, table: CsvTable, metadata: unknown) {
  const rows = [];
  let end = performance.now() + SLICE_MS;
  for (const row of checkEachRow(kind, table)) {
    rows.push(row);
    if (performance.now() < end) continue;
    yield;
    end = performance.now() + SLICE_MS;
  }
  // Grouping the rows runs in one go, so it gets a turn of its own.
  yield;
  const records = importers[kind].recordsOf(rows, metadata, table);
  // Needs the complete list, and must come before any record is stored, since storeRecord looks
  // for these errors.
  markRepeats(records);
  return records;
}

function* runBatch(services: Services, tenantId: number, opened: Batch) {
  const db = services.storage.business(tenantId);
  const table = readCsv(
    db.one<{ content: Buffer }>("SELECT content FROM import_files WHERE batch = ?", opened.id).content,
  );
  yield;
  const records = table ? yield* readRecords(opened.kind, table, JSON.parse(opened.metadata)) : [];

  let batch = opened;
  const asAuthor = <Result>(work: (call: BusinessWork) => Result) =>
    inBackground(services, tenantId, work, opened.user_id);
  // The pause comes before each slice, and batch moves on only once a slice has returned.
  while (doneCount(batch) < records.length) {
    yield;
    batch = asAuthor((call) => storeSlice(call, batch, records));
  }
  // Stays null when there were records, even if all of them failed: their reasons are in
  // import_items.
  const error = records.length > 0 ? null : table ? "The file has no rows." : unreadableCsvMessage;
  asAuthor((call) => finish(call, batch, error));
}

function* runOpenBatches(services: Services, tenantId: number) {
  const db = services.storage.business(tenantId);
  // The next batch is looked up only after the last one is finished, so a file added meanwhile
  // gets its turn too.
  for (let batch = nextOpenBatch(db); batch; batch = nextOpenBatch(db)) yield* runBatch(services, tenantId, batch);
}

/** Works off the files of a business, one after another. */
export function startImports(services: Services, tenantId: number): void {
  services.tasks.start(`imports of business ${tenantId}`, runOpenBatches(services, tenantId));
}

/** Carries on after a restart, or after a slice that could not be stored. */
export function resumeAllImports(services: Services): void {
  for (const { id } of services.storage.accounts.all<{ id: number }>("SELECT id FROM tenants"))
    startImports(services, id);
}
