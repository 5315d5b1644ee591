/*
 * Lists purchase bills with their due dates, amounts and open balances, and the total purchased
 * above them. The purchaseSummaryReport rows feed the figure, the table and the CSV alike.
 */
import type { ApiData } from "#ui/core/bridge.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { statusColumn } from "../frame/statusColumn.tsx";
import { totalOf } from "../frame/totals.ts";
import { purchaseSummaryReport } from "../slices.ts";

const { text, date, money } = columnsOf<ApiData<"getPurchaseSummaryReport">[number]>();

/**
 * The total sums the amount column, so it counts bills in full whether or not a balance is still
 * open. Balances are written to the CSV with two decimals.
 */
export default reportScreen({
  title: "Purchase Summary",
  ...rowsFrom(purchaseSummaryReport),
  figures: [{ label: "Total Purchase", value: (bills) => totalOf(bills, "amount"), color: "green", hasArrow: true }],
  columns: [
    date("DATE", "date", { write: written.dayFirst }),
    text("Invoice No", "invNo", { csvHeader: "Inv NO." }),
    text("Party Name", "partyName", { csvHeader: "PARTY NAME" }),
    date("DATE DUE", "dueDate", { write: written.dayFirst }),
    money("AMOUNT", "amount"),
    money("BALANCE", "balance", { write: written.twoDecimals }),
    statusColumn("STATUS"),
  ],
  empty: "No Purchase Summary found.",
  csv: { baseName: "Purchase_summary", filterTexts: periodTexts },
});
