/*
 * Reads service jobs with the figures of their live invoice, checks what may be done to them, and
 * shapes them for answers. Rows come from `selectJobs`, and a single one is fetched through
 * `requireJob`, which throws instead of returning nothing. A presenter is built once from the
 * database or call and then applied to each row. The full presenter spreads the light one and
 * replaces its `party`, so a change to the light shape reaches both.
 */
import { type JobAction, jobRefusal } from "#shared/jobs.ts";
import { isOrdinaryProduct } from "#shared/records/catalogue.ts";
import type { LightJob, ProductRow, ProductType, ServiceJob } from "#shared/records/index.ts";
import { findRecord, nameFinder, readRecord } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { invalid, notFound, Refusal } from "../frame/refusal.ts";
import type { BusinessCall } from "../frame/route.ts";
import { staffName } from "../staff/users.ts";
import { LIVE_INVOICES, PAID_AMOUNT } from "./links.ts";

/**
 * The omitted fields are worked out when a job is presented. Without a live invoice the LEFT JOIN
 * leaves `grand_total` null, while SQLite's `total()` still gives 0 for `paid_amount`.
 */
export type StoredJob = Omit<ServiceJob, "reference_number" | "party" | "product" | "voucher" | "assigned_to_name"> & {
  grand_total: number | null;
  paid_amount: number;
};

/** The jobs that an SQL condition selects, newest first, each with the figures of its invoice. */
export function selectJobs(db: Database, condition: string, ...values: unknown[]): StoredJob[] {
  // The condition is pasted in as SQL text, so values belong in placeholders, and `id` needs its
  // table name because the joined records have one too. The scalar subquery picks one `seq`, so
  // the join cannot repeat a job.
  return db.all<StoredJob>(
    `SELECT service_jobs.*, invoice.id AS voucher_id, invoice.data ->> 'grand_total' AS grand_total,
       ${PAID_AMOUNT} AS paid_amount
     FROM service_jobs LEFT JOIN records AS invoice
       ON invoice.seq = (SELECT invoice.seq FROM ${LIVE_INVOICES} WHERE job_id = service_jobs.id)
     WHERE ${condition} ORDER BY service_jobs.id DESC`,
    ...values,
  );
}

export function requireAllowed(job: StoredJob, action: JobAction): void {
  const refusal = jobRefusal(job, action);
  if (refusal) throw new Refusal(409, "job.refused", refusal);
}

/** A job of this business, to which the action may be done now. */
export function requireJob(db: Database, id: number, action?: JobAction): StoredJob {
  // Existence is settled first: an unknown id gives a not-found refusal, and only a job that
  // exists can be refused with 409 for its state.
  const [job] = selectJobs(db, "service_jobs.id = ?", id);
  if (!job) throw notFound("Service job");
  if (action) requireAllowed(job, action);
  return job;
}

/** A job names only what its form offers. A slot's product, for one, is the server's to bill and to purge. */
export function requireOrdinaryProduct(db: Database, id: number, type?: ProductType): void {
  // Only a live product passes, and its type is compared only if the caller asks for one. A
  // missing, special or wrongly typed product gets the same message.
  const product = readRecord<ProductRow>(db, "catalog_product", id, "live");
  if (!product || !isOrdinaryProduct(product) || (type && product.type !== type)) {
    throw invalid("The selected product was not found on the server.");
  }
}

/**
 * Both name finders are made once and shared by all rows the returned function presents. The
 * reference number is derived from the id: 7 becomes JOB/0007, while 12345 keeps its five digits.
 * `voucher` is decided by `voucher_id`, because `Number(null)` would turn a missing invoice into a
 * total of 0.
 */
export function lightPresenter(db: Database): (job: StoredJob) => LightJob {
  const [partyName, productName] = [nameFinder(db, "party"), nameFinder(db, "catalog_product")];
  return (job) => ({
    id: job.id,
    reference_number: `JOB/${String(job.id).padStart(4, "0")}`,
    party_id: job.party_id,
    party: { name: partyName(job.party_id) },
    product_id: job.product_id,
    product: { name: productName(job.product_id) },
    status: job.status,
    ordered_date: job.ordered_date,
    expected_delivery_date: job.expected_delivery_date,
    actual_delivery_date: job.actual_delivery_date,
    created_at: job.created_at,
    voucher_id: job.voucher_id,
    voucher: job.voucher_id ? { grand_total: Number(job.grand_total), paid_amount: job.paid_amount } : null,
  });
}

export function jobPresenter(call: BusinessCall): (job: StoredJob) => ServiceJob {
  const presentLight = lightPresenter(call.db);
  // Empty strings, like null and undefined, are answered as null.
  const textOf = (value: unknown) => (value ? String(value) : null);
  return (job) => {
    // A party that is not found leaves `party` undefined, and its three fields then come out as
    // null instead of failing.
    const party = findRecord(call.db, "party", job.party_id)?.data;
    return {
      ...presentLight(job),
      party: { name: textOf(party?.name), phone_number: textOf(party?.phone_number), email: textOf(party?.email) },
      assigned_to: job.assigned_to,
      assigned_to_name: job.assigned_to ? staffName(call, job.assigned_to) : null,
      in_warranty: job.in_warranty,
      internal_status: job.internal_status,
      custom_attributes: job.custom_attributes,
    };
  };
}
