/*
 * Defines the price list of the catalogue, with the selling price of each item before and after
 * tax. It has no period, so its CSV carries no filter texts.
 */
import type { ApiData } from "#ui/core/bridge.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { rateListReport } from "../slices.ts";

/**
 * The added `mrp` makes it a condition that the rows of `rateListReport` carry this field beside
 * those of the API type.
 */
const { text, money } = columnsOf<ApiData<"getRateListReport">[number] & { mrp: number }>();

export default reportScreen({
  title: "Rate List Report",
  ...rowsFrom(rateListReport),
  isUndated: true,
  columns: [
    text("ITEM NAME", "name", { csvHeader: "Name", write: written.orBlank }),
    text("ITEM CODE", "code", { csvHeader: "Item Code", write: written.orBlank }),
    // The catalogue keeps no retail price of its own: it is the selling price with its tax.
    money("MRP", "mrp", { write: written.orBlank }),
    money("SELLING PRICE", "sale_price", { csvHeader: "Selling Price", write: written.orBlank }),
  ],
  empty: "No Rate List Report found.",
  csv: { baseName: "Rate_list_report" },
});
