/*
 * Defines the columns of the expenses table: how values are read from a row, displayed, and sorted
 * or filtered. The colours of the categories come from the caller, while the payment mode column
 * needs nothing from outside and is a constant.
 */
import { Badge, Text } from "@mantine/core";
import type { Expense } from "#shared/records/index.ts";
import {
  byDay,
  byText,
  type Column,
  dateColumn,
  moneyColumn,
  nameColumn,
  textColumn,
} from "#ui/core/kit/table/columns.tsx";
import { translate } from "#ui/i18n/index.ts";
import { expenseModes, formatExpenseDateTime, modeOf } from "./looks.ts";

/**
 * Exported because the page recognises the mode filter by this column's header. The value goes
 * through `modeOf`, so that it matches the values of the filter's options.
 */
export const modeColumn = textColumn<Expense>("Payment mode", (row) => modeOf(row.payment_mode).value, {
  width: 150,
  filter: { kind: "select", options: expenseModes },
  cell(row) {
    const { color, label } = modeOf(row.payment_mode);
    return (
      <Badge variant="filled" color={color}>
        {translate(label)}
      </Badge>
    );
  },
});

/**
 * A function, since the colours depend on the category names at hand. For the payee a typed name
 * comes before the recipient's.
 */
export const expenseColumns = (colorOf: (category: string) => string): Column<Expense>[] => [
  dateColumn<Expense>("Spent At", (row) => row.spent_at, {
    width: 175,
    ...byDay,
    cell: (row) => formatExpenseDateTime(row.spent_at),
  }),
  textColumn<Expense>("Category", (row) => row.category_name, {
    ...byText,
    // `colorOf` is called just for rows with a category; the others show a dash.
    cell: ({ category_name: name }) =>
      name ? (
        <Text inherit fw={500} tt="capitalize" lineClamp={2} c={colorOf(name)}>
          {name}
        </Text>
      ) : (
        "-"
      ),
  }),
  nameColumn<Expense>("Purpose", (row) => row.purpose, byText),
  nameColumn<Expense>("Payee", (row) => row.payee_name || row.recipient_name, byText),
  modeColumn,
  moneyColumn<Expense>("Amount", (row) => row.amount, { ...byText, width: 140 }),
];
