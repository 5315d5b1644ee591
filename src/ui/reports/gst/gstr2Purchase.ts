/*
 * Defines the purchase-side GST report, built on the columns in returnLines.ts with one of them
 * exchanged. The user can narrow it by voucher type, and the CSV names that type ahead of the
 * period.
 */
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { stateName } from "#shared/gst/states.ts";
import { periodTexts } from "../frame/csv.ts";
import { typeFilter } from "../frame/filters.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { gstr2PurchaseReport } from "../slices.ts";
import { lineHead, type ReturnLine, returnLineColumns } from "./returnLines.ts";

/**
 * A copy, so the shared column stays as it is for other reports. The exchange below finds the
 * original by identity, which works because `returnLineColumns` holds the very object that
 * `lineHead.state` names.
 */
const stateOrBlank = { ...lineHead.state, csvValue: (line: ReturnLine) => stateName(line.place_of_supply) };

export default reportScreen({
  title: "GSTR-2 (Purchase)",
  ...rowsFrom(gstr2PurchaseReport),
  filters: { reportType: typeFilter<VoucherType>(["purchase_invoice", "purchase_return", "debit_note"]) },
  columns: returnLineColumns.map((column) => (column === lineHead.state ? stateOrBlank : column)),
  empty: "No Purchase Summary found.",
  csv: {
    baseName: "GSTR-2_purchase_report",
    filterTexts: (choice) => [`Type: ${choice.filters.reportType}`, ...periodTexts(choice)],
  },
});
