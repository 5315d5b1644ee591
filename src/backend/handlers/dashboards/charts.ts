/** Charts over time. Counts and averages take every voucher of their side; sums are net turnover. */
import Joi from "joi";
import type { Knex } from "knex";
import { type VoucherType, voucherTypes } from "#shared/documents/voucherTypes.ts";
import { localDay } from "#shared/time/dates.ts";
import type { DayRange } from "#shared/time/periods.ts";
import { rejectingOperation } from "../frame/operation.ts";
import { anyPeriod, daysOf, longPeriod, shortPeriod, todayPeriod, weeksAndMonths } from "../frame/queries/periods.ts";
import {
  purchaseTypes,
  purchaseTypesWithOrders,
  salesTypes,
  salesTypesWithQuotes,
  signed,
  voucherDay,
  voucherMonth,
  vouchers,
} from "../frame/queries/sources.ts";
import { type Columns, count, money, moneySum, type Sql, selectRows, sql } from "../frame/queries/sql.ts";

/**
 * SQLite's total gives a floating-point number, so the division keeps its fraction. Vouchers of
 * 1000 and 500 average 750.
 */
const average_value = money(`total(v.grand_total) / ${count}`);
/**
 * Goes through signed, unlike the average above, so that returns reduce the sum.
 */
const total_value = moneySum(signed("v.grand_total"));

/**
 * A day or month without vouchers yields no point, so whoever draws the chart has to fill the
 * gaps. The bucket is named group_day even when it holds a month.
 */
function points<Fields extends Columns>(query: Knex.QueryBuilder, fields: Fields, bucket = voucherDay) {
  return selectRows(query.groupBy("group_day").orderBy("group_day"), { group_day: bucket, ...fields });
}

interface Chart<Fields> {
  success: string;
  failure: string;
  logAs?: string;
  /**
   * Turns the name of a period into its days, or null where it sets no range.
   */
  periods(period: string): DayRange | null;
  types: VoucherType[];
  /** The SQL that puts a voucher in its point of the chart; by default there is one for each day. */
  bucket?(period: string): Sql<string>;
  fields: Fields;
}

/**
 * Builds an operation from a description: the texts go to the operation as they are, the rest
 * shapes the query. Being generic over the fields, it keeps their types in the answer.
 */
function chart<Fields extends Columns>({ periods, types, bucket, fields, ...texts }: Chart<Fields>) {
  return rejectingOperation({
    ...texts,
    // A chart without a bucket passes undefined here, which makes points fall back to its default
    // of one point for each day.
    run: (period: string, { db }) => points(vouchers(db, types, periods(period)), fields, bucket?.(period)),
  });
}

export const averagePurchaseChart = chart({
  success: "Successfully Average Purchase amount",
  failure: "Error while fetching Average Purchase amount",
  periods: longPeriod,
  types: purchaseTypesWithOrders,
  // Periods listed in weeksAndMonths are drawn by day, and other periods by month, which keeps the
  // number of points down.
  bucket: (period) => (weeksAndMonths.includes(period) ? voucherDay : voucherMonth),
  fields: { count, average_value },
});

export const averageSalesChart = chart({
  success: "Successfully Average Sales amount",
  failure: "Error while fetching Average Sales amount",
  periods: shortPeriod,
  types: salesTypesWithQuotes,
  fields: { count, average_value },
});

export const numOfSalesCountChart = chart({
  success: "Successfully Num of Sales count",
  failure: "Error while fetching Num of Sales count",
  logAs: "Error while fetching no of Sales count",
  periods: shortPeriod,
  types: salesTypesWithQuotes,
  fields: { count },
});

export const numberOfPurchaseChart = chart({
  success: "Successfully Num of purchase ",
  failure: "Error while fetching Num of purchase ",
  logAs: "Error while fetching Num of purchase",
  periods: shortPeriod,
  types: purchaseTypesWithOrders,
  fields: { count },
});

export const salesTaxChart = chart({
  success: "Successfully  Sales tax chart",
  failure: "Error while fetching Sales tax chart",
  periods: shortPeriod,
  types: salesTypesWithQuotes,
  fields: { count, taxTotal: moneySum(signed("v.tax_total")) },
});

export const dashboardDailyChart = chart({
  success: "Successfully getVoucherTodayLogs",
  failure: "Error while fetching Daily chart",
  periods: todayPeriod,
  types: voucherTypes,
  fields: { count, total_value },
});

/**
 * The two series are grouped separately. A day with sales but no purchases appears in getSales
 * alone, so they must be matched by group_day and not by position.
 */
export const dashboardProfitAndLossChart = rejectingOperation({
  success: "Successfully getSales and getPurchase",
  failure: "Error while fetching Profit and loss chart",
  run: async (period: string, { db }) => ({
    getSales: await points(vouchers(db, salesTypes, anyPeriod(period)), { total_value }),
    getPurchase: await points(vouchers(db, purchaseTypes, anyPeriod(period)), { total_value }),
  }),
});

export const hourlySalesChart = rejectingOperation({
  schema: Joi.alternatives(Joi.string(), Joi.date()).required(),
  success: "Successfully Hourly Sales amount",
  failure: "Error while fetching Hourly Sales amount",
  run(date: string | Date, { db }) {
    // A Date is an instant and is first turned into its local day; text is taken as the day
    // itself.
    const day = date instanceof Date ? localDay(date) : date;
    // A date of ten characters has no time and goes to hour 00. SQLite would read it as midnight
    // UTC and shift it: at five and a half hours ahead it would land in hour 05.
    const group_hour = sql<string>(
      "iif(length(v.voucher_date) = 10, '00', strftime('%H', v.voucher_date, 'localtime'))",
    );
    // The same day at both ends makes a range of one day.
    const ofDay = vouchers(db, salesTypesWithQuotes, daysOf({ startDate: day, endDate: day }));
    return selectRows(ofDay.groupBy("group_hour").orderBy("group_hour"), { group_hour, count, total_value });
  },
});
