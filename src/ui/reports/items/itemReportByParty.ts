/*
 * Defines a report of what was bought and sold of each item, which can be narrowed to a party and
 * a product category. The screen frame takes the rows from the slice, and the CSV records the
 * period and both filters.
 */
import type { ApiData } from "#ui/core/bridge.ts";
import { columnsOf } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { categoryFilter, partyFilter } from "../frame/filters.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { itemReportByParty } from "../slices.ts";

const { text, itemName, money, quantity } = columnsOf<ApiData<"getItemReportByParty">[number]>();

export default reportScreen({
  title: "Item Report By Party",
  ...rowsFrom(itemReportByParty),
  filters: { partyData: partyFilter, categoryData: categoryFilter("product") },
  columns: [
    itemName("ITEM NAME", "itemProduct", { csvHeader: "PRODUCT NAME" }),
    text("ITEM CODE", "itemCode", { csvHeader: "PRODUCT CODE" }),
    money("PURCHASE AMOUNT", "purchaseAmount"),
    quantity("PURCHASE QUANTITY", "purchaseQuantity", { unit: "purchaseUnit" }),
    money("SALES AMOUNT", "saleAmount"),
    quantity("SALES QUANTITY", "saleQuantity", { unit: "saleUnit" }),
  ],
  empty: "No Item Report By Party found.",
  csv: {
    baseName: "Item_report_by_party",
    // An unset or empty filter is written as "All", so the exported file still says that nothing
    // was narrowed.
    filterTexts: (choice) => [
      ...periodTexts(choice),
      `Party: ${choice.filters.partyData || "All"}`,
      `Category: ${choice.filters.categoryData || "All"}`,
    ],
  },
});
