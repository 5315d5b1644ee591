/*
 * Works out sales, return, profit and stock figures for products, and the invoices of a combo, by
 * summing stored rows in SQL on each call. Most handlers take a product id and start from
 * linesOfProduct, where the list of voucher types decides what counts. Queries that use
 * lineQuantity, lineRevenue or lineCost are passed through withProduct first. The operation
 * wrappers hold the schema and the messages, so each run function only builds its query and
 * returns the result.
 */
import Joi from "joi";
import type { Knex } from "knex";
import { type VoucherType, voucherTypes } from "#shared/documents/voucherTypes.ts";
import { operation, valueOperation } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";
import { lineCost, lineRevenue } from "../frame/queries/margin.ts";
import {
  lineQuantity,
  lines,
  linesOfProduct,
  salesTypes,
  signed,
  voucherDay,
  withProduct,
} from "../frame/queries/sources.ts";
import { count, moneySum, number, quantitySum, selectRows, selectTotal, sql } from "../frame/queries/sql.ts";
import { stockRows } from "./catalogue.ts";

/**
 * Takes a single voucher type and does not apply signed, so returns form a total of their own
 * instead of being taken off the sales.
 */
const quantityOn = (db: Knex, productId: number, type: VoucherType) =>
  selectTotal(linesOfProduct(db, productId, [type]).modify(withProduct), quantitySum(lineQuantity));

/**
 * Shared by the total and the chart, so both check the id and word their answers alike.
 */
const soldQuantity = {
  schema: idSchema,
  success: "Successfully getTotalSoldQuantity",
  failure: "An error occurred while calculating the sum of sold quantity",
  logAs: "Error while calculating the sum of sold quantity",
};

export const getProductTotalSoldQuantity = operation({
  ...soldQuantity,
  run: (productId: number, { db }) => quantityOn(db, productId, "sales_invoice"),
});

export const getProductTotalSoldQuantityChart = operation({
  ...soldQuantity,
  // Gives one row for each day that has sales, oldest first; days without any are absent, not
  // zero. The ungrouped product_id is well defined because all the lines belong to one product.
  run: (productId: number, { db }) =>
    selectRows(linesOfProduct(db, productId, ["sales_invoice"]).groupByRaw(voucherDay).orderByRaw(voucherDay), {
      product_id: sql<number>("i.product_id"),
      soldCount: quantitySum("i.quantity"),
      voucher_date: voucherDay,
    }),
});

export const getProductUnitsReturned = operation({
  schema: idSchema,
  success: "Successfully getTotalReturnQuantity",
  failure: "An error occurred while calculating the sum of return quantity",
  logAs: "Error while calculating the sum of return quantity",
  run: (productId: number, { db }) => quantityOn(db, productId, "sales_return"),
});

/** The product's share in the margins of its sales, less returns. */
export const getProductProfit = operation({
  schema: idSchema,
  success: "Successfully retrieved product profit",
  failure: "Error while fetching product profit",
  // The margin is taken line by line inside signed, so the sign covers revenue and cost together.
  // A sale at 100 that cost 60 adds 40, and its full return takes the 40 off again.
  run: (productId: number, { db }) =>
    selectTotal(
      linesOfProduct(db, productId, salesTypes).modify(withProduct),
      moneySum(signed(`${lineRevenue} - ${lineCost}`)),
    ),
});

export const getTotalQuantity = operation({
  success: "Successfully getTotalQuantity",
  failure: "An error occurred while calculating the sum of inventories quantity",
  logAs: "Error while fetching total quantity",
  // In SQLite sum gives null when there are no rows, where total would give 0, hence the nullable
  // type. Rounding to six places removes binary residue: 0.1 + 0.2 becomes 0.3.
  run: async (_: unknown, { db }) => ({
    totalQuantity: await selectTotal(stockRows(db), sql<number | null>("round(sum(s.quantity), 6)")),
  }),
});

/** Counts lines of every voucher type, not quantities. */
export const getLifeTimeSales = valueOperation({
  schema: idSchema,
  failure: "error in get life time sales",
  logAs: "life time error",
  run: (productId: number, { db }) => selectTotal(linesOfProduct(db, productId, voucherTypes), count),
});

/** Units sold per day, from the first sale to the last. */
export const unitPerday = valueOperation({
  schema: idSchema,
  failure: "Error in getting sales per day",
  // Both end days count, hence the + 1: 50 units from the 1st to the 10th span 9 + 1 days and give
  // 5 a day. It also keeps sales on a single day from dividing by zero. Without sales the dates
  // are null, and so is the quotient.
  run: (productId: number, { db }) =>
    selectTotal(
      linesOfProduct(db, productId, ["sales_invoice"]).modify(withProduct),
      number(`total(${lineQuantity}) / (julianday(max(${voucherDay})) - julianday(min(${voucherDay})) + 1)`),
    ),
});

/** The sales invoices, newest first, that have lines under a combo's code or name. */
export const getComboSales = operation({
  schema: Joi.object({ code: Joi.string().allow("").required(), name: Joi.string().allow("").required() }).required(),
  success: "Successfully retrieved sales",
  failure: "Error while fetching sales!",
  run({ code, name }: { code: string; name: string }, { db }) {
    // A blank code or name on a line becomes null, which equals nothing, so an empty search value
    // does not match lines that lack one. The column is written into the SQL and must stay a fixed
    // name; the searched values are bound, code first and then name. NOCASE ignores case for ASCII
    // letters only.
    const reads = (column: string) => `nullif(trim(i.${column}), '') = trim(?) collate nocase`;
    // Grouping by voucher gives one row per invoice, even if several of its lines match. The sums
    // below cover the matching lines alone, not the whole invoice. The id settles the order within
    // a day.
    const sold = lines(db, ["sales_invoice"])
      .modify(withProduct)
      .whereRaw(`(${reads("product_code")} or ${reads("product_name")})`, [code, name])
      .groupBy("v.id")
      .orderByRaw(`${voucherDay} desc, v.id desc`);
    return selectRows(sold, {
      id: sql<number>("v.id"),
      voucher_date: voucherDay,
      voucher_number: sql<string | null>("v.voucher_number"),
      partyName: sql<string | null>("(select name from party where id = v.party_id)"),
      totalQty: quantitySum("i.quantity"),
      salesAmount: moneySum("i.net_total"),
      profit: moneySum(`${lineRevenue} - ${lineCost}`),
    });
  },
});
