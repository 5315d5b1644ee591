/*
 * Defines the list of stock held now, item by item, with its total value. The total sums
 * `total_cost`, the same field as the last column, so the figure agrees with the rows. Being
 * undated, the report offers no period and its CSV has no filter texts.
 */
import type { ApiData } from "#ui/core/bridge.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { totalOf } from "../frame/totals.ts";
import { stockSummary } from "../slices.ts";

const { text, money, quantity } = columnsOf<ApiData<"getStockSummary">[number]>();

export default reportScreen({
  title: "Stock Summary",
  ...rowsFrom(stockSummary),
  isUndated: true,
  figures: [{ label: "Total Stock Value", value: (items) => totalOf(items, "total_cost") }],
  hint: [{ message: "Stock is valued at its purchase price, without the GST that you get back" }],
  columns: [
    text("ITEM NAME", "name"),
    text("ITEM CODE", "code"),
    money("PURCHASE PRICE", "cost_price"),
    money("SELLING PRICE", "sale_price"),
    quantity("STOCK QUANTITY", "quantity", { unit: "unit", write: written.orZero }),
    text("UNIT", "unit"),
    money("STOCK VALUE", "total_cost"),
  ],
  csv: { baseName: "Stock_summary" },
});
