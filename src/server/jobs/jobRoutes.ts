/*
 * Serves the routes that list, create, edit, delete and change the status of service jobs. A body
 * is first cut down to known fields, then the job's status rules and the records it refers to are
 * checked, and then the row is written. A status change may also add a note and make the invoice.
 * Routes that save a job read it again for their answer, so the client gets what was stored.
 */
import dayjs from "dayjs";
import { z } from "zod";
import { jobStatuses, jobStatusRule } from "#shared/jobs.ts";
import { isWalkIn } from "#shared/records/parties.ts";
import { addDays, nowTimestamp, today } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { findLiveRecord } from "../frame/books/records.ts";
import { emptyOr, flagField, idField, jsonText, orNull } from "../frame/fields.ts";
import { periodQuery } from "../frame/period.ts";
import { invalid } from "../frame/refusal.ts";
import { type BusinessCall, businessRoute } from "../frame/route.ts";
import { findStaffUser } from "../staff/users.ts";
import { ensureInvoice } from "./invoices.ts";
import {
  jobPresenter,
  lightPresenter,
  requireAllowed,
  requireJob,
  requireOrdinaryProduct,
  type StoredJob,
  selectJobs,
} from "./jobs.ts";
import { disownInvoices } from "./links.ts";
import { addNote } from "./notes.ts";

/**
 * Has the same fixed-width form as localTime accepts, so the two can be compared and sorted as
 * text.
 */
const localNow = () => dayjs().format("YYYY-MM-DD HH:mm:ss");

/**
 * The pattern fixes the length and the space in the middle, and the second check refuses days that
 * don't exist, such as 30 February. The second alone would also let through a T in place of the
 * space, which sorts differently.
 */
const localTime = z
  .string()
  .regex(/^20\S{8} \S{8}$/)
  .refine((text) => z.iso.datetime({ local: true }).safeParse(text.replace(" ", "T")).success);

/** The form's fields, and the delivery date. Whatever else an edit sends back is not its to change. */
const editBody = z
  .object({
    party_id: idField,
    product_id: idField,
    assigned_to: emptyOr(idField),
    in_warranty: z.unknown().transform((flag) => Number(isFlagOn(flag))),
    ordered_date: localTime,
    expected_delivery_date: emptyOr(localTime),
    actual_delivery_date: emptyOr(localTime),
    custom_attributes: jsonText(z.array(z.looseObject({}))).transform((values) => JSON.stringify(values)),
  })
  .partial();

/**
 * The delivery date is left out because changeStatus fills it in when the job is delivered.
 */
const createBody = editBody.omit({ actual_delivery_date: true }).required({ party_id: true, product_id: true });

type Fields = z.output<typeof editBody>;

/** Checks the references that are new. One that a job has already stays good when its record is deleted. */
function checkReferences(call: BusinessCall, { party_id, product_id, assigned_to }: Fields, job?: StoredJob): void {
  // On creation there is no job to compare with, so whatever reference is sent gets checked. A
  // missing party fails the same test as a supplier.
  if (party_id && party_id !== job?.party_id) {
    const party = findLiveRecord(call.db, "party", party_id);
    if (party?.data.type !== "customer" || isWalkIn(party)) {
      throw invalid("The selected customer was not found on the server.");
    }
  }
  if (product_id && product_id !== job?.product_id) requireOrdinaryProduct(call.db, product_id, "service");
  // An emptied assigned_to is falsy and passes, which is how a job is left with nobody assigned.
  if (assigned_to && assigned_to !== job?.assigned_to && !findStaffUser(call, assigned_to)) {
    throw invalid("The selected staff member was not found.");
  }
}

function createJob(call: BusinessCall, body: z.output<typeof createBody>): number {
  checkReferences(call, body);
  // The defaults come first so that what the body holds replaces them.
  const job = { assigned_to: null, in_warranty: 0, expected_delivery_date: null, custom_attributes: "[]", ...body };
  const ordered_date = body.ordered_date ?? localNow();
  // The terminal's today may be the day before or after this machine's.
  if (ordered_date >= addDays(today(), 2) || (job.expected_delivery_date ?? today()) < addDays(today(), -1)) {
    // The dates are compared as text. If today is the 10th, an order for late on the 11th passes
    // and one for the 12th is refused; an expected date on the 9th passes and one on the 8th is
    // refused. A job with no expected date passes.
    throw invalid("A new job cannot be ordered in the future or expected in the past.");
  }
  // The status isn't named here, so a new job starts with the table's default.
  return call.db.one<{ id: number }>(
    `INSERT INTO service_jobs (party_id, product_id, assigned_to, in_warranty, ordered_date, expected_delivery_date,
       custom_attributes, created_by, created_at)
     VALUES (:party_id, :product_id, :assigned_to, :in_warranty, :ordered_date, :expected_delivery_date,
       :custom_attributes, :userId, :now) RETURNING id`,
    { ...job, ordered_date, userId: call.user.id, now: nowTimestamp() },
  ).id;
}

function editJob(call: BusinessCall, job: StoredJob, fields: Fields): void {
  // Comes before the rule is asked, so a body without known fields succeeds in whatever status the
  // job is and changes nothing.
  if (Object.keys(fields).length === 0) return;
  requireAllowed(job, "edit");
  const edited = { ...job, ...fields };
  // Compares values, not the presence of a field: a form that sends the same customer and service
  // back can still be saved once the job is invoiced.
  if (edited.party_id !== job.party_id || edited.product_id !== job.product_id) {
    requireAllowed(job, "changeBilled");
    // Invoices of this job that were deleted earlier name the old customer or service, and must
    // not come back to it.
    disownInvoices(call.db, job.id);
  }
  checkReferences(call, fields, job);
  call.db.run(
    `UPDATE service_jobs SET party_id = :party_id, product_id = :product_id, assigned_to = :assigned_to,
       in_warranty = :in_warranty, ordered_date = :ordered_date, expected_delivery_date = :expected_delivery_date,
       actual_delivery_date = :actual_delivery_date, custom_attributes = :custom_attributes
     WHERE id = :id`,
    edited,
  );
}

function changeStatus(call: BusinessCall, id: number, status: string): void {
  const job = requireJob(call.db, id, "changeStatus");
  const [from, to] = [jobStatusRule(job.status), jobStatusRule(status)];
  // A delivery date that is set already is kept. Otherwise delivery sets the present time, and
  // other statuses leave it null.
  const delivered = job.actual_delivery_date ?? (status === "delivered" ? localNow() : null);
  call.db.run("UPDATE service_jobs SET status = ?, actual_delivery_date = ? WHERE id = ?", status, delivered, id);
  // Setting the status a job has already adds no note, so a repeated request leaves no trace in
  // the notes.
  if (status !== job.status) addNote(call, id, `Status changed from ${from.label} to ${to.label}`);
  // Uses the job as read at the top. Nothing in between awaits, so no other request in this
  // process can make an invoice after that read.
  if (to.makesInvoice) ensureInvoice(call, job);
}

const listQuery = periodQuery.extend({ id: orNull(idField), light: flagField });

function listJobs(call: BusinessCall, { id, light, start_date, end_date }: z.output<typeof listQuery>) {
  // An id overrides the period. An empty start sorts before all dates, and the end is stretched to
  // the last second of its day, so the same day as start and end covers that whole day.
  const jobs = id
    ? selectJobs(call.db, "service_jobs.id = ?", id)
    : selectJobs(call.db, "ordered_date BETWEEN ? AND ?", start_date ?? "", `${end_date ?? "9999-12-31"} 23:59:59`);
  return jobs.map(light ? lightPresenter(call.db) : jobPresenter(call));
}

const answer = (call: BusinessCall, id: number) => ({ service: jobPresenter(call)(requireJob(call.db, id)) });

export const jobRoutes = [
  businessRoute("GET service-jobs", { query: listQuery }, (call) => ({ services: listJobs(call, call.query) })),

  businessRoute("POST service-jobs", { body: createBody }, (call) => answer(call, createJob(call, call.body))),

  businessRoute("PUT service-jobs/:id", { body: editBody }, (call) => {
    // No action is named for requireJob here, because editJob asks for the rules itself, depending
    // on what changes.
    editJob(call, requireJob(call.db, call.pathId()), call.body);
    return answer(call, call.pathId());
  }),

  businessRoute(
    "POST service-jobs/status",
    { body: z.object({ id: idField, status: z.enum(jobStatuses) }) },
    (call) => {
      changeStatus(call, call.body.id, call.body.status);
      return answer(call, call.body.id);
    },
  ),

  businessRoute("DELETE service-jobs/:id", { notForStaff: true }, ({ db, pathId }) => {
    // Naming the action makes requireJob refuse a job whose state forbids deletion, before the row
    // is touched.
    const { id } = requireJob(db, pathId(), "delete");
    db.run("DELETE FROM service_jobs WHERE id = ?", id);
    return { id };
  }),
];
