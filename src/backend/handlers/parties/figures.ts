/*
 * Reads the figures of parties: ledger, balance, transactions, sales and amounts still open. Most
 * operations take a party's id and narrow the shared voucher and payment queries to it; the
 * overview and the details report over all parties. Ledger, balance and details follow the rule in
 * balance.ts, while the summary and the open amounts start from the vouchers, so their figures can
 * differ for the same party. Nothing here writes.
 */
import type { Knex } from "knex";
import {
  creditVoucherTypes,
  debitVoucherTypes,
  type PaymentType,
  type VoucherType,
  voucherTypes,
} from "#shared/documents/voucherTypes.ts";
import type { PartyTransactionRow } from "#shared/records/index.ts";
import { localDay, toLocalTime } from "#shared/time/dates.ts";
import { roundPositiveMoney } from "#shared/values/money.ts";
import { operation, rejectingOperation, valueOperation } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";
import {
  advancedAmount,
  paymentDate,
  payments,
  purchaseTypesWithOrders,
  salesTypesWithQuotes,
  voucherDay,
  voucherFields,
  vouchers,
  withParty,
} from "../frame/queries/sources.ts";
import {
  count,
  money,
  moneySum,
  moneySumOrNull,
  selectRows,
  selectTotal,
  selectTotals,
  sql,
  text,
} from "../frame/queries/sql.ts";
import { outstandingByParty, outstandingFields, partyBalance, partyLedger } from "./balance.ts";

const DAY_MS = 86_400_000;

const vouchersOf = (db: Knex, partyId: number, types: VoucherType[]) =>
  vouchers(db, types).where("v.party_id", partyId);

const paymentsOf = (db: Knex, partyId: number) => payments(db).where("m.party_id", partyId);

export const getPartyLedger = operation({
  schema: idSchema,
  success: "Successfully Party Ledger Report",
  failure: "Error while fetching Party Ledger report",
  // Null days means all time. The rows do not include the opening balance, which partyBalance does
  // add.
  run: (partyId: number, { db }) => partyLedger(db, partyId, null),
});

export const getPartyBalance = operation({
  schema: idSchema,
  success: "Successfully fetched party balance",
  failure: "Error while fetching total balance amount",
  run: (partyId: number, { db }) => partyBalance(db, partyId),
});

/**
 * Fills a column that only the other list has, so that vouchers and payments come out in one
 * shape.
 */
const none = sql<null>("null");
const flag = sql<number | null>;

export const getPartyTransaction = operation({
  schema: idSchema,
  success: "Successfully getVoucherLogs",
  failure: "Error while fetching transaction to db!",
  logAs: "Error while fetching party transaction",
  async run(partyId: number, { db }): Promise<PartyTransactionRow[]> {
    const billed = await selectRows(vouchersOf(db, partyId, voucherTypes).modify(withParty), {
      voucherId: voucherFields.id,
      invoiceNumber: voucherFields.number,
      createdAt: text("v.created_at"),
      invoiceDate: voucherFields.date,
      total: voucherFields.total,
      mode: none,
      paymentId: none,
      isPaid: flag("v.is_paid"),
      partyName: voucherFields.partyName,
      voucherType: voucherFields.type,
      paid_amount: voucherFields.paid,
      is_closed: flag("v.is_closed"),
      paymentType: none,
      is_subscription: flag("v.is_subscription"),
      status: none,
    });
    // Only payments without a single allocation get a row of their own; one that is allocated in
    // part is left out.
    const unallocated = paymentsOf(db, partyId)
      .join("party as p", "p.id", "m.party_id")
      .whereRaw("not exists (select 1 from voucher_payment where payment_id = m.id)");
    const paid = await selectRows(unallocated, {
      voucherId: none,
      invoiceNumber: text("m.payment_number"),
      createdAt: text("m.created_at"),
      invoiceDate: paymentDate,
      total: money("m.amount"),
      mode: text("m.mode"),
      paymentId: sql<number>("m.id"),
      isPaid: none,
      partyName: text("p.name"),
      voucherType: sql<PaymentType>("m.type"),
      paid_amount: money("m.amount"),
      is_closed: none,
      paymentType: sql<PaymentType>("m.type"),
      is_subscription: none,
      // The stored one may be from before the payment was taken off its invoice.
      status: sql<"open">("'open'"),
    });
    // By the day of the books, then as entered. Stamps are UTC, with a T or a blank before the time.
    const stamped = [...billed, ...paid].map((row) => ({
      row,
      stamp: `${localDay(row.invoiceDate)} ${row.createdAt?.replace(" ", "T") ?? ""}`,
    }));
    // Newest first: a greater stamp gives 0 - 1 = -1 and moves up. Equal stamps give 0 and keep
    // their order, vouchers before payments. Stamps compare as text, so the T has to be put in
    // above: a blank sorts before T and would misplace rows of the same day.
    stamped.sort((a, b) => Number(a.stamp < b.stamp) - Number(a.stamp > b.stamp));
    return stamped.map(({ row }) => row);
  },
});

/** What is unpaid on the party's vouchers of the given types. */
const unpaidOn = (db: Knex, partyId: number, types: VoucherType[]) =>
  selectTotal(vouchersOf(db, partyId, types), moneySum(voucherFields.unpaid));

export const getPartySummary = operation({
  schema: idSchema,
  success: "Successfully getDashboardVoucher",
  failure: "Error while saving order to db!",
  logAs: "Error while fetching party summary",
  async run(partyId: number, { db }) {
    const to_collect = await unpaidOn(db, partyId, debitVoucherTypes);
    const to_pay = await unpaidOn(db, partyId, creditVoucherTypes);
    // The opening balance does not count here, unlike in partyBalance. With just one party, the
    // totals repeat the amounts and the counts are 1 or 0.
    return {
      to_collect,
      to_pay,
      total_to_collect: to_collect,
      total_to_pay: to_pay,
      to_collect_party_count: Number(to_collect > 0),
      to_pay_party_count: Number(to_pay > 0),
    };
  },
});

export const getPartySalesTotal = operation({
  schema: idSchema,
  success: "Successfully fetched party balance",
  failure: "Error while fetching total sales amount",
  logAs: "Error while fetching total party sales",
  run: (partyId: number, { db }) =>
    selectTotals(vouchersOf(db, partyId, ["sales_invoice"]), {
      totalSalesCount: count,
      overallTotal: moneySum("v.grand_total"),
    }),
});

export const getPartySalesChart = operation({
  schema: idSchema,
  success: "Successfully fetched total sales chart data",
  failure: "Error while fetching total sales chart data",
  // party_id needs no grouping, as the filter leaves one party. A day without sales has no row, so
  // the days can have gaps.
  run: (partyId: number, { db }) =>
    selectRows(vouchersOf(db, partyId, ["sales_invoice"]).groupByRaw(voucherDay).orderByRaw(voucherDay), {
      party_id: sql<number>("v.party_id"),
      voucher_date: voucherDay,
      salesCount: sql<number>("count(v.grand_total)"),
    }),
});

const unallocatedTotal = (db: Knex, partyId: number, type: PaymentType) =>
  selectTotal(paymentsOf(db, partyId).where("m.type", type), moneySum(advancedAmount));

/** What no payment has been allocated to, plus the money that went the other way and is allocated to nothing. */
async function openAmount(db: Knex, partyId: number, types: VoucherType[], advanced: number): Promise<number> {
  // SQLite's total gives 0 where nothing is allocated; sum would give null, and the voucher would
  // drop out of the amount. Payments marked for deletion no longer cover anything.
  const allocated = `(select total(a.amount) from voucher_payment a cross join payment m on m.id = a.payment_id
    where a.voucher_id = v.id and m.queued_for_delete = 0)`;
  const billed = await selectTotal(vouchersOf(db, partyId, types), moneySum(`${voucherFields.total} - ${allocated}`));
  // Vouchers of 300 and 200 with 100 allocated leave 400; with 50 advanced that makes 450.
  return roundPositiveMoney(billed + advanced);
}

export const toPayAndToCollectData = operation({
  schema: idSchema,
  success: "Successfully fetched party balance",
  failure: "Error while fetching total balance amount",
  logAs: "Error while fetching total party balance",
  async run(partyId: number, { db }) {
    // The advances cross over below: unallocated money that was paid out adds to what is to
    // collect, and money that came in adds to what is to pay.
    const advancedIn = await unallocatedTotal(db, partyId, "payment_in");
    const advancedOut = await unallocatedTotal(db, partyId, "payment_out");
    return {
      partyId,
      toCollect: await openAmount(db, partyId, debitVoucherTypes, advancedOut),
      toPay: await openAmount(db, partyId, creditVoucherTypes, advancedIn),
      advancedIn,
      advancedOut,
    };
  },
});

export const getPartyOverview = rejectingOperation({
  success: "Successfully Party overview dashboard",
  failure: "Error while fetching Lastest transaction",
  logAs: "Error while fetching party overview",
  async run(_: unknown, { db }) {
    // Shared by both queries. Without a grouping each gives a single row, even when there are no
    // vouchers, so both answers are arrays of one.
    const totals = { totalCount: count, paidAmount: moneySumOrNull("v.grand_total") };
    return {
      getSales: await selectRows(vouchers(db, salesTypesWithQuotes), totals),
      getPurchase: await selectRows(vouchers(db, purchaseTypesWithOrders), totals),
    };
  },
});

export const getPartyDetails = rejectingOperation({
  success: "Successfully Party Detail report",
  failure: "Error while fetching Party wise outstanding report",
  logAs: "Error while fetching party details",
  // A party with neither entries nor an opening balance is not listed, since outstandingByParty
  // joins only those with parts. One whose entries cancel out is listed with 0.
  run: (_: unknown, { db }) => selectRows(outstandingByParty(db, null), outstandingFields),
});

export const getLastOrderDate = valueOperation({
  schema: idSchema,
  failure: "Error while getting last date of party",
  async run(partyId: number, { db }) {
    // datetime brings stamps with a T and with a blank to one form, so that max picks the latest.
    const { orders, latest } = await selectTotals(vouchersOf(db, partyId, voucherTypes), {
      orders: count,
      latest: text("max(datetime(v.created_at))"),
    });
    if (orders === 0) return "No Orders Yet";
    // Counts full spans of 24 hours, not calendar days: 47 hours give 1, 23 give 0. When
    // toLocalTime gives nothing, now stands in for it, which ends as "Just now", as does a stamp
    // in the future.
    const days = Math.floor((Date.now() - (toLocalTime(latest)?.valueOf() ?? Date.now())) / DAY_MS);
    return days > 0 ? `${days} ${days === 1 ? "day" : "days"} ago` : "Just now";
  },
});
