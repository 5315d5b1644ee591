/*
 * Joins the parts of synchronisation into one area: the tables, the single pushes, the batches and
 * the pulls. A single push is turned into a `Push` by its route, applied to the books by
 * `applyPush` within `changeBooks`, and only then completed by `withRecord` for the answer. The
 * routes for pushes are generated from the list of record types.
 */
import { z } from "zod";
import { syncNames } from "#shared/sync/syncResources.ts";
import { allocationTables } from "../documents/allocations.ts";
import { creditNoteIndex } from "../documents/setOff.ts";
import { storeFile } from "../files/files.ts";
import type { Area } from "../frame/area.ts";
import { changeBooks } from "../frame/books/books.ts";
import { lostHistoryTables, terminalRoom } from "../frame/books/lostHistory.ts";
import { findRecord, nameKeys, type RecordType, recordTables, writtenStamps } from "../frame/books/records.ts";
import type { Row } from "../frame/database.ts";
import { idField } from "../frame/fields.ts";
import type { BusinessCall, Route } from "../frame/route.ts";
import { batchRoutes, batchTables } from "./batches.ts";
import { beginEpoch, epochTables, sharedMarkRoute, syncRoute } from "./epochs.ts";
import { pullRoutes } from "./pull.ts";
import { applyPush, withRecord } from "./push/applyPush.ts";
import { arrivalTable, pushTables } from "./push/earlierPushes.ts";
import type { Push } from "./push/messages.ts";
import { recordTypes } from "./resources/index.ts";
import { versionTables } from "./resources/versions.ts";

function answerPush(call: BusinessCall, push: Push) {
  const idempotencyKey = call.request.header("X-Idempotency-Key");
  // The key from the header travels with the push into `applyPush`, while the member is handed
  // over separately and not taken from the payload.
  const applied = changeBooks(call, (books) => applyPush(books, call.member, { ...push, idempotencyKey }));
  const result = withRecord(call.db, push.type, applied);
  // The path is read back from the record after the push is applied. For other types it is
  // undefined, which JSON leaves out.
  const pdfPath = push.type === "training_plan" ? findRecord(call.db, push.type, push.id)?.data.pdf_path : undefined;
  // Terminals read the result of a party note at the top of the answer, and every other under `data`.
  return { ...result, data: { ...result, pdf_path: pdfPath } };
}

/** A training plan may come as a form with its file, which is replaced by the address it is kept at. */
function withStoredFile(call: BusinessCall, { pdf, ...payload }: Row): Row {
  // `pdf` is taken out of the payload in either case, so a value that is not a file is dropped and
  // never reaches the record. The file is stored before the push is applied.
  return Buffer.isBuffer(pdf) ? { ...payload, pdf_path: storeFile(call, pdf, "trainingPlan") } : payload;
}

/**
 * Adding and deleting differ in their paths only where `addPath` is given. The loose schemas check
 * no more than the id and let the other fields through to the payload. `catalog_product` is passed
 * in twice, so two paths lead to the same type.
 */
function pushRoutes(type: RecordType, path: string, addPath = path): Route[] {
  return [
    syncRoute(`POST ${addPath}`, { body: z.looseObject({ id: idField }) }, (call) =>
      answerPush(call, { type, id: call.body.id, operation: "add", payload: withStoredFile(call, call.body) }),
    ),
    syncRoute(`DELETE ${path}/:id`, { body: z.looseObject({}) }, (call) =>
      answerPush(call, { type, id: call.pathId(), operation: "delete", payload: call.body }),
    ),
  ];
}

/** The server's half of synchronisation: pushes one by one and in batches, and the paged pulls. */
export const syncArea: Area = {
  name: "sync",
  migrations: [
    recordTables,
    allocationTables,
    pushTables,
    batchTables,
    versionTables,
    epochTables,
    writtenStamps,
    lostHistoryTables,
    creditNoteIndex,
    arrivalTable,
    terminalRoom,
    nameKeys,
  ],
  onOpen: beginEpoch,
  routes: [
    ...recordTypes.flatMap((type) => pushRoutes(type, syncNames[type].push, syncNames[type].add)),
    ...pushRoutes("catalog_product", "subscriptions/product"),
    ...batchRoutes,
    ...pullRoutes,
    sharedMarkRoute,
  ],
};
