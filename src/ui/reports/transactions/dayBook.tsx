/*
 * Shows the day's vouchers and payments and, on request, the period's expenses in one table. The
 * book rows and the expenses are two separate reads, which useExpenseReport merges through
 * daybookRows. Expense rows then pass through the same columns and the same net amount as the
 * rest, set apart by their transactionType.
 */
import type { ApiArgs } from "#ui/core/bridge.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { expenseRows } from "#ui/expenses/index.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { typeFilter } from "../frame/filters.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { type Choice, readerOf } from "../frame/report.ts";
import { dayBookReport } from "../slices.ts";
import { type DaybookRow, daybookRows, netAmount } from "./figures.ts";
import { includeExpenses, useExpenseReport } from "./includeExpenses.tsx";

type Filters = { reportType: NonNullable<ApiArgs<"getDayBookReport">["reportType"]>; includeExpenses: boolean };

const useBooks = readerOf(dayBookReport);

/**
 * The book query gets the report type alone, so switching expenses on or off does not change its
 * filters. The full choice goes to useExpenseReport, which needs the switch.
 */
function useData(choice: Choice<Filters>) {
  const books = useBooks({ ...choice, filters: { reportType: choice.filters.reportType } });
  return useExpenseReport(books, expenseRows, choice, daybookRows);
}

/**
 * The empty string stands for no restriction, and the CSV writes it as "All".
 */
const types = typeFilter<Filters["reportType"]>([
  "",
  "sales_invoice",
  "sales_return",
  "credit_note",
  "quote",
  "purchase_order",
  "purchase_invoice",
  "purchase_return",
  "debit_note",
  "payment_in",
  "payment_out",
]);

const { text, date, money, tax, voucherType } = columnsOf<DaybookRow>();
const isExpense = (row: DaybookRow) => row.transactionType === "expense";
/**
 * Returns a cell renderer for one field, red on expense rows and in the default colour elsewhere.
 */
const redOnExpenses = (field: "total" | "moneyOut") => (row: DaybookRow) => (
  <PriceText fixed price={row[field]} c={isExpense(row) ? "red.8" : undefined} />
);
const moneyOut = redOnExpenses("moneyOut");

/**
 * The money-out cell shows "-" for zero or a missing amount, so the red renderer is called just
 * for real outflows.
 */
export default reportScreen<DaybookRow[], DaybookRow, Filters>({
  title: "Daybook Report",
  filters: { reportType: { ...types, survivesReset: true }, includeExpenses },
  useData,
  rowsOf: (rows) => rows,
  figures: [
    {
      label: "Net Amount",
      value: netAmount,
      color: (filters) => (filters.includeExpenses ? "red" : "bySign"),
      hasArrow: true,
    },
  ],
  columns: [
    date("DATE", "createdAt", { write: written.dayFirst }),
    text("Party Name", "partyName", { csvHeader: "PARTY NAME" }),
    voucherType("TRANSACTION TYPE", (row) => (isExpense(row) ? "Expense" : row.transactionType)),
    text("TRANSACTION NO.", "srNo"),
    money("TOTAL AMOUNT", "total", { cell: redOnExpenses("total"), write: written.twoDecimals }),
    tax("MONEY IN", "moneyIn"),
    tax("MONEY OUT", "moneyOut", { cell: (row) => (row.moneyOut ? moneyOut(row) : "-") }),
    tax("BALANCE AMOUNT", "balanceAmount", { write: written.roundedOrNil }),
  ],
  empty: "No DayBook Report found.",
  csv: {
    baseName: "Day_book_report",
    // Total Balance is money in less money out over the exported rows, the same value as the Net
    // Amount figure, and not a sum of the balance column.
    filterTexts: (choice, rows) => [
      `Type: ${choice.filters.reportType || "All"}`,
      ...periodTexts(choice),
      `Total Balance: ${netAmount(rows).toFixed(2)}`,
    ],
  },
});
