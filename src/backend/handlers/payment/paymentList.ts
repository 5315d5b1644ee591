/*
 * Lists payments in two forms: graphs with the party and the settled vouchers, and light rows for
 * tables. Both take the same request, schema and texts, and apply the same filter, so they differ
 * only in what they carry for each payment.
 */
import Joi from "joi";
import type { QueryBuilder } from "objection";
import type { LightPayment, PaymentGraph, PaymentListRequest } from "#shared/records/index.ts";
import { onLocalDays } from "../../db/helpers/localDays.ts";
import { Payment } from "../../db/models/index.ts";
import { operation } from "../../helpers/operation.ts";
import { daysOf } from "../../helpers/queries/periods.ts";
import { listFilterFields, recordId } from "../voucher/commonFields.ts";
import { newestFirst, type Query, readLightRows } from "../voucher/lists.ts";

/**
 * The cast changes only the type that the compiler sees; the related records come from the graph
 * fetch.
 */
export function withPaymentGraph(query: QueryBuilder<Payment>): PromiseLike<PaymentGraph[]> {
  return query.withGraphFetched({ party: true, voucher_payment: { voucher: true } }).castTo<PaymentGraph[]>();
}

/**
 * Gives back a function that narrows a query, so that one set of conditions serves both forms. An
 * empty or missing filter is skipped: a type of "" lists payments of either direction.
 */
function listed(request: PaymentListRequest) {
  return (query: Query): void => {
    query.whereRaw("payment.queued_for_delete = 0", []);
    if (request.type) query.whereRaw("payment.type = ?", [request.type]);
    if (request.id) query.whereRaw("payment.id = ?", [request.id]);
    if (request.partyId) query.whereRaw("payment.party_id = ?", [request.partyId]);
    onLocalDays("payment.created_at", daysOf(request))(query);
    newestFirst("payment", request.page)(query);
  };
}

/**
 * Null is treated as no request at all and becomes an empty object, so a caller may send nothing.
 */
const paymentList = {
  schema: Joi.object({ ...listFilterFields, type: Joi.string().allow("", null), id: recordId })
    .unknown()
    .empty(null)
    .default({}),
  success: "Successfully retrieved payments",
  failure: "Error while fetching payment",
};

export const getPayment = operation<PaymentListRequest | undefined, PaymentGraph[]>({
  ...paymentList,
  run: (request = {}, { db }) => withPaymentGraph(Payment.query(db).modify(listed(request))),
});

/** The same list with only what a table shows, for long periods. */
export const getPaymentRows = operation<PaymentListRequest | undefined, LightPayment[]>({
  ...paymentList,
  // SQLite's total() gives 0 where sum() would give null, so a payment without allocations has 0
  // allocated. Rounding removes float traces: 0.1 and 0.2 add up to 0.3.
  run: (request = {}, { db }) =>
    readLightRows<LightPayment>(db, "payment", listed(request), [
      ...["payment_number", "mode", "amount", "status"],
      db.raw("(select round(total(amount), 2) from voucher_payment where payment_id = payment.id) as allocated"),
    ]),
});
