/*
 * Takes in CSV uploads and reports how their imports go. An upload stores a batch row and the
 * file's bytes in one transaction, and work starts only after the commit, if this batch is the
 * next open one. The other routes read batches back as a list, by their items or by their random
 * id. Rights depend on the kind of a batch, so handlers check them once the kind is known.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { isFinalStatus } from "#shared/imports/jobs.ts";
import { allImportKinds, importKindOf, importKinds } from "#shared/imports/kinds.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { hasRight, requireRight } from "../frame/access.ts";
import type { Area } from "../frame/area.ts";
import { keyIndexes } from "../frame/books/matching.ts";
import { jsonText } from "../frame/fields.ts";
import { notFound, validate } from "../frame/refusal.ts";
import { type BusinessCall, businessRoute } from "../frame/route.ts";
import { type Batch, countsOf, finalEventOf, findBatch, importTables, nextOpenBatch } from "./batches.ts";
import { importers } from "./kinds/index.ts";
import { resumeAllImports, startImports } from "./run.ts";
import { outcomeIndexes, readPayloadsAgain } from "./sentAgain.ts";

const MOST_FILE_BYTES = 20 * 1024 * 1024;

/**
 * The sent word is mapped first and then checked against the known kinds, so later lookups by kind
 * find an entry.
 */
const kindField = z.preprocess(importKindOf, z.enum(allImportKinds));

const upload = z.object({
  file: z
    .custom<Buffer & { name: string }>(Buffer.isBuffer, "A CSV file is required")
    .refine((file) => file.length <= MOST_FILE_BYTES, "The file is larger than 20 MB. Please import it in parts"),
  import_type: kindField,
  metadata: jsonText(z.looseObject({})).default({}),
});

function present(batch: Batch) {
  const { id, kind, file_name, status, created_at, started_at, finished_at } = batch;
  const type = importKinds[kind].serverWord;
  return { id, ...countsOf(batch), type, file_name, status, created_at, started_at, finished_at };
}

/** Whoever sent a file may learn how it ended, even without the right by then: their terminal waits for that. */
function followedBatch({ db, user, member }: BusinessCall, batchId: unknown): Batch | undefined {
  const batch = findBatch(db, "import_batch_id", batchId);
  // The right is asked only of those who did not send the file. A missing batch is left to the
  // caller: one answers 404, the other an empty list.
  if (batch && batch.user_id !== user.id) requireRight(member, importKinds[batch.kind].right);
  return batch;
}

export const importsArea: Area = {
  name: "imports",
  migrations: [importTables, keyIndexes, outcomeIndexes, readPayloadsAgain, keyIndexes],
  // A server that was put back lacks what its terminals hold. An import would make that again, so they return it first.
  everyMinute(services, isStart) {
    if (!isStart) resumeAllImports(services);
  },
  routes: [
    businessRoute(
      "POST import-sync",
      { needs: allImportKinds.map((kind) => importKinds[kind].right), body: upload },
      (call) => {
        const { db, user, member } = call;
        const { file, import_type: kind, metadata } = call.body;
        // `needs` names the rights of all kinds and is checked before the body is read. Only now
        // is the kind known, so its own right is checked here.
        requireRight(member, importKinds[kind].right);
        // Metadata that the kind's own schema refuses throws before the insert runs. `RETURNING *`
        // brings back the numeric id that the file's row needs.
        const batch = db.one<Batch>(
          `INSERT INTO import_batches (import_batch_id, kind, file_name, metadata, user_id, created_at)
         VALUES (?, ?, ?, ?, ?, ?) RETURNING *`,
          randomUUID(),
          kind,
          file.name,
          JSON.stringify(validate<unknown>(importers[kind].metadata, metadata)),
          user.id,
          nowTimestamp(),
        );
        db.run("INSERT INTO import_files (batch, content) VALUES (?, ?)", batch.id, file);
        // The import outlives the request, so it gets the server's services and not the call.
        const { storage, hub, passwords, tasks, resources } = call;
        // Behind another file it waits its turn, also while that one does not carry on yet.
        if (nextOpenBatch(db)?.id === batch.id)
          call.afterCommit(() => startImports({ storage, hub, passwords, tasks, resources }, member.tenantId));
        return { data: present(batch) };
      },
    ),

    businessRoute(
      "GET import-sync/history",
      { query: z.object({ type: kindField.optional() }) },
      ({ db, member, query }) => {
        // Asking for a kind without its right is refused, while a list without a type just leaves
        // such kinds out below.
        if (query.type) requireRight(member, importKinds[query.type].right);
        // Without a type, `coalesce` compares `kind` with itself, which lets every row through.
        const batches = db.all<Batch>(
          "SELECT * FROM import_batches WHERE kind = coalesce(?, kind) ORDER BY id DESC",
          query.type ?? null,
        );
        return { data: batches.filter(({ kind }) => hasRight(member, importKinds[kind].right)).map(present) };
      },
    ),

    businessRoute("GET import-sync/history/items/:id", {}, ({ db, member, pathId }) => {
      const batch = findBatch(db, "id", pathId());
      if (!batch) throw notFound("Import");
      // Here the sender gets no exception, unlike in `followedBatch`.
      requireRight(member, importKinds[batch.kind].right);
      const items = db.all<{ payload: string }>(
        `SELECT id, row_id, resource_id, iif(error IS NULL, 'completed', 'failed') AS status, error, payload
         FROM import_items WHERE batch = ? ORDER BY row_id`,
        batch.id,
      );
      return { data: items.map((item) => ({ ...item, payload: JSON.parse(item.payload) })) };
    }),

    businessRoute("GET import-sync/:batchId", {}, (call) => {
      // This pattern also fits `import-sync/history`, so that route has to stand before it.
      const batch = followedBatch(call, call.request.param("batchId"));
      if (!batch) throw notFound("Import");
      return { data: present(batch) };
    }),

    businessRoute("GET import/pending-notifications", { query: z.object({ import_batch_id: z.string() }) }, (call) => {
      const batch = followedBatch(call, call.query.import_batch_id);
      // An unknown or unfinished batch gives an empty list, so a terminal can keep asking until
      // the final event is there.
      return { data: batch && isFinalStatus(batch.status) ? [{ id: batch.id, payload: finalEventOf(batch) }] : [] };
    }),
  ],
};
