import type { Knex } from "knex";
import { USUAL_LOW_STOCK_LIMIT } from "#shared/records/catalogue.ts";
import type { StockFigures, TaxRow } from "#shared/records/index.ts";
import type { DayRange } from "#shared/time/periods.ts";
import { isFlagOnByDefault } from "#shared/values/flags.ts";
import { readSettings } from "../../db/appConfig.ts";
import { onLocalDays } from "../../db/localDays.ts";
import { costBy } from "../frame/queries/margin.ts";
import { isTradedProduct, lines } from "../frame/queries/sources.ts";
import { countWhere, money, moneySum, number, quantitySum, selectTotal, selectTotals } from "../frame/queries/sql.ts";

/** The products that are not marked for deletion, as `c`. */
export function liveProducts(db: Knex): Knex.QueryBuilder {
  return db("catalog_product as c").where("c.queued_for_delete", 0);
}

/** Their stock in each warehouse, as `s`. */
export function stockRows(db: Knex): Knex.QueryBuilder {
  return liveProducts(db).join("catalog_product_inventory as s", "s.product_id", "c.id");
}

/** Joins the rates of each product's tax as `t`. While GST is off there are none, since no tax comes back to the business. */
export async function withInputTax(db: Knex, taxes?: readonly TaxRow[]) {
  const { gst_enable } = await readSettings(db);
  const taxList = isFlagOnByDefault(gst_enable) ? (taxes ?? (await db<TaxRow>("tax"))) : [];
  const rates = `(select value ->> 'code' as code, value ->> 'rate' as tax_rate, value ->> 'cess_rate' as cess_rate
    from json_each(?) group by 1) as t`;
  return (query: Knex.QueryBuilder): void => {
    query.leftJoin(db.raw(rates, JSON.stringify(taxList)), "t.code", "c.tax_code");
  };
}

/** What the stock `s` of the product `c` cost. Goods that were sold before their purchase was entered are worth nothing. */
export const stockValue = money(`max(s.quantity, 0) * ${costBy("t", (name) => `c.${name}`)}`);

/** The products of the product list: no memberships, slots or combos. Any type but the two kinds means both. */
export function ordinaryCatalogue(db: Knex, type: unknown): Knex.QueryBuilder {
  const products = liveProducts(db).whereRaw(`${isTradedProduct} and c.sub_type is not 'combo'`);
  return type === "goods" || type === "service" ? products.where("c.type", type) : products;
}

/** The stock of the ordinary catalogue, and what was sold of it on invoices made on the given days. */
export async function stockFigures(
  db: Knex,
  { type, days = null, taxes }: { type: unknown; days?: DayRange | null; taxes?: readonly TaxRow[] },
): Promise<StockFigures> {
  const stock = db("catalog_product_inventory")
    .select("product_id", db.raw("total(quantity) as quantity"))
    .groupBy("product_id");
  const quantity = number("s.quantity");
  const stocked = ordinaryCatalogue(db, type)
    .leftJoin(stock.as("s"), "s.product_id", "c.id")
    .modify(await withInputTax(db, taxes));
  const figures = await selectTotals(stocked, {
    inventoryValue: moneySum(stockValue),
    totalStockQuantity: quantitySum(quantity),
    inStockQuantity: quantitySum(`max(${quantity}, 0)`),
    lowStockCount: countWhere(
      `${quantity} > 0 and ${quantity} <= coalesce(nullif(${number("c.low_stock_limit")}, 0), ${USUAL_LOW_STOCK_LIMIT})`,
    ),
    outOfStockCount: countWhere(`${quantity} <= 0 and c.type is not 'service'`),
  });
  const sold = lines(db, ["sales_invoice"])
    .modify(onLocalDays("v.created_at", days))
    .whereIn("i.product_id", ordinaryCatalogue(db, type).select("c.id"));
  const soldQty = await selectTotal(sold, quantitySum("i.quantity"));
  const handled = soldQty + figures.totalStockQuantity;
  return { ...figures, soldQty, salesRatio: handled > 0 ? (soldQty / handled) * 100 : 0 };
}
