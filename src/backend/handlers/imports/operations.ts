/*
 * Starts CSV imports and reports on them for five kinds of record. Two factories build the
 * exported operations, so all kinds share one path and differ only in the kind passed in. A start
 * checks the database, then a blocking job, then the upload itself, and only then sends the file.
 * A status request reads the current job and sums it up. Both may set off a reconcile in the
 * background without waiting for it.
 */
import { FormatResponse } from "#shared/bridge/envelope.ts";
import type { CsvImportUpload } from "#shared/imports/jobs.ts";
import { type ImportKind, importKinds } from "#shared/imports/kinds.ts";
import type { Backend } from "../../context.ts";
import { buildImportBlockedMessage, getBlockingImportQueue } from "../../imports/guard.ts";
import { awaitsNotice, buildSummary, type Job, storedNotification } from "../../imports/queue.ts";
import { shownReason } from "../../imports/server.ts";
import { uploadCsvImport } from "../../imports/upload.ts";
import { guardedOperation } from "../frame/operation.ts";

/**
 * Ends the log lines with the remote state; a job the server has not answered for yet shows "n/a"
 * in both places.
 */
const describe = (job: Job) =>
  `remoteBatchId=${job.remote_batch_id ?? "n/a"} serverStatus=${job.server_sync_status ?? "n/a"}`;

/**
 * Refusals are returned as answers, while errors thrown by the upload pass through to `failed` in
 * `importOperation`.
 */
async function startImport(backend: Backend, kind: ImportKind, upload: CsvImportUpload | undefined) {
  const { logger, imports } = backend;
  const tag = `[${kind}-import]`;
  logger.info(
    `${tag} invoked hasCsvUpload=${Boolean(upload)} fileName=${upload?.fileName || "n/a"} recordCount=${upload?.recordCount ?? 0}`,
  );
  const db = await backend.tenants.getKnexForCurrentTenant();
  if (!db) return FormatResponse(false, "Current tenant database not available", null);

  // Tested before the upload's presence, so a blocked caller hears of the blocking job even when
  // no file was sent. The job itself goes along as the answer's data.
  const blocking = await getBlockingImportQueue(backend, db, kind);
  if (blocking) {
    logger.warn(
      `${tag} blocked by queue id=${blocking.id} type=${blocking.type} status=${blocking.status} ${describe(blocking)}`,
    );
    return FormatResponse(false, buildImportBlockedMessage(blocking), blocking);
  }
  if (!upload) {
    logger.warn(`${tag} csvUpload missing in args`);
    return FormatResponse(
      false,
      "Legacy local import flow has been removed. Please upload the CSV file directly.",
      null,
    );
  }

  const job = await uploadCsvImport(backend, db, kind, upload);
  logger.info(`${tag} upload complete queueId=${job.id} ${describe(job)}`);
  const [message, summary] = [`${importKinds[kind].label} import started`, buildSummary(job, job.total_count)];
  // The channel name contains the kind, as in "import-party-status". The page gets the same
  // message and summary here as in the answer below.
  backend.shell.send(`import-${kind}-status`, { status: "started", message, summary });
  // The result has overtaken the upload's answer. The run's recovery closes the job.
  if (imports.hasShown(job.remote_batch_id)) void backend.sync.reconcile("import-notification");
  return FormatResponse(true, message, summary);
}

const importOperation = (kind: ImportKind) =>
  guardedOperation({
    run: (args: { csvUpload?: CsvImportUpload } | undefined, backend) => startImport(backend, kind, args?.csvUpload),
    logAs: `Error while queuing ${kind} import:`,
    // A reason fit to be shown comes first; the fixed text steps in when there is none.
    failed: (_, error) => FormatResponse(false, shownReason(error) || `Error while queuing ${kind} import`, null),
  });

const statusOperation = (kind: ImportKind) =>
  guardedOperation({
    async run(_: unknown, backend) {
      const db = await backend.tenants.getKnexForCurrentTenant();
      if (!db) return FormatResponse(false, "Current tenant database is not available", null);
      // Having no job is a success with null data, which keeps "nothing imported yet" apart from a
      // failed lookup.
      const job = await backend.imports.currentJob(db, kind);
      if (!job) return FormatResponse(true, `No ${kind} import found`, null);
      // The final event was missed: the records and the notice need not wait for the next scheduled run.
      if (awaitsNotice(job)) void backend.sync.reconcile("import-notification", storedNotification(job));
      const summary = buildSummary(job);
      // Taken from the summary's status, not the job's: "queued" and "processing" count as
      // running, any other status as ended.
      const is_process_running = ["queued", "processing"].includes(summary.status);
      return FormatResponse(true, `${importKinds[kind].label} import status`, { ...summary, is_process_running });
    },
    logAs: `Unable to get ${kind} import status:`,
    // Here the title stays fixed and the error's message moves into the data, the reverse of a
    // failed start.
    failed: (message) => FormatResponse(false, `Unable to get ${kind} import status`, { message }),
  });

/**
 * These export names become members of `api` through the spread in the handlers' index, so
 * renaming one renames what the page calls.
 */
export const importProduct = importOperation("product");
export const importParty = importOperation("party");
export const importVoucher = importOperation("voucher");
export const importMembership = importOperation("membership");
export const importLead = importOperation("lead");

export const getImportProductStatus = statusOperation("product");
export const getImportPartyStatus = statusOperation("party");
export const getImportVoucherStatus = statusOperation("voucher");
export const getImportMembershipStatus = statusOperation("membership");
export const getImportLeadStatus = statusOperation("lead");
