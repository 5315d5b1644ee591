/*
 * Presents the profit and loss statement as a short table of labelled amounts with three figures
 * above it. The book rows and the expense total are joined by profitStatement, then the currency
 * is added, and rowsOf turns the statement into table lines. The figures read the statement
 * itself, so they match the table.
 */
import { Text } from "@mantine/core";
import { useMemo } from "react";
import { selectCurrency } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { expenseTotal } from "#ui/expenses/index.ts";
import { translate } from "#ui/i18n/index.ts";
import { columnsOf } from "../frame/columns.tsx";
import { periodText } from "../frame/csv.ts";
import { FigureText } from "../frame/Figures.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { type Choice, readerOf } from "../frame/report.ts";
import { profitAndLoss } from "../slices.ts";
import { profitStatement } from "./figures.ts";
import { includeExpenses, useExpenseReport } from "./includeExpenses.tsx";

type Statement = ReturnType<typeof profitStatement> & { currency: string };
type Line = Statement["lines"][number] & { currency: string };
type Filters = { includeExpenses: boolean };

const useBooks = readerOf(profitAndLoss);

/**
 * Expenses come as a single total here, not as rows, because the statement needs just the sum.
 */
function useData(choice: Choice<Filters>) {
  const currency = useAppSelector(selectCurrency);
  const query = useExpenseReport(useBooks({ ...choice, filters: {} }), expenseTotal, choice, profitStatement);
  // The memo keeps the same object between renders until the statement or currency changes. While
  // there is no data yet, it stays undefined.
  return { ...query, data: useMemo(() => query.data && { ...query.data, currency }, [query.data, currency]) };
}

const { text, money } = columnsOf<Line>();

export default reportScreen<Statement, Line, Filters>({
  title: "Profit And Loss Report",
  filters: { includeExpenses },
  useData,
  // The currency is copied onto each line because csvValue sees one line and not the whole
  // statement.
  rowsOf: ({ lines, currency }) => lines.map((line) => ({ ...line, currency })),
  figures: [
    { label: "Total Money In:", value: ({ moneyIn }) => moneyIn, color: "green" },
    { label: "Total Money Out:", value: ({ moneyOut }) => moneyOut, color: "red" },
    { label: "Total Net Profit / Loss:", value: ({ netProfit }) => netProfit, color: "bySign" },
  ],
  columns: [
    text("PARTICULARS", "label", {
      sortable: false,
      cell: ({ label, isResult }) => (isResult ? <Text fw={700}>{translate(label)}</Text> : translate(label)),
    }),
    money("AMOUNT", "amount", {
      sortable: false,
      cell: ({ amount, isResult }) =>
        isResult ? (
          <Text fw={700}>
            <FigureText value={amount} color="bySign" hasArrow />
          </Text>
        ) : (
          <FigureText value={amount} />
        ),
      // With currency "INR", 1500 is written as "INR 1500.00" on the expense and net profit lines
      // and as "INR 1500" on the others.
      csvValue: ({ currency, amount, hasBothDecimals }) =>
        `${currency} ${hasBothDecimals ? amount.toFixed(2) : amount}`,
    }),
  ],
  subtext:
    "Purchases are all that was bought, also what is still in stock. Bill Wise Profit tells what the goods sold have earned. Expenses count only if they are included.",
  csv: { baseName: "Profit_and_Loss", filterTexts: (choice) => [periodText(choice)] },
});
