/*
 * Takes many pushes in one uploaded file, applies them in the order of the file and keeps their
 * results for the terminal to fetch. The upload answers with a batch id, and the second route
 * reads the results under that id. Both routes use the terminal's id, so a batch is found only by
 * the terminal that sent it.
 */
import { z } from "zod";
import { syncResourceTypes } from "#shared/sync/syncResources.ts";
import type { Member } from "../frame/access.ts";
import { type Books, changeBooks } from "../frame/books/books.ts";
import { idField, jsonText } from "../frame/fields.ts";
import { notFound, Refusal, validate } from "../frame/refusal.ts";
import { syncRoute } from "./epochs.ts";
import { applyPush, withRecord } from "./push/applyPush.ts";
import type { PushResult } from "./push/messages.ts";

/**
 * AUTOINCREMENT keeps SQLite from giving a deleted batch's id to a new one.
 */
export const batchTables = `
  CREATE TABLE batches (id INTEGER PRIMARY KEY AUTOINCREMENT, terminal_id INTEGER NOT NULL, results TEXT NOT NULL);`;

const batchItem = z.object({
  resource_id: idField,
  type: z.string(),
  operation: z.enum(["add", "delete"]),
  data: z.looseObject({}).nullish(),
});

/**
 * Two uploaded names can mean one record type. The results keep the uploaded name, so it is mapped
 * again when a batch is read.
 */
const recordType = z
  .enum(syncResourceTypes)
  .transform((type) => (type === "subscription_product" ? "catalog_product" : type));

/**
 * The file's bytes become text, then JSON, then items. One item of the wrong shape refuses the
 * whole upload before anything is applied.
 */
const upload = z.object({
  file: z
    .instanceof(Buffer)
    .transform(String)
    .pipe(jsonText(z.array(batchItem))),
});

/** `errored` makes the terminal send the item again; `validation_failed` says that this would not help. */
function failure(id: number, error: unknown): PushResult {
  // Any other error is passed on and ends the whole batch, so no results are stored for it.
  if (!(error instanceof Refusal)) throw error;
  // For example, `{ name: ["too short", "not unique"] }` becomes "name: too short, not unique".
  const details = Object.entries(error.errors ?? {}).map(([field, messages]) => `${field}: ${messages.join(", ")}`);
  return {
    id,
    resource_id: id,
    status: error.errors ? "validation_failed" : "errored",
    log: details.join("; ") || error.message,
  };
}

/** An item that is refused leaves no trace and does not hold up the others. */
function applyItem(books: Books, member: Member, item: z.infer<typeof batchItem>): PushResult {
  const { resource_id: id, operation, data } = item;
  const noticeCount = books.notices.length;
  try {
    const type = validate(recordType, item.type);
    // `id` comes last, so an id within the data cannot replace the item's own.
    return books.db.transaction(() => applyPush(books, member, { type, id, operation, payload: { ...data, id } }));
  } catch (error) {
    // The transaction undoes only the database. The notices are an array in memory: if there were
    // 3 before the item and it added 2, they are cut back to 3.
    books.notices.length = noticeCount;
    return failure(id, error);
  }
}

export const batchRoutes = [
  // The batch is worked off before it is answered, so an accepted batch can never be lost.
  syncRoute("POST sync", { body: upload }, (call) => {
    const results = changeBooks(call, (books) =>
      call.body.file.map((item) => ({
        ...applyItem(books, call.member, item),
        type: item.type,
        operation: item.operation,
      })),
    );
    const { id } = call.db.one<{ id: number }>(
      "INSERT INTO batches (terminal_id, results) VALUES (?, ?) RETURNING id",
      call.terminalId,
      JSON.stringify(results),
    );
    // Sent after the insert, so a terminal that asks at once finds its batch.
    call.broadcast("batch.complete", { target_terminal: call.terminalId });
    return { message: "Batch accepted", batch_id: id };
  }),

  syncRoute("GET sync-batch/:id", {}, ({ db, terminalId, pathId }) => {
    const id = pathId();
    const batch = db.get<{ results: string }>(
      "SELECT results FROM batches WHERE id = ? AND terminal_id = ?",
      id,
      terminalId,
    );
    if (!batch) throw notFound("Batch");
    const items: (PushResult & { type: string })[] = JSON.parse(batch.results);
    // Everything not synced counts as errored, including failed validation: 10 items with 7 synced
    // give 3.
    const synced = items.filter(({ status }) => status === "synced").length;
    return {
      data: {
        id,
        status: true,
        is_failed: false,
        queued: 0,
        synced,
        errored: items.length - synced,
        batch_items: items.map((item) => withRecord(db, recordType.parse(item.type), item)),
      },
    };
  }),
];
