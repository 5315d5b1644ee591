/*
 * Lists sales bills with their amounts, balances and status, and the total sold above them. The
 * saleSummary rows feed the figure, the table and the CSV.
 */
import type { ApiData } from "#ui/core/bridge.ts";
import { translate } from "#ui/i18n/index.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { statusColumn } from "../frame/statusColumn.tsx";
import { totalOf } from "../frame/totals.ts";
import { saleSummary } from "../slices.ts";

const { text, date, money } = columnsOf<ApiData<"getSalesSummary">[number]>();

/**
 * The invoice type is not a stored field but follows from the due date: a bill with one is
 * "credit", a bill without is "cash".
 */
export default reportScreen({
  title: "Sales Summary",
  ...rowsFrom(saleSummary),
  figures: [{ label: "Total Sales", value: (bills) => totalOf(bills, "amount"), color: "bySign", hasArrow: true }],
  columns: [
    date("DATE", "date"),
    text("Invoice No", "invNo", { csvHeader: "Inv NO." }),
    text("Party Name", "partyName", { csvHeader: "PARTY NAME" }),
    date("DATE DUE", "dueDate"),
    money("AMOUNT", "amount", { write: written.roundedOrNil }),
    money("BALANCE", "balance", { write: written.roundedOrNil }),
    text("INVOICE TYPE", (bill) => (bill.dueDate ? "credit" : "cash"), {
      // Just the displayed word is translated; the column's underlying value stays the plain
      // English one.
      cell: (bill) => translate(bill.dueDate ? "credit" : "cash"),
    }),
    statusColumn("STATUS"),
  ],
  empty: "No Sales Summary found.",
  csv: { baseName: "Sales_summary", filterTexts: periodTexts },
});
