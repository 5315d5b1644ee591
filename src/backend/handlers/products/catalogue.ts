import type { Knex } from "knex";
import type { StockFigures } from "#shared/records/index.ts";
import type { DayRange } from "#shared/time/periods.ts";
import { onLocalDays } from "../../db/localDays.ts";
import { isTradedProduct, lines } from "../frame/queries/sources.ts";
import { countWhere, moneySum, number, quantitySum, selectTotal, selectTotals } from "../frame/queries/sql.ts";

const LOW_STOCK_THRESHOLD = 5;

/** The products that are not marked for deletion, as `c`. */
export function liveProducts(db: Knex): Knex.QueryBuilder {
  return db("catalog_product as c").where("c.queued_for_delete", 0);
}

/** Their stock in each warehouse, as `s`. */
export function stockRows(db: Knex): Knex.QueryBuilder {
  return liveProducts(db).join("catalog_product_inventory as s", "s.product_id", "c.id");
}

/** The products of the product list: no memberships, slots or combos. Any type but the two kinds means both. */
export function ordinaryCatalogue(db: Knex, type: unknown): Knex.QueryBuilder {
  const products = liveProducts(db).whereRaw(`${isTradedProduct} and c.sub_type is not 'combo'`);
  return type === "goods" || type === "service" ? products.where("c.type", type) : products;
}

/** The stock of the ordinary catalogue, and what was sold of it on invoices made on the given days. */
export async function stockFigures(db: Knex, type: unknown, days: DayRange | null = null): Promise<StockFigures> {
  const stock = db("catalog_product_inventory")
    .select("product_id", db.raw("total(quantity) as quantity"))
    .groupBy("product_id");
  const quantity = number("s.quantity");
  const figures = await selectTotals(ordinaryCatalogue(db, type).leftJoin(stock.as("s"), "s.product_id", "c.id"), {
    inventoryValue: moneySum("s.quantity * c.cost_price"),
    totalStockQuantity: quantitySum(quantity),
    inStockQuantity: quantitySum(`max(${quantity}, 0)`),
    lowStockCount: countWhere(`${quantity} > 0 and ${quantity} <= ${LOW_STOCK_THRESHOLD}`),
    outOfStockCount: countWhere(`${quantity} <= 0 and c.type is not 'service'`),
  });
  const sold = lines(db, ["sales_invoice"])
    .modify(onLocalDays("v.created_at", days))
    .whereIn("i.product_id", ordinaryCatalogue(db, type).select("c.id"));
  const soldQty = await selectTotal(sold, quantitySum("i.quantity"));
  const handled = soldQty + figures.totalStockQuantity;
  return { ...figures, soldQty, salesRatio: handled > 0 ? (soldQty / handled) * 100 : 0 };
}
