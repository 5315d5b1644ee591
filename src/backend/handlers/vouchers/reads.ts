/*
 * Answers the read requests for vouchers: lists with their summary, the vouchers a payment may
 * settle, overall totals and the dates of the current week. The queries start from `liveVouchers`,
 * apart from the lookup by id, which has to drop vouchers queued for deletion itself. A list
 * request runs through `matchingVouchers`, which holds the filters; order, paging and extra
 * columns are added afterwards, so the same filters can also serve the count.
 */
import Joi from "joi";
import type { Knex } from "knex";
import { type PaymentType, type VoucherType, voucherRules, voucherTypesWhere } from "#shared/documents/voucherTypes.ts";
import type { OpenVoucher, VoucherListRequest, VoucherListResult, VoucherRow } from "#shared/records/index.ts";
import { type PeriodBounds, periodDays } from "#shared/time/periods.ts";
import { isRecord } from "#shared/values/json.ts";
import { readText } from "#shared/values/texts.ts";
import { listOf } from "../../db/bulkRows.ts";
import { onLocalDays } from "../../db/localDays.ts";
import { operation, rejectingOperation } from "../frame/operation.ts";
import { selectPacked } from "../frame/queries/packed.ts";
import { daysOf } from "../frame/queries/periods.ts";
import { lookUp } from "../frame/queries/related.ts";
import { purchaseTypesWithOrders, salesTypesWithQuotes } from "../frame/queries/sources.ts";
import { count, selectTotal } from "../frame/queries/sql.ts";
import { listFilterFields, recordId } from "./commonFields.ts";
import { lightColumns, newestFirst, ofParty } from "./lists.ts";
import { applyActiveServiceInvoiceFilter, profitOf, summarisePeriod } from "./periodSummary.ts";
import { saveTexts } from "./saving.ts";
import { liveVouchers, withLines, withVoucherGraph } from "./voucherGraph.ts";

/**
 * Added to `lightColumns` for light rows; full rows are read with every column instead.
 */
const listedColumns = [
  "type",
  "voucher_number",
  "voucher_date",
  "grand_total",
  "paid_amount",
  "is_subscription",
  "is_service",
  "is_slot",
  "is_sample_data",
];

const lineCount = "(select count(*) from voucher_item where voucher_id = voucher.id) as line_count";

/**
 * `instr` takes the search as plain text, so "%" and "_" have no special meaning as they would in
 * `like`. The plus before `party_id` keeps SQLite from using an index on that column.
 */
const hasNumberOrParty = `(instr(lower(voucher_number), lower(:search))
  or +party_id in (select id from party where instr(match_key(name), match_key(:search))))`;

/**
 * Builds a new query at each call. That matters because knex builders are changed in place: the
 * list adds a limit to its own, and the count needs one without.
 */
function matchingVouchers(db: Knex, request: VoucherListRequest): Knex.QueryBuilder {
  const query = liveVouchers(db)
    .modify(ofParty(request.partyId))
    .modify(onLocalDays("voucher_date", daysOf(request)))
    .modify(applyActiveServiceInvoiceFilter(db, request));
  // Each filter is skipped when its field is empty. An empty `types` list is not skipped, though:
  // it matches nothing.
  if (request.id) query.where("id", request.id);
  const { types, search } = request;
  if (search) query.whereRaw(hasNumberOrParty, { search: readText(search) });
  // Found through the index of their types, a mixed list would be sorted whole for every page. The plus sets it aside.
  if (types && types.length > 1) query.whereRaw("+type in ?", [listOf(db, types)]);
  else if (types) query.whereIn("type", types);
  return query;
}

/**
 * `light` chooses between packed rows and full records with their related data. Line count and
 * profit are added to light rows alone.
 */
async function listVouchers(db: Knex, request: VoucherListRequest): Promise<VoucherListResult> {
  // Without `types`, the empty default makes `profitOf` count offers as 0, as in any mixed list.
  const { id, light, countLines, withProfit, types = [], page, rowsOnly } = request;
  const listed = matchingVouchers(db, request).modify(newestFirst(page));
  if (light && countLines) listed.select(db.raw(lineCount));
  if (light && withProfit) listed.select(db.raw(`${profitOf(types)} as profit`));
  // The count is worked out just for paged requests. The summary comes with the first page and is
  // left out at a later offset, for a single id or with `rowsOnly`, so scrolling on does not sum
  // the period again.
  return {
    data: light ? [] : await withVoucherGraph(db, await listed),
    rows: light ? await selectPacked(listed.select([...lightColumns(db), ...listedColumns])) : undefined,
    count: page && !rowsOnly ? await selectTotal(matchingVouchers(db, request), count) : undefined,
    summary: id || rowsOnly || page?.offset ? null : await summarisePeriod(db, request),
  };
}

/**
 * The `empty` rule treats whatever is not a record, such as null, as no request at all, and a
 * record as a request to be checked. Keys the schema does not name are let through.
 */
export const getSalesOrder = operation<VoucherListRequest | undefined, VoucherListResult>({
  schema: Joi.object({
    ...listFilterFields,
    type: Joi.string().allow("", null),
    types: Joi.array().items(Joi.string()),
    id: recordId,
    search: Joi.string().allow(""),
  })
    .unknown()
    .empty(Joi.any().custom((value, { error }) => (isRecord(value) ? error("any.invalid") : value))),
  success: "Successfully retrieved sales",
  failure: "Error while fetching sales!",
  logAs: "Error while fetching sales",
  // The default covers a call without a request, which lists everything.
  run: (request = {}, { db }) => listVouchers(db, request),
});

/** The service invoices of a period that have arrived here, to be compared with the server's list. */
export const getServiceVoucherIds = operation<PeriodBounds, number[]>({
  schema: Joi.object(listFilterFields).required(),
  success: "Successfully retrieved sales",
  failure: "Error while fetching sales!",
  // Returns ids alone, whatever the voucher's type, as long as it is marked as a service and its
  // local day lies in the period.
  run: (bounds, { db }) =>
    liveVouchers(db)
      .where("is_service", 1)
      .modify(onLocalDays("voucher_date", daysOf(bounds)))
      .pluck("id"),
});

/**
 * The presence of `ids` tells the two forms apart; the schema forbids it in the first.
 */
type OpenVoucherRequest =
  /** For a new payment: the party record, with the payment's type. */
  | { id: number; name: string | null; payment_type: PaymentType }
  /** For an edit: the vouchers settled so far come first, paid or not. */
  | { ids: number[]; party_id: number; payment_type?: PaymentType };

/**
 * Oldest first, with the id settling the order within a day. Without a payment type, vouchers of
 * every type are taken.
 */
function openVouchers(db: Knex, partyId: number, paymentType: PaymentType | undefined): Promise<VoucherRow[]> {
  const types = voucherTypesWhere((rule) => !paymentType || rule.settledBy === paymentType);
  // Both sides are rounded to two places, so a leftover of floating-point sums does not keep a
  // voucher open: 999.999 paid of 1000 counts as settled. A missing paid amount counts as 0.
  return liveVouchers(db)
    .where("party_id", partyId)
    .whereIn("type", types)
    .whereRaw("round(coalesce(paid_amount, 0), 2) < round(grand_total, 2)")
    .orderBy(["voucher_date", "id"]);
}

async function settledVouchers(db: Knex, ids: number[]): Promise<VoucherRow[]> {
  const voucherOf = await lookUp<VoucherRow>(db, "voucher", ids);
  // Keeps the order of the ids asked for and takes a repeated id once.
  return [...new Set(ids)].flatMap((id) => {
    const voucher = voucherOf(id);
    // An id without a row fails the request instead of quietly shortening the list, whereas a
    // voucher queued for deletion is just left out.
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
      // Any type other than "payment_in", even a missing one, is read as a payment out.
      const type = request.payment_type === "payment_in" ? "payment_in" : "payment_out";
      return withLines(db, await openVouchers(db, request.id, type));
    }
    const settled = await settledVouchers(db, request.ids);
    // Without a type in the request, the first settled voucher that is still live gives it. If
    // there is none, the type stays undefined and open vouchers of every type are offered.
    const paymentType = request.payment_type ?? (settled[0] && voucherRules[settled[0].type].settledBy);
    const open = await openVouchers(db, request.party_id, paymentType);
    // A partly paid voucher is both settled and open, so the open ones already asked for by id are
    // dropped to list it once.
    return withLines(db, [...settled, ...open.filter((voucher) => !request.ids.includes(voucher.id))]);
  },
});

/**
 * `total()` gives 0 over no rows, so a new database answers zeros and not null. Unpaid is the
 * difference of the two sums, rounded once at the end.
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
  // The reason itself is the message, with no general text in its place.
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
  // "start-week" is the sole period accepted; anything else rejects with the text that the tests
  // expect.
  async run(period: "start-week", { db }) {
    if (period !== "start-week") throw new Error("Time Interval , should be -  start-week");
    const week = onLocalDays("voucher_date", periodDays("current-week", "sunday"));
    const dates: string[] = await liveVouchers(db).modify(week).pluck("voucher_date");
    // `count` is the number of vouchers, while `getResult` lists each stored date once: three
    // vouchers with two different dates give a count of 3 and two entries.
    return { getResult: [...new Set(dates)].map((group_day) => ({ group_day })), count: dates.length };
  },
});
