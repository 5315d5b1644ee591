/*
 * Sets up the sales side of the GST reports, with the same invoice line columns as the purchase
 * side but its own slice and file name.
 */
import { periodTexts } from "../frame/csv.ts";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { gstSalesReport } from "../slices.ts";
import { invoiceLineColumns } from "./invoiceLines.ts";

export default reportScreen({
  title: "GST Sales (With HSN)",
  ...rowsFrom(gstSalesReport),
  columns: invoiceLineColumns,
  empty: "No GST Sales (With HSN) found.",
  csv: { baseName: "GST_sales_report", filterTexts: periodTexts },
});
