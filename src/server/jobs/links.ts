import { nowTimestamp, toLocalTime } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { parseRecord } from "#shared/values/json.ts";
import type { Effect } from "../frame/books/books.ts";
import { isFromBeforeLoss } from "../frame/books/lostHistory.ts";
import type { StoredRecord } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { conflict, Refusal } from "../frame/refusal.ts";

// A job's invoice is the live one among the vouchers that were made for it. Terminals take payments on that voucher
// and the recycle bin restores it, so nothing about it is kept with the job.

/** Without the CROSS, SQLite starts from the records and looks at every voucher of the business. */
export const LIVE_INVOICES = `service_invoices CROSS JOIN records AS invoice
  ON invoice.type = 'voucher' AND invoice.id = service_invoices.voucher_id AND invoice.state = 'live'`;

export const PAID_AMOUNT = `(SELECT round(total(allocations.data ->> 'amount'), 2) FROM allocations
  WHERE allocations.voucher_id = invoice.id)`;

/** Keeps the job's deleted invoices from being restored, once the job has been changed, deleted or invoiced again. */
export function disownInvoices(db: Database, jobId: number): void {
  db.run("UPDATE service_invoices SET job_id = NULL WHERE job_id = ?", jobId);
}

export function refuseDisownedInvoice(db: Database, voucherId: number): void {
  if (db.get("SELECT 1 FROM service_invoices WHERE voucher_id = ? AND job_id IS NULL", voucherId)) {
    throw new Refusal(409, "job.invoice_outdated", "The job of this invoice was deleted or changed or invoiced again.");
  }
}

/**
 * What an invoice carries in its `metadata`. A server that was put back from a backup gets its newer invoices back
 * from the terminals, and may by then have given a lost job's id to another.
 */
export const jobMark = (job: { id: number; created_at: string }) => ({ service_job: `${job.id}@${job.created_at}` });

function lostJobId(db: Database, invoice: Row): number | null {
  const [id, createdAt = ""] = String(parseRecord(invoice.metadata)?.service_job).split("@");
  const job = db.get(
    `SELECT 1 FROM service_jobs WHERE id = :id AND created_at = :createdAt
       AND NOT EXISTS (SELECT 1 FROM ${LIVE_INVOICES} WHERE job_id = :id)`,
    { id: Number(id), createdAt },
  );
  return job && isFromBeforeLoss(db, Date.parse(createdAt)) ? Number(id) : null;
}

/** Makes an invoice the one of its job, in place of those that were deleted. */
export function linkToJob(db: Database, voucherId: number, jobId: number): void {
  disownInvoices(db, jobId);
  db.run("UPDATE service_invoices SET job_id = ? WHERE voucher_id = ?", jobId, voucherId);
}

/** Lists a service invoice when it first comes in. One that the server had lost finds its job again. */
export const linkServiceInvoice: Effect = ({ db }, { id, state, data }) => {
  if (state !== "live" || !isFlagOn(data.is_service)) return;
  if (db.get("SELECT 1 FROM service_invoices WHERE voucher_id = ?", id)) return;
  const jobId = lostJobId(db, data);
  const madeAt = toLocalTime(String(data.voucher_date))?.toISOString() ?? nowTimestamp();
  db.run("INSERT INTO service_invoices (voucher_id, made_at) VALUES (?, ?)", id, madeAt);
  if (jobId) linkToJob(db, id, jobId);
};

/** Selects the jobs that name the party or product `:id`. */
const naming = (type: string) =>
  type === "party"
    ? "party_id = :id"
    : "(product_id = :id OR id IN (SELECT service_job_id FROM service_consumables WHERE product_id = :id))";

/** Without its party or one of its products, a job could never be invoiced. */
export function refuseNeededByJob(db: Database, { type, id }: StoredRecord): void {
  if (type !== "party" && type !== "catalog_product") return;
  const isNeeded = db.get(
    `SELECT 1 FROM service_jobs WHERE ${naming(type)}
     AND NOT EXISTS (SELECT 1 FROM ${LIVE_INVOICES} WHERE job_id = service_jobs.id)`,
    { id },
  );
  if (isNeeded) throw conflict("A service job without an invoice still needs this record.");
}

/** A job that names a sample party or product is sample data, and goes with it. */
export const dropSampleJobs: Effect = ({ db }, { type, id, before, state }) => {
  if (state !== "purged" || !isFlagOn(before?.data.is_sample_data)) return;
  db.run(`DELETE FROM service_jobs WHERE ${naming(type)}`, { id });
};
