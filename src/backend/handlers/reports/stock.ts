/*
 * Reports the stock and the prices of products. The summary and the rate list read the catalogue
 * directly, while the detail report rebuilds a history: stockToday gives the present count,
 * movements gives what came in after each line, and the difference is the stock right after that
 * line. Both halves must count lines by the same types and signs, so they share stockTypes,
 * movesGoods and cameIn.
 */
import type { Knex } from "knex";
import { creditVoucherTypes, debitVoucherTypes, type VoucherType } from "#shared/documents/voucherTypes.ts";
import type { Flag, TaxRow } from "#shared/records/index.ts";
import { onLocalDays } from "../../db/localDays.ts";
import { rejectingOperation, valueOperation } from "../frame/operation.ts";
import { type Choice, choiceSchema } from "../frame/queries/arguments.ts";
import { isOfType, isTradedProduct, linesOfProduct, voucherDay } from "../frame/queries/sources.ts";
import { number, quantitySum, selectRows, selectTotal, sql, text } from "../frame/queries/sql.ts";
import { liveProducts, stockRows, stockValue, withInputTax } from "../products/catalogue.ts";
import { periodReport } from "./periodReport.ts";

const rateFields = {
  name: text("c.name"),
  code: text("c.code"),
  sale_price: number("c.sale_price"),
  cost_price: number("c.cost_price"),
};

export const getStockSummary = rejectingOperation({
  success: "Successfully Stock summary report",
  failure: "Error while fetching Stock summary report",
  // withInputTax resolves to a query modifier, so it has to be awaited before the query can be
  // built.
  run: async (filter: { taxes?: readonly TaxRow[] } | undefined, { db }) =>
    selectRows(
      stockRows(db)
        .modify(await withInputTax(db, filter?.taxes))
        .orderBy("c.id"),
      { ...rateFields, unit: text("c.unit"), quantity: number("s.quantity"), total_cost: stockValue },
    ),
});

export const getRateListReport = valueOperation({
  failure: "Error while fetching Rate list report",
  run: (_: unknown, { db }) =>
    selectRows(liveProducts(db).whereRaw(isTradedProduct), {
      ...rateFields,
      tax_code: text("c.tax_code"),
      is_tax_included: sql<Flag | null>("c.is_tax_included"),
    }),
});

/** Goods go out exactly when the party is charged for them, and not for a service. */
const stockTypes = [...debitVoucherTypes, ...creditVoucherTypes];
/**
 * `is not` also holds for a null type, so a line without a type counts as goods; `<>` would drop
 * it.
 */
const movesGoods = "i.type is not 'service'";
/**
 * A line of 3 counts as 3 on a credit type and as -3 on a debit type.
 */
const cameIn = `iif(${isOfType(creditVoucherTypes)}, i.quantity, -i.quantity)`;

/** A product's lines, each with the net quantity that came in after it. */
function movements(db: Knex, productId: Choice): Knex.QueryBuilder {
  // The frame starts one row below the line, so a line's own quantity is not in its `later`. For
  // lines of +10, -3 and -2 it gives -5, -2 and 0; on the last line the frame is empty, where
  // total() gives 0 and sum() would give null. The ids settle the order within a day.
  const later = `total(${cameIn})
    over (order by ${voucherDay}, v.id, i.id rows between 1 following and unbounded following)`;
  return linesOfProduct(db, productId, stockTypes)
    .whereRaw(movesGoods)
    .whereIn("i.product_id", liveProducts(db).where("c.id", productId).select("c.id"))
    .select("v.id", "v.voucher_date", "v.type", "i.id as line_id", "i.quantity", db.raw(`${later} as later`));
}

/** The server counts the stock. This adds the vouchers that it has yet to get, and the deletions. */
async function stockToday(db: Knex, productId: Choice): Promise<number> {
  const counted = await selectTotal(stockRows(db).where("c.id", productId), quantitySum("s.quantity"));
  const queued = db("sync_queue").where("resource_type", "voucher").select("resource_id");
  const batched = db("sync_batch_item").where("type", "voucher").select("resource_id");
  const waiting = db("voucher as v")
    .join("voucher_item as i", "i.voucher_id", "v.id")
    .where("i.product_id", productId)
    .whereRaw(movesGoods)
    .whereIn("v.type", stockTypes)
    .whereIn("v.id", queued.union(batched));
  // A live voucher that was never synced gives 1 and is added; a deleted one that was synced gives
  // -1 and is taken back out. The other two cases give 0.
  const uncounted = "(v.queued_for_delete = 0) - (v.last_synced_at is not null)";
  return counted + (await selectTotal(waiting, quantitySum(`(${uncounted}) * ${cameIn}`)));
}

/** The stock after each line is worked back from today's. */
export const getStockDetailReport = periodReport({
  success: "Successfully Stock Detail Report",
  failure: "Error while fetching Stock Detail Report",
  filters: { productData: choiceSchema },
  async read(db, days, { productData }: { productData: Choice }) {
    const inStock = await stockToday(db, productData);
    // The days are applied outside the subquery. Inside it, the window would miss the lines after
    // the period and the stock would come out wrong. The alias `v` lets the same day expressions
    // work on the outer query.
    const query = db
      .from(movements(db, productData).as("v"))
      .modify(onLocalDays("v.voucher_date", days))
      .orderByRaw(`${voucherDay}, v.id, v.line_id`);
    // With 20 in stock today and -5 in `later`, the stock after the line was 25. Rounding removes
    // the traces of floating point sums.
    return selectRows(query, {
      date: text("v.voucher_date"),
      qty: number("v.quantity"),
      type: sql<VoucherType>("v.type"),
      stock: sql<number>(`round(${inStock} - v.later, 6)`),
    });
  },
});
