/*
 * Serves the routes that list, read, make, pay and delete the invoices of service jobs. The
 * handlers that are given an id look up its job or invoice first, so an unknown one is refused
 * before anything is written. Writes then reach the books through changeBooks, either directly or
 * by way of ensureInvoice.
 */
import { z } from "zod";
import { daysBetween, today } from "#shared/time/dates.ts";
import { recordsIn } from "#shared/values/json.ts";
import { paymentModeField, writePayment } from "../documents/payments.ts";
import { changeBooks } from "../frame/books/books.ts";
import type { Database } from "../frame/database.ts";
import { dayField, flagField, idField, numberField, optionalText } from "../frame/fields.ts";
import { instantsOf, periodQuery } from "../frame/period.ts";
import { Refusal } from "../frame/refusal.ts";
import { businessRoute } from "../frame/route.ts";
import { ensureInvoice, invoiceIds, lightInvoices, requireInvoice } from "./invoices.ts";
import { requireAllowed, requireJob } from "./jobs.ts";

const listQuery = periodQuery.extend({ ids_only: flagField, light: flagField, costs: flagField });

/** Whole invoices, unless less is asked for. */
function listInvoices(db: Database, query: z.output<typeof listQuery>) {
  const period = instantsOf(query);
  // When several flags are sent, ids_only wins over light, and costs counts only together with
  // light.
  if (query.ids_only) return invoiceIds(db, period);
  if (query.light) return lightInvoices(db, period, query.costs);
  // Reads each invoice by itself, so the work grows with the period, while the shorter forms take
  // their invoices from one query.
  return invoiceIds(db, period).map(({ id }) => requireInvoice(db, id));
}

/** The page sends the whole invoice along. None of that counts. */
const paymentBody = z.object({
  voucher_id: idField,
  amount: numberField,
  mode: paymentModeField,
  reference_number: optionalText,
  // The page sends its own today, which may be the day before or after this machine's.
  payment_date: dayField.refine((day) => Math.abs(daysBetween(today(), day)) <= 1, "Must be today").optional(),
});

export const invoiceRoutes = [
  businessRoute("GET service-jobs/all-invoices", { query: listQuery }, ({ db, query }) => ({
    vouchers: listInvoices(db, query),
  })),

  businessRoute("GET service-jobs/invoice/:id", {}, ({ db, pathId }) => ({ voucher: requireInvoice(db, pathId()) })),

  businessRoute("POST service-jobs/generate-invoice/:id", {}, (call) => {
    const job = requireJob(call.db, call.pathId());
    // A job that is invoiced already skips this rule, so asking again answers the same invoice,
    // even after delivery.
    if (!job.voucher_id) requireAllowed(job, "invoice");
    return { voucher: requireInvoice(call.db, ensureInvoice(call, job)) };
  }),

  businessRoute("POST service-jobs/payment", { body: paymentBody }, (call) => {
    const { voucher_id, amount, mode, reference_number: reference, payment_date: date } = call.body;
    // Refuses a voucher that isn't a live job invoice before the books are touched.
    const voucherId = requireInvoice(call.db, voucher_id).id;
    return { data: changeBooks(call, (books) => writePayment(books, { voucherId, amount, mode, reference, date })) };
  }),

  businessRoute("DELETE service-jobs/invoice/:id", { notForStaff: true }, (call) => {
    const { id, service_job_id, voucher_payments } = requireInvoice(call.db, call.pathId());
    // A single payment of whatever size is enough to refuse, not just a full one.
    if (recordsIn(voucher_payments).length > 0) {
      throw new Refusal(409, "job.invoice_paid", "This invoice can't be deleted because it is already paid");
    }
    changeBooks(call, (books) => books.remove("voucher", id));
    return { id, service_job_id };
  }),
];
