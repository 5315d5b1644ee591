/*
 * Defines the stock movements of one chosen product over a period. Unlike the reports built with
 * `rowsFrom`, it brings its own `useData`, because the query needs the product's id as well as the
 * dates.
 */
import { type StockLogEntry, stockReport } from "#ui/catalogue/index.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { type ChosenId, oneProductFilter } from "../frame/filters.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import type { Choice } from "../frame/report.ts";

/** The stock log is kept by the server, which sees the sales of every terminal. */
function useData({ bounds, filters: { id }, prompt }: Choice<{ id: ChosenId }>) {
  // Until a product is chosen, or while `prompt` is set, `skip` takes the place of the arguments
  // and no query is made.
  return useQuery(stockReport, id && !prompt ? { ...bounds, id } : skip);
}

const { text, date, quantity, voucherType } = columnsOf<StockLogEntry>();

export default reportScreen({
  title: "Stock Detail Report",
  filters: { id: oneProductFilter },
  useData,
  // The query already answers with a list of entries, so they serve as rows unchanged.
  rowsOf: (entries) => entries,
  columns: [
    date("DATE", "created_at"),
    voucherType("TRANSACTION TYPE", (entry) => entry.type || "Stock Adjustment", { write: written.orDash }),
    quantity("Qty", "quantity", { unit: "unit", csvHeader: "QTY", write: written.orZero }),
    text("REMARKS", "remarks"),
  ],
  empty: "No reports found for the selected product ",
  csv: {
    baseName: "Stock_detail_report",
    filterTexts: (choice) => [...periodTexts(choice), `Product: ${choice.filters.id}`],
  },
});
