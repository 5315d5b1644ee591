/*
 * Defines a report that sets the purchased quantity of each product beside the sold one. The rows
 * feed both the table and the two figures, which sum the same fields that the quantity columns
 * show.
 */
import type { ApiData } from "#ui/core/bridge.ts";
import { columnsOf } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { categoryFilter } from "../frame/filters.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { quantityOf } from "../frame/totals.ts";
import { itemSaleAndPurchaseReport } from "../slices.ts";

const { text, itemName, quantity } = columnsOf<ApiData<"getItemsalesPurchaseSummaryReport">[number]>();

export default reportScreen({
  title: "Item Sales and Purchase Summary",
  ...rowsFrom(itemSaleAndPurchaseReport),
  filters: { categoryData: categoryFilter("product") },
  figures: [
    {
      label: "Total Purchase Quantity",
      // Quantities are added with `quantityOf`, where the money totals of other reports use
      // `totalOf`. `isPlain` is set because the sum is a quantity and not an amount of money.
      value: (items) => quantityOf(items, "purchaseQuantity"),
      isPlain: true,
      color: "green",
    },
    { label: "Total Sales Quantity", value: (items) => quantityOf(items, "saleQuantity"), isPlain: true, color: "red" },
  ],
  columns: [
    itemName("PRODUCT NAME", "product_Name", { csvHeader: "PRODUCT NAME." }),
    text("PRODUCT CODE", "product_code"),
    quantity("PURCHASE QUANTITY", "purchaseQuantity", { unit: "unit" }),
    quantity("SALES QUANTITY", "saleQuantity", { unit: "unit" }),
  ],
  empty: "No Item Sales and Purchase Summary found.",
  csv: { baseName: "Item_sale_purchase_summary", filterTexts: periodTexts },
});
