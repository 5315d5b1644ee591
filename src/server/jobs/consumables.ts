/*
 * Lists, adds, edits and deletes the parts and labour of a job. The writing routes first pass
 * through changingJob, which checks the job and then disowns its invoices, and only then touch
 * service_consumables. Rows are stored with a product id alone, and present adds the product's
 * name on the way out.
 */
import { z } from "zod";
import type { JobAction } from "#shared/jobs.ts";
import type { ServiceConsumable } from "#shared/records/index.ts";
import { nameFinder } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { idField } from "../frame/fields.ts";
import { invalid, notFound } from "../frame/refusal.ts";
import { businessRoute } from "../frame/route.ts";
import { requireJob, requireOrdinaryProduct, type StoredJob } from "./jobs.ts";
import { disownInvoices } from "./links.ts";

type StoredConsumable = Omit<ServiceConsumable, "product">;

export function consumablesOf(db: Database, jobId: number): StoredConsumable[] {
  return db.all("SELECT * FROM service_consumables WHERE service_job_id = ? ORDER BY id", jobId);
}

/**
 * The name is looked up at each answer and not kept in the row, so a renamed product shows its
 * present name on old jobs.
 */
function present(db: Database, row: StoredConsumable): ServiceConsumable {
  return { ...row, product: { id: row.product_id, name: nameFinder(db, "catalog_product")(row.product_id) } };
}

/** The job whose consumables are about to change. */
function changingJob(db: Database, jobId: number, action: JobAction): StoredJob {
  // Comes first, so that when it throws, the invoices are left as they are.
  const job = requireJob(db, jobId, action);
  disownInvoices(db, jobId);
  return job;
}

/**
 * The request names only the consumable, so the job is found through the row. Editing and deleting
 * both count as "changePart".
 */
function changingConsumable(db: Database, id: number) {
  const row = db.get<StoredConsumable>("SELECT * FROM service_consumables WHERE id = ?", id);
  if (!row) throw notFound("Consumable");
  return { row, job: changingJob(db, row.service_job_id, "changePart") };
}

function checkProduct(db: Database, job: StoredJob, productId: number): void {
  if (productId === job.product_id) throw invalid("The job's own product is not a consumable.");
  requireOrdinaryProduct(db, productId);
}

/**
 * Fractions pass from 1 upwards: 1.5 is accepted, 0.5 is not.
 */
const fields = z.object({
  product_id: idField,
  quantity: z.number().min(1).max(1_000_000),
  type: z.enum(["part", "labour"]),
});

export const consumableRoutes = [
  businessRoute("GET service-jobs/consumables/:id", {}, ({ db, pathId }) => ({
    services_consumables: consumablesOf(db, requireJob(db, pathId()).id).map((row) => present(db, row)),
  })),

  businessRoute("POST service-jobs/consumables", { body: fields.extend({ service_job_id: idField }) }, (call) => {
    const { db, body } = call;
    checkProduct(db, changingJob(db, body.service_job_id, "addPart"), body.product_id);
    const row = db.one<StoredConsumable>(
      `INSERT INTO service_consumables (service_job_id, product_id, type, quantity)
        VALUES (:service_job_id, :product_id, :type, :quantity) RETURNING *`,
      body,
    );
    return { data: { service_consumable: present(db, row) } };
  }),

  businessRoute("PUT service-jobs/consumables/:id", { body: fields }, ({ db, body, pathId }) => {
    const { row, job } = changingConsumable(db, pathId());
    // A product that stays the same is not checked again, so the quantity can still be mended when
    // that product would no longer be accepted.
    if (body.product_id !== row.product_id) checkProduct(db, job, body.product_id);
    // The body has no id or service_job_id of its own, so both come from the row and a consumable
    // cannot move to another job.
    const edited = { ...row, ...body };
    db.run(
      "UPDATE service_consumables SET product_id = :product_id, type = :type, quantity = :quantity WHERE id = :id",
      edited,
    );
    return { data: { service_consumable: present(db, edited) } };
  }),

  businessRoute("DELETE service-jobs/consumables/:id", {}, ({ db, pathId }) => {
    const { row } = changingConsumable(db, pathId());
    db.run("DELETE FROM service_consumables WHERE id = ?", row.id);
    // Answers with the row as it was read before the deletion.
    return { service_consumable: present(db, row) };
  }),
];
