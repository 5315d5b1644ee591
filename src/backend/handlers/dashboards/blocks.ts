/** The blocks that compare a range with the one before it. Revenue is what was paid. */

import type { Knex } from "knex";
import { type DayRange, getPreviousRange, type PeriodBounds } from "#shared/time/periods.ts";
import { toFixed2 } from "#shared/values/money.ts";
import { rejectingOperation } from "../frame/operation.ts";
import { marginOf } from "../frame/queries/margin.ts";
import { calculateRatio, daysOf } from "../frame/queries/periods.ts";
import { salesTypes, voucherFields, vouchers, withParty } from "../frame/queries/sources.ts";
import {
  count,
  countDistinct,
  countWhere,
  moneySum,
  selectRows,
  selectTotal,
  selectTotals,
  sql,
} from "../frame/queries/sql.ts";

const { paid, unpaid, received } = voucherFields;

/**
 * Returns are not among these, so they lower neither revenue nor bill counts; getProfit reads
 * salesTypes to take them in.
 */
const invoices = (db: Knex, days: DayRange | null) => vouchers(db, ["sales_invoice"], days);

/**
 * Shared by the current and the previous range so that both are measured alike. An invoice on
 * which nothing was received is not counted as a bill.
 */
const takings = { salesAmount: moneySum(received), bills: countWhere(`${received} > 0`) };

/**
 * Without a range there is nothing before it, so the comparison is made with zeros.
 */
async function previousTakings(db: Knex, days: DayRange | null) {
  return days ? selectTotals(invoices(db, getPreviousRange(days)), takings) : { salesAmount: 0, bills: 0 };
}

/** The margin of an invoice counts as far as it is paid; that of a return is taken back in full. */
function getProfit(db: Knex, days: DayRange | null): Promise<number> {
  // An invoice of 1000 with 250 paid and a margin of 200 adds 0.25 * 200 = 50, while a return with
  // that margin takes off 200. The factor 1.0 keeps SQLite from dividing whole numbers to 0. An
  // invoice with no positive total has nothing to divide by and counts in full.
  const share = `case when v.type <> 'sales_invoice' then -1
    when v.grand_total > 0 then 1.0 * v.paid_amount / v.grand_total else 1 end`;
  return selectTotal(vouchers(db, salesTypes, days), moneySum(`(${share}) * ${marginOf("v")}`));
}

export const orderAndRevenue = rejectingOperation({
  success: "Order And Revenue successfully",
  failure: "Error while fetching Order And Revenue",
  async run(bounds: PeriodBounds | undefined, { db }) {
    const days = daysOf(bounds);
    const { bills: order, salesAmount: revenue } = await selectTotals(invoices(db, days), takings);
    const previous = await previousTakings(db, days);
    // With no orders the average is set to 0, since 0 / 0 would give NaN.
    const figures = {
      order,
      revenue,
      previousRevenue: previous.salesAmount,
      avgOrderValue: order === 0 ? 0 : toFixed2(revenue / order),
      orderRatio: toFixed2(calculateRatio(order, previous.bills)),
      revenueRatio: toFixed2(calculateRatio(revenue, previous.salesAmount)),
    };
    // The satisfies clause makes the inferred type a tuple of one element instead of an array of
    // any length.
    return [figures] satisfies [unknown];
  },
});

export const profitBlock = rejectingOperation({
  success: "Profit block successfully",
  failure: "Error while fetching Profit block",
  async run(bounds: PeriodBounds | undefined, { db }) {
    const days = daysOf(bounds);
    // An invoice with nothing left to pay falls in neither of the two added counts. One of 1000 is
    // unpaid at 0 and partial at 250.
    const current = await selectTotals(invoices(db, days), {
      ...takings,
      unpaidBills: countWhere(`${paid} = 0 and ${unpaid} > 0`),
      partialBills: countWhere(`${paid} > 0 and ${unpaid} > 0`),
    });
    const { bills: previousBills } = await previousTakings(db, days);
    const profit = await getProfit(db, days);
    const previousProfit = days ? await getProfit(db, getPreviousRange(days)) : 0;
    return {
      ...current,
      purchaseAmount: await selectTotal(vouchers(db, ["purchase_invoice"], days), moneySum("v.paid_amount")),
      profit,
      previousProfit,
      profitRatio: calculateRatio(profit, previousProfit),
      previousBills,
      billRatio: calculateRatio(current.bills, previousBills),
    };
  },
});

const PartyId = sql<number>("v.party_id");

/**
 * Gives one group for each party. Without the null check, sales that name no party would together
 * form one more customer.
 */
const salesByParty = (db: Knex, days: DayRange | null) =>
  vouchers(db, salesTypes, days).whereNotNull("v.party_id").groupBy("v.party_id");

/** Counts everybody who bought, and not new customers alone. */
export const newCustomerBlock = rejectingOperation({
  success: "New Customer fetched successfully",
  failure: "Error while fetching New Customer",
  async run(bounds: PeriodBounds | undefined, { db }) {
    const days = daysOf(bounds);
    const customers = await selectRows(salesByParty(db, days).modify(withParty), {
      PartyId,
      PartyName: voucherFields.partyName,
    });
    // The distinct count passes over null by itself, so invoices without a party need no filter
    // here.
    const previousCount = days ? await selectTotal(invoices(db, getPreviousRange(days)), countDistinct(PartyId)) : 0;
    return { customers, currentCount: customers.length, previousCount };
  },
});

export const repeatCustomerBlock = rejectingOperation({
  success: " Repeated Customer successfully",
  failure: "Error while fetching  Repeated Customer",
  // The limit of two applies to the vouchers of a party after grouping, so it has to be a having
  // clause and not a where clause.
  run: (bounds: PeriodBounds | undefined, { db }) =>
    selectRows(salesByParty(db, daysOf(bounds)).havingRaw(`${count} >= 2`), { PartyId, Count: count }),
});
