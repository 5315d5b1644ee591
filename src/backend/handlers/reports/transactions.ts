/*
 * Answers the reports that list or sum the vouchers and payments of a period. The voucher lists
 * start from one query in date order with the party joined, pick their columns from it, and add
 * what is derived, such as a status or a profit, in memory. Profit and loss groups by type
 * instead, and the day book puts payments after its vouchers. Signs differ: the bill-wise report
 * turns returns negative, while the registers show amounts as billed, so rows of different reports
 * cannot simply be added up.
 */
import Joi from "joi";
import type { Knex } from "knex";
import {
  creditVoucherTypes,
  debitVoucherTypes,
  type PaymentType,
  paymentStatus,
  type VoucherType,
  voucherTypes,
} from "#shared/documents/voucherTypes.ts";
import type { DayRange } from "#shared/time/periods.ts";
import { subtractMoney } from "#shared/values/money.ts";
import { localDaySql, onLocalDays } from "../../db/localDays.ts";
import { costOf, revenueOf } from "../frame/queries/margin.ts";
import {
  inDateOrder,
  isOfType,
  paymentDate,
  payments,
  salesTypes,
  signed,
  voucherFields,
  vouchers,
  withParty,
  withPartyCategory,
} from "../frame/queries/sources.ts";
import { money, moneySum, number, selectRows, sql, text, when, whereChosen } from "../frame/queries/sql.ts";
import { periodReport } from "./periodReport.ts";

/**
 * The result is a query that has not run yet, so a caller can still narrow it or join more tables.
 */
const listed = (db: Knex, types: VoucherType[], days: DayRange | null) =>
  vouchers(db, types, days).modify(withParty).orderByRaw(inDateOrder);

/**
 * `amount` and `balance` must keep these names, because withStatus reads them from the row.
 */
const registerFields = {
  partyName: voucherFields.partyName,
  invNo: voucherFields.number,
  date: voucherFields.date,
  amount: voucherFields.total,
  balance: voucherFields.unpaid,
  dueDate: text("v.due_date"),
};

/**
 * What is paid is worked out as the total less the unpaid part: 1000 with a balance of 400 counts
 * as 600 paid. The difference only feeds the status and is not put on the row.
 */
function withStatus<Row extends { amount: number; balance: number }>(row: Row) {
  return { ...row, reportStatus: paymentStatus(row.amount, row.amount - row.balance) };
}

/**
 * Fixes the voucher type first and gives back the function that periodReport calls with the
 * database and the days.
 */
const register = (type: VoucherType) => async (db: Knex, days: DayRange | null) =>
  (await selectRows(listed(db, [type], days), registerFields)).map(withStatus);

export const getSalesSummary = periodReport({
  success: "Successfully Sales summary report",
  failure: "Error while fetching Sales summary report",
  read: register("sales_invoice"),
});

export const getPurchaseSummaryReport = periodReport({
  success: "Successfully Purchase summary report",
  failure: "Error while fetching Purchase summary report",
  announce: "purchase summary hitted",
  read: register("purchase_invoice"),
});

/** Amounts are as billed; `type` tells the returns and credit notes, which a total must subtract. */
export const getSaleSummaryCategoryWise = periodReport({
  success: "Successfully Sale Summary-Category Wise",
  failure: "Error while fetching Sale Summary-Category Wise",
  async read(db, days) {
    // The category is the party's, not that of the products on the bill, so a bill is never split
    // between categories.
    const rows = await selectRows(listed(db, salesTypes, days).modify(withPartyCategory), {
      ...registerFields,
      type: voucherFields.type,
      createdBy: sql<number | null>("v.created_by"),
      category: text("g.name"),
    });
    return rows.map(withStatus);
  },
});

export const getProfitAndLossReport = periodReport({
  success: "Successfully Profit And Loss Report",
  failure: "Error while fetching Profit and loss report",
  // Types are not set off against each other here, and the amounts carry no sign. A type without
  // vouchers in the period has no row.
  read: (db, days) =>
    selectRows(vouchers(db, voucherTypes, days).groupBy("v.type"), {
      type: voucherFields.type,
      amount: moneySum("v.grand_total"),
      // Cess is owed like GST, and would otherwise count as profit.
      tax_amount: moneySum(`${number("v.tax_total")} + ${number("v.cess_total")}`),
    }),
});

/** Returns and credit notes are negative. */
export const getBillWiseReport = periodReport({
  success: "Successfully billWise Report",
  failure: "Error while fetching billWise report",
  async read(db, days) {
    // All three amounts take the sign of the voucher, so a return of 100 that cost 80 gives -100
    // and -80, and a profit of -20.
    const bills = await selectRows(listed(db, salesTypes, days), {
      sale_total: money(signed(revenueOf("v"))),
      cost_total: money(signed(costOf("v"))),
      date: voucherFields.date,
      invNo: voucherFields.number,
      partyName: voucherFields.partyName,
      InvoiceVal: money(signed(voucherFields.total)),
    });
    return bills.map(({ sale_total, cost_total, ...invoice }) => {
      const profit = subtractMoney(sale_total, cost_total);
      // The percentage is of the cost, not of the sale: 120 sold at a cost of 100 gives 20. A cost
      // of 0 answers 0, since the division would give Infinity or NaN. On a return both sides are
      // negative, so the percentage stays positive.
      const profitPercentage = cost_total === 0 ? 0 : (profit / cost_total) * 100;
      return { sale_total, cost_total, profit, profitPercentage, ...invoice };
    });
  },
});

type DayBookType = VoucherType | PaymentType | "" | null;

/**
 * When a payment type is chosen no voucher matches it, and the list is empty.
 */
function dayBookVouchers(db: Knex, types: VoucherType[], days: DayRange | null, chosen: DayBookType) {
  // Money in and out is what was received on the voucher, not its total: a bill of 1000 with 300
  // received shows 300.
  return selectRows(listed(db, types, days).modify(whereChosen("v.type", chosen)), {
    srNo: voucherFields.number,
    createdAt: voucherFields.date,
    total: voucherFields.total,
    moneyIn: money(when(isOfType(debitVoucherTypes), voucherFields.received)),
    moneyOut: money(when(isOfType(creditVoucherTypes), voucherFields.received)),
    partyName: voucherFields.partyName,
    transactionType: voucherFields.type,
    balanceAmount: voucherFields.unpaid,
  });
}

function dayBookPayments(db: Knex, days: DayRange | null, chosen: DayBookType) {
  // The left join keeps a payment that has no party.
  const query = payments(db)
    .leftJoin("party as p", "p.id", "m.party_id")
    .modify(onLocalDays(paymentDate, days))
    .modify(whereChosen("m.type", chosen))
    .orderByRaw(`${localDaySql(paymentDate)}, m.id`);
  // The constant 0 gives payment rows the same balance column as voucher rows. `status` and
  // `paymentBalance` exist on payment rows only.
  return selectRows(query, {
    srNo: text("m.payment_number"),
    createdAt: text(paymentDate),
    total: money("m.amount"),
    moneyIn: money(when("m.type = 'payment_in'", "m.amount")),
    moneyOut: money(when("m.type = 'payment_out'", "m.amount")),
    partyName: text("p.name"),
    transactionType: sql<PaymentType>("m.type"),
    balanceAmount: sql<number>("0"),
    status: text("m.status"),
    paymentBalance: money("m.balance"),
  });
}

/** Money taken with a voucher shows twice: on the voucher's row and on its payment's. */
export const getDayBookReport = periodReport({
  success: "Successfully get Day Book Report",
  failure: "Error while fetching day book report",
  filters: { reportType: Joi.valid(...voucherTypes, "payment_in", "payment_out", "", null).required() },
  // The rows come in three blocks, each in date order of its own. The list as a whole is not
  // sorted by date.
  read: async (db, days, { reportType }: { reportType: DayBookType }) => [
    ...(await dayBookVouchers(db, debitVoucherTypes, days, reportType)),
    ...(await dayBookVouchers(db, creditVoucherTypes, days, reportType)),
    ...(await dayBookPayments(db, days, reportType)),
  ],
});
