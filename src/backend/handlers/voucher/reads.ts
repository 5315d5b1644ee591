/*
 * Answers the questions screens ask about stored vouchers: filtered lists, the vouchers a payment
 * can settle, paid and unpaid totals, and the dates used this week. A list builds its filter once,
 * in matching, and shares it between the rows and their count, so both speak of the same vouchers.
 * Vouchers queued for deletion are left out of every answer.
 */
import Joi from "joi";
import type { Knex } from "knex";
import { periodDays } from "#shared/periods.ts";
import type { LightVoucher, OpenVoucher, VoucherListRequest, VoucherListResult } from "#shared/records/index.ts";
import { isRecord } from "#shared/records.ts";
import { type PaymentType, type VoucherType, voucherRules, voucherTypesWhere } from "#shared/voucherTypes.ts";
import { onLocalDays } from "../../db/helpers/localDays.ts";
import { Voucher } from "../../db/models/index.ts";
import { operation, rejectingOperation } from "../../helpers/operation.ts";
import { daysOf } from "../../helpers/queries/periods.ts";
import { purchaseTypesWithOrders, salesTypesWithQuotes } from "../../helpers/queries/sources.ts";
import { listFilterFields, recordId } from "./commonFields.ts";
import { newestFirst, type Query, readLightRows } from "./lists.ts";
import { applyActiveServiceInvoiceFilter, summarisePeriod } from "./periodSummary.ts";
import { saveTexts } from "./saving.ts";
import { liveVouchers, withVoucherGraph } from "./voucherGraph.ts";

const lightColumns = [
  ...["type", "voucher_number", "voucher_date", "grand_total", "paid_amount"],
  ...["is_subscription", "is_service", "is_slot", "is_sample_data"],
] satisfies string[];

/**
 * Returns a function that adds conditions to whatever query it is given. Each field of the request
 * narrows the result further, and one left out adds nothing.
 */
function matching(request: VoucherListRequest) {
  return (query: Pick<Query, "whereRaw">): void => {
    const { id, partyId, types } = request;
    query.whereRaw("voucher.queued_for_delete = 0", []);
    if (id) query.whereRaw("voucher.id = ?", [id]);
    if (partyId) query.whereRaw("voucher.party_id = ?", [partyId]);
    // One placeholder per type, so two types give in (?, ?) and the values themselves are bound,
    // not written into the SQL.
    if (types) query.whereRaw(`voucher.type in (${types.map(() => "?").join(", ")})`, types);
    onLocalDays("voucher.voucher_date", daysOf(request))(query);
    applyActiveServiceInvoiceFilter(request)(query);
  };
}

/**
 * Gives either full vouchers in data or, for a light request, flat rows in rows with data empty.
 */
async function listVouchers(db: Knex, request: VoucherListRequest): Promise<VoucherListResult> {
  const { id, light, page } = request;
  const listed = (query: Query) => {
    matching(request)(query);
    newestFirst("voucher", page)(query);
  };
  // Counts with the filter alone. With the page's offset of, say, 20, the single row holding the
  // count would itself be skipped.
  const counted =
    page && (await db("voucher").modify(matching(request)).first<{ count: number }>(db.raw("count(*) as count")));
  // The summary comes with the first page or an unpaged list; a later page or a single voucher
  // gets null, which saves computing it again.
  return {
    data: light ? [] : await withVoucherGraph(Voucher.query(db).modify(listed)),
    rows: light ? await readLightRows<LightVoucher>(db, "voucher", listed, lightColumns) : undefined,
    count: counted?.count,
    summary: id || page?.offset ? null : await summarisePeriod(db, request),
  };
}

export const getSalesOrder = operation<VoucherListRequest | undefined, VoucherListResult>({
  schema: Joi.object({
    ...listFilterFields,
    type: Joi.string().allow("", null),
    types: Joi.array().items(Joi.string()),
    id: recordId,
  })
    .unknown()
    .empty(Joi.any().custom((value, { error }) => (isRecord(value) ? error("any.invalid") : value))),
  success: "Successfully retrieved sales",
  failure: "Error while fetching sales!",
  logAs: "Error while fetching sales",
  // The schema's empty rule turns anything that is not a record into undefined, and the default
  // then makes it a request without filters.
  run: (request = {}, { db }) => listVouchers(db, request),
});

type OpenVoucherRequest =
  /** For a new payment: the party record, with the payment's type. */
  | { id: number; name: string | null; payment_type: PaymentType }
  /** For an edit: the vouchers settled so far come first, paid or not. */
  | { ids: number[]; party_id: number; payment_type?: PaymentType };

function withLines(db: Knex) {
  return Voucher.query(db).withGraphFetched({ items: true, charges: true });
}

function openVouchers(db: Knex, partyId: number, paymentType: PaymentType | undefined) {
  // Without a payment type no kind of voucher is ruled out here.
  const types = voucherTypesWhere((rule) => !paymentType || rule.settledBy === paymentType);
  // Both sides are rounded to two decimals, so a remainder below a paisa does not keep a voucher
  // open: 99.996 paid of 100 counts as settled. A null paid amount counts as 0.
  return withLines(db)
    .where({ party_id: partyId, queued_for_delete: 0 })
    .whereIn("type", types)
    .whereRaw("round(coalesce(paid_amount, 0), 2) < round(grand_total, 2)")
    .orderBy(["voucher_date", "id"])
    .castTo<OpenVoucher[]>();
}

/**
 * Follows the order of the ids and drops repeats, so 7, 3, 7 gives voucher 7 and then 3. An id
 * that does not exist fails the whole request, while a voucher queued for deletion is quietly left
 * out.
 */
async function settledVouchers(db: Knex, ids: number[]): Promise<OpenVoucher[]> {
  const stored = await withLines(db).findByIds(ids).castTo<OpenVoucher[]>();
  return [...new Set(ids)].flatMap((id) => {
    const voucher = stored.find((candidate) => candidate.id === id);
    if (!voucher) throw new Error(`Voucher ${id} was not found`);
    return voucher.queued_for_delete ? [] : [voucher];
  });
}

/** The vouchers of a party that a payment can settle, oldest first. */
export const fetchSalesByParty = operation<OpenVoucherRequest, OpenVoucher[]>({
  schema: Joi.alternatives(
    Joi.object({ ids: Joi.array().items(recordId).required(), party_id: recordId.required() }).unknown(),
    Joi.object({ id: recordId.required(), name: Joi.any().required(), ids: Joi.forbidden() }).unknown(),
  ).required(),
  success: "Successfully retrieved sales with party",
  failure: saveTexts.failure,
  logAs: "Error while retrieving sales with party",
  async run(request, { db }) {
    if (!("ids" in request)) {
      // Anything but payment_in, a missing type included, is taken as payment_out.
      return openVouchers(db, request.id, request.payment_type === "payment_in" ? "payment_in" : "payment_out");
    }
    const settled = await settledVouchers(db, request.ids);
    // Without a type in the request, the first settled voucher decides it. If none is left, the
    // type stays undefined and open vouchers of every kind are offered.
    const paymentType = request.payment_type ?? (settled[0] && voucherRules[settled[0].type].settledBy);
    const open = await openVouchers(db, request.party_id, paymentType);
    // A voucher this payment settled only in part is also still open; without the filter it would
    // appear twice.
    return [...settled, ...open.filter((voucher) => !request.ids.includes(voucher.id))];
  },
});

/**
 * Uses total rather than sum, because total gives 0 instead of null when no voucher matches. The
 * difference is rounded after the subtraction, so rounding errors of single vouchers do not add
 * up.
 */
function paidAndUnpaid(db: Knex, types: VoucherType[]) {
  return liveVouchers(db)
    .whereIn("type", types)
    .first<{ paid: number; unpaid: number; count: number }>(
      db.raw(`round(total(paid_amount), 2) as paid, round(total(grand_total) - total(paid_amount), 2) as unpaid,
        count(*) as count`),
    );
}

export const getTotalAmount = rejectingOperation({
  success: "Successfully getSales",
  failure: (reason) => reason,
  logAs: "Error while fetching total amount",
  async run(_: undefined, { db }) {
    const sales = await paidAndUnpaid(db, salesTypesWithQuotes);
    const purchases = await paidAndUnpaid(db, purchaseTypesWithOrders);
    return {
      getSalesPaidAmount: sales.paid,
      getSalesUnPaidAmount: sales.unpaid,
      overallSales: sales.count,
      getPurchasePaidAmount: purchases.paid,
      getPurchaseUnPaidAmount: purchases.unpaid,
      overallPurchase: purchases.count,
    };
  },
});

export const getVoucherDate = rejectingOperation({
  success: "Successfully getVoucherLogs",
  failure: (reason) => reason,
  logAs: "Error while fetching voucher dates",
  async run(period: "start-week", { db }) {
    // The type is not checked at run time, so any other period is refused here.
    if (period !== "start-week") throw new Error("Time Interval , should be -  start-week");
    const week = onLocalDays("voucher_date", periodDays("current-week", "sunday"));
    const dates: string[] = await liveVouchers(db).modify(week).pluck("voucher_date");
    // Each date is listed once, but count is the number of vouchers: three vouchers on two dates
    // give two entries and a count of 3.
    return { getResult: [...new Set(dates)].map((group_day) => ({ group_day })), count: dates.length };
  },
});
