/*
 * Sets up the purchase side of the GST reports: the rows are the slice's own, and the file's first
 * line is filled from `periodTexts`.
 */
import { periodTexts } from "../frame/csv.ts";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { gstPurchaseReport } from "../slices.ts";
import { invoiceLineColumns } from "./invoiceLines.ts";

export default reportScreen({
  title: "GST Purchase (With HSN)",
  ...rowsFrom(gstPurchaseReport),
  columns: invoiceLineColumns,
  empty: "No GST Purchase (With HSN) found.",
  csv: { baseName: "GST_purchase_report", filterTexts: periodTexts },
});
