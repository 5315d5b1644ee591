import type { Knex } from "knex";
import type { VoucherType } from "#shared/voucherTypes.ts";
import { onLocalDays } from "../../db/localDays.ts";
import { rejectingOperation, valueOperation } from "../frame/operation.ts";
import { type Choice, choiceSchema } from "../frame/queries/arguments.ts";
import { isOfType, isTradedProduct, linesOfProduct, voucherDay } from "../frame/queries/sources.ts";
import { money, number, quantitySum, selectRows, selectTotal, sql, text } from "../frame/queries/sql.ts";
import { liveProducts, stockRows } from "../products/catalogue.ts";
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
  run: (_: unknown, { db }) =>
    selectRows(stockRows(db), {
      ...rateFields,
      unit: text("c.unit"),
      quantity: number("s.quantity"),
      total_cost: money("s.quantity * c.cost_price"),
    }),
});

export const getRateListReport = valueOperation({
  failure: "Error while fetching Rate list report",
  run: (_: unknown, { db }) => selectRows(liveProducts(db).whereRaw(isTradedProduct), rateFields),
});

const stockIn: VoucherType[] = ["purchase_invoice", "sales_return"];
const stockOut: VoucherType[] = ["sales_invoice", "purchase_return"];

/** A product's linesOfProduct, each with the net quantity that came in after it. */
function movements(db: Knex, productId: Choice): Knex.QueryBuilder {
  const later = `total(iif(${isOfType(stockIn)}, i.quantity, -i.quantity))
    over (order by ${voucherDay}, v.id, i.id rows between 1 following and unbounded following)`;
  return linesOfProduct(db, productId, [...stockIn, ...stockOut])
    .whereIn("i.product_id", liveProducts(db).where("c.id", productId).select("c.id"))
    .select("v.id", "v.voucher_date", "v.type", "i.id as line_id", "i.quantity", db.raw(`${later} as later`));
}

/** The stock after each line is worked back from today's. */
export const getStockDetailReport = periodReport({
  success: "Successfully Stock Detail Report",
  failure: "Error while fetching Stock Detail Report",
  filters: { productData: choiceSchema },
  async read(db, days, { productData }: { productData: Choice }) {
    const inStock = await selectTotal(stockRows(db).where("c.id", productData), quantitySum("s.quantity"));
    const query = db
      .from(movements(db, productData).as("v"))
      .modify(onLocalDays("v.voucher_date", days))
      .orderByRaw(`${voucherDay}, v.id, v.line_id`);
    return selectRows(query, {
      date: text("v.voucher_date"),
      qty: number("v.quantity"),
      type: sql<VoucherType>("v.type"),
      stock: sql<number>(`round(${inStock} - v.later, 6)`),
    });
  },
});
