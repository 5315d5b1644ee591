/*
 * Lists payments in two shapes from one query: full graphs with party, allocations and vouchers,
 * and packed rows for tables. The graph is joined in memory after the payments are read, while the
 * packed rows have SQLite compute status and allocated sum. Both leave out allocations whose
 * voucher is queued for deletion, so the two shapes give a payment the same status. A change to
 * that rule has to be made in both places.
 */
import Joi from "joi";
import type { Knex } from "knex";
import type { PackedRows } from "#shared/bridge/packedRows.ts";
import type {
  LightPayment,
  PartyRow,
  PaymentGraph,
  PaymentListRequest,
  PaymentRow,
  VoucherPaymentRow,
  VoucherRow,
} from "#shared/records/index.ts";
import { subtractMoney, sumMoney } from "#shared/values/money.ts";
import { onLocalDays } from "../../db/localDays.ts";
import { operation } from "../frame/operation.ts";
import { selectPacked } from "../frame/queries/packed.ts";
import { daysOf } from "../frame/queries/periods.ts";
import { groupedBy, lookUp, rowsOf } from "../frame/queries/related.ts";
import { paymentDateOf } from "../frame/queries/sources.ts";
import { listFilterFields, recordId } from "../vouchers/commonFields.ts";
import { lightColumns, newestFirst, ofParty } from "../vouchers/lists.ts";
import { livePayments } from "../vouchers/voucherGraph.ts";

/**
 * The ids of the whole list are gathered first, so that related rows are fetched per table and not
 * per payment. The result keeps the order of the given payments.
 */
export async function withPaymentGraph(db: Knex, payments: PaymentRow[]): Promise<PaymentGraph[]> {
  const ids = payments.map((payment) => payment.id);
  const partyIds = payments.map((payment) => payment.party_id);
  // Allocations have to be read before vouchers, because only they tell which vouchers are needed.
  const allocations = await rowsOf<VoucherPaymentRow>(db, "voucher_payment", "payment_id", ids);
  const voucherIds = allocations.map((allocation) => allocation.voucher_id);
  const partyOf = await lookUp<PartyRow>(db, "party", partyIds);
  const voucherOf = await lookUp<VoucherRow>(db, "voucher", voucherIds);
  // A deleted voucher frees its part at once, although the rows go only when the server has confirmed.
  const standing = allocations.filter((part) => !voucherOf(part.voucher_id)?.queued_for_delete);
  const allocationsOf = groupedBy(standing, "payment_id");
  return payments.map((payment) => {
    const parts = allocationsOf(payment.id);
    // A payment of 900 whose only voucher is queued for deletion has no parts left, so 900 - 0
    // makes it open. A payment of 0 is closed even without parts.
    const isOpen = subtractMoney(payment.amount, sumMoney(parts.map(({ amount }) => amount))) > 0;
    return {
      ...payment,
      status: isOpen ? "open" : "close",
      party: partyOf(payment.party_id),
      voucher_payment: parts.map((part) => ({ ...part, voucher: voucherOf(part.voucher_id) })),
    };
  });
}

/**
 * Works only inside a query on payment, whose id it refers to. SQLite's total gives 0 where sum
 * would give null, so a payment without allocations still compares as a number.
 */
const ALLOCATED = `(select round(total(amount), 2) from voucher_payment where payment_id = payment.id
  and (select queued_for_delete from voucher where voucher.id = voucher_id) is not 1)`;

const paymentDate = paymentDateOf("payment");

/**
 * Must not become async: a knex builder is thenable, so it would run before getPaymentRows could
 * add its columns.
 */
function listedPayments(db: Knex, request: PaymentListRequest): Knex.QueryBuilder {
  const query = livePayments(db)
    .modify(ofParty(request.partyId))
    .modify(onLocalDays(paymentDate, daysOf(request)))
    .modify(newestFirst(request.page, paymentDate));
  // An empty or null type adds no condition. An id narrows the other filters and does not replace
  // them.
  if (request.type) query.where("type", request.type);
  if (request.id) query.where("id", request.id);
  return query;
}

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
  run: async (request = {}, { db }) => withPaymentGraph(db, await listedPayments(db, request)),
});

/** The same list with only what a table shows, for long periods. */
export const getPaymentRows = operation<PaymentListRequest | undefined, PackedRows<LightPayment>>({
  ...paymentList,
  // For a set-off with amount 0 and parts of 500, 0 - 500 is not above 0, so the status is close,
  // and the two-argument min reports 0 as allocated.
  run(request = {}, { db }) {
    const rows = listedPayments(db, request).select([
      ...lightColumns(db),
      "payment_number",
      "mode",
      "amount",
      db.raw(`iif(round(amount - ${ALLOCATED}, 2) > 0, 'open', 'close') as status`),
      db.raw(`${paymentDate} as payment_date`),
      // A set-off of 0 settles a credit note with its invoice.
      db.raw(`min(amount, ${ALLOCATED}) as allocated`),
    ]);
    return selectPacked(rows);
  },
});
