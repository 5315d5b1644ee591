/*
 * Answers the dashboard's sales summary, its latest invoices, the row counts and the sales and
 * purchase blocks. The summary alone follows a chosen range; the others read the whole data. Sales
 * and purchase blocks go through one shared function and differ just in the voucher types they
 * pass, so a change to it alters both.
 */
import type { Knex } from "knex";
import { paymentStatus, type VoucherType } from "#shared/documents/voucherTypes.ts";
import type { VoucherItemRow } from "#shared/records/index.ts";
import { isChartedByDay, type PeriodBounds } from "#shared/time/periods.ts";
import { subtractMoney } from "#shared/values/money.ts";
import { rejectingOperation } from "../frame/operation.ts";
import { daysOf } from "../frame/queries/periods.ts";
import { voucherDay, voucherFields, voucherMonth, vouchers, withParty } from "../frame/queries/sources.ts";
import { count, moneySum, moneySumOrNull, selectRows, selectTotal, selectTotals, text } from "../frame/queries/sql.ts";

export const dashboardSaleSummaryChart = rejectingOperation({
  success: "Successfully getVoucherLogs",
  failure: "Error while fetching Sales summary chart",
  async run(bounds: PeriodBounds | undefined, { db }) {
    const days = daysOf(bounds);
    // A range short enough to chart by day gets daily points. A longer one, or no range at all, is
    // grouped by month.
    const bucket = days && isChartedByDay(days) ? voucherDay : voucherMonth;
    // An invoice on which nothing was received gives no point.
    const paidInvoices = vouchers(db, ["sales_invoice"], days).whereRaw(`${voucherFields.received} > 0`);
    // The outer count also takes unpaid invoices and credit notes, so it can be higher than the
    // counts of the points added up.
    return {
      getResult: await selectRows(paidInvoices.groupBy("group_day").orderBy("group_day"), {
        group_day: bucket,
        count,
        total_value: moneySum(voucherFields.received),
      }),
      count: await selectTotal(vouchers(db, ["sales_invoice", "credit_note"], days), count),
    };
  },
});

/**
 * The keys are the answers of paymentStatus; a status added there needs a label here.
 */
const shortStatus = { Paid: "Paid", "Partially Paid": "Partially", Unpaid: "Unpaid" } as const;

export const dashboardLatestTransaction = rejectingOperation({
  success: "Successfully Dashboardlatesttransaction",
  failure: "Error while fetching Lastest transaction",
  async run(_: unknown, { db }) {
    // The id settles the order of invoices with the same date, so the choice of ten does not vary
    // between calls.
    const latest = vouchers(db, ["sales_invoice"]).modify(withParty).orderByRaw("v.voucher_date desc, v.id desc");
    const invoices = await selectRows(latest.limit(10), {
      id: voucherFields.id,
      partyName: voucherFields.partyName,
      voucher_number: voucherFields.number,
      paid_amount: voucherFields.paid,
      grand_total: voucherFields.total,
      voucher_date: voucherFields.date,
      created_at: text("v.created_at"),
    });
    const ids = invoices.map(({ id }) => id);
    // One query fetches the items of all ten invoices, and they are shared out below in id order.
    // With no invoices the list of ids is empty, and Knex then matches no rows.
    const items = await db<VoucherItemRow>("voucher_item").whereIn("voucher_id", ids).orderBy("id");
    return invoices.map((invoice) => ({
      ...invoice,
      items: items.filter((item) => item.voucher_id === invoice.id),
      status: shortStatus[paymentStatus(invoice.grand_total, invoice.paid_amount)],
    }));
  },
});

export const fetchOverviewCounts = rejectingOperation({
  success: "Overview fetched successfully",
  failure: "Error while fetching dashboard overview",
  async run(_: unknown, { db }) {
    // Works for tables that have a queued_for_delete column. Subscriptions are counted without it
    // below, whatever their status.
    const liveRows = (table: string) => selectTotal(db(table).where("queued_for_delete", 0), count);
    return {
      vouchers: await liveRows("voucher"),
      catalog: await liveRows("catalog_product"),
      parties: await liveRows("party"),
      memberships: await selectTotal(db("subscription"), count),
    };
  },
});

async function overviewBlocks(db: Knex, invoiceType: VoucherType, returnType: VoucherType) {
  const invoices = await selectTotals(vouchers(db, [invoiceType]), {
    totalCount: count,
    totalAmount: moneySumOrNull("v.grand_total"),
    paidAmount: moneySumOrNull("v.paid_amount"),
  });
  const returns = await selectTotals(vouchers(db, [returnType]), {
    returnAmount: moneySumOrNull("v.grand_total"),
    returnCount: count,
  });
  // The unpaid amount comes from the invoices alone: 2000 invoiced and 1250 paid leave 750, and
  // returns stand beside it without being deducted.
  return { ...invoices, unpaidAmount: subtractMoney(invoices.totalAmount, invoices.paidAmount), ...returns };
}

export const salesOverviewBlocks = rejectingOperation({
  success: "Sale blocks data calculated successfully",
  failure: "Error while fetching sales overview block",
  run: (_: unknown, { db }) => overviewBlocks(db, "sales_invoice", "sales_return"),
});

export const purchaseOverviewBlocks = rejectingOperation({
  success: "Purchase blocks data calculated successfully",
  failure: "Error while fetching Purchase Blocks",
  run: (_: unknown, { db }) => overviewBlocks(db, "purchase_invoice", "purchase_return"),
});
