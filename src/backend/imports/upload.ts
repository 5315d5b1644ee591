/*
 * Takes an uploaded CSV through three steps: a queue row, an archived copy and a request to the
 * server. The row comes first because its id goes into the name of the copy. `sendFile` then
 * writes the batch id and the server's status back to that row, and from there on the server's
 * word decides whether the job still runs. An error in `sendFile` marks the row as failed and is
 * thrown on to the caller.
 */
import type { Knex } from "knex";
import { errorMessage } from "#shared/errors.ts";
import type { CsvImportUpload } from "#shared/imports/jobs.ts";
import type { ImportKind } from "#shared/imports/kinds.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { parseRecord } from "#shared/values/json.ts";
import { toNumber } from "#shared/values/money.ts";
import type { BackendCore } from "../core.ts";
import { getSyncUploadTimeoutMs } from "../session/serverClient.ts";
import { archiveCsv, archivedName, getImportArchiveDir } from "./archive.ts";
import { failJob, type Job, jobs, updateJob } from "./queue.ts";
import { isQueued, openImportServer } from "./server.ts";

/** Reads a field of the new batch, which may come within `data`, with some of its fields in a further `data`. */
function batchReader(body: unknown) {
  const answer = parseRecord(body);
  const outer = parseRecord(answer?.data);
  // The order decides which value wins: a field of the batch goes before one of the same name in
  // the answer around it. `{ data: { import_batch_id: 7, data: { total_count: 40 } } }` gives 7
  // and 40.
  const records = [outer, parseRecord(outer?.data), answer];
  // Only null and undefined are passed over, so a 0 or an empty text counts as found.
  return (field: string) => records.map((record) => record?.[field]).find((value) => value != null);
}

async function sendFile(backend: BackendCore, db: Knex, job: Job, upload: CsvImportUpload): Promise<Job> {
  const { logger, shell } = backend;
  const { tenantId, ask } = await openImportServer(backend, db);
  // Without `base64` the content is empty: no copy is archived, yet the request still goes out.
  const content = Buffer.from(upload.base64 ?? "", "base64");
  const folder = getImportArchiveDir(shell.dataDir, tenantId);
  const archived = upload.base64 && (await archiveCsv(folder, archivedName(job.id, job.file_name), content));

  const data = new FormData();
  data.set(
    "file",
    new Blob([content], { type: upload.mimeType || "text/csv" }),
    job.file_name || `${job.type}_import.csv`,
  );
  // The kind under which the import was let through. `upload.importType` may say something else.
  data.set("import_type", job.type);
  data.set("metadata", JSON.stringify(upload.metadata ?? {}));
  data.set("finalize", "true");
  // This timeout replaces the usual one, since `ask` spreads the request over its defaults.
  const body = await ask({ method: "POST", url: "import-sync", data, timeout: getSyncUploadTimeoutMs() });

  const read = batchReader(body);
  const batchId = read("import_batch_id");
  const status = read("status");
  // Without this id the row could neither be asked about nor matched to a later result.
  if (!batchId) throw new Error("Import sync response missing import_batch_id");
  // A total that is missing or 0 keeps the count given at upload. The status `staging` is stored
  // as `queued`, as is a missing one.
  const uploaded = await updateJob(db, job.id, {
    remote_batch_id: String(batchId),
    total_count: toNumber(read("total_count")) || job.total_count,
    server_sync_status: !status || isQueued(status) ? "queued" : String(status),
    server_error: null,
  });
  if (!uploaded) throw new Error("Import queue not found");
  logger.info(`[import] uploaded CSV queue ${job.id} to remote batch ${batchId}`);
  if (archived) logger.info(`[import] archived CSV for queue ${job.id} at ${archived}`);
  return uploaded;
}

/** Records a job, keeps a copy of its file and hands that to the server. A job that fails here blocks no other. */
export async function uploadCsvImport(
  backend: BackendCore,
  db: Knex,
  type: ImportKind,
  upload: CsvImportUpload,
): Promise<Job> {
  const now = nowTimestamp();
  const columns = { type, file_name: upload.fileName || null, total_count: toNumber(upload.recordCount) };
  const [job] = (await jobs(db).insert({ ...columns, status: "pending", created_at: now, updated_at: now }, "*")) as [
    Job,
  ];
  backend.logger.info(`[${type}-import] queue created id=${job.id}`);
  try {
    return await sendFile(backend, db, job, upload);
  } catch (error) {
    // The row is marked before the error goes on, so a caller that reads the job after the failure
    // finds it failed.
    await failJob(db, job.id, errorMessage(error));
    throw error;
  }
}
