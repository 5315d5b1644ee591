import { Group, Text } from "@mantine/core";
import type { ReactNode } from "react";
import { formatDate, formatDateTime, type StoredDate, toLocalTime } from "#shared/time/dates.ts";
import { type Amount, formatAmount, toNumber } from "#shared/values/money.ts";
import { PriceText } from "../figures/PriceText.tsx";

export type CellValue = string | number | null | undefined;

export interface FilterOption {
  value: string;
  label: string;
}

/** A control in the filter row. Each compares with the column's `value`. */
export type ColumnFilter =
  | { kind: "text"; placeholder?: string }
  /** Keeps the rows whose figure begins with the typed one. */
  | { kind: "beginning"; placeholder?: string }
  /** Keeps the rows whose value is one of those chosen. Without `options`, the values present are offered. */
  | { kind: "select"; placeholder?: string; options?: readonly FilterOption[] }
  /** Keeps the rows of one local day. */
  | { kind: "day"; placeholder?: string };

export interface Column<Row> {
  /** Translated when drawn. It also names the column in a sort, so it is unique within a table. */
  header: string;
  /** What the column is sorted, filtered and searched by; a column without it is none of these. */
  value?(row: Row): CellValue;
  /** What the column is sorted by instead, where its value reads otherwise than it runs. */
  sortKey?(row: Row): CellValue;
  /** How the cell is drawn; by default the value itself. */
  cell?(row: Row): ReactNode;
  align?: "left" | "center" | "right";
  width?: number | string;
  sortable?: boolean;
  filter?: ColumnFilter;
  /** The cell of the totals row, given every row that passes the filters. */
  footer?(rows: readonly Row[]): ReactNode;
}

type Extras<Row> = Partial<Column<Row>>;

/** The extras of a column that is filtered by a typed text, and of one that is filtered by a picked day. */
export const byText = { filter: { kind: "text" } } as const;
export const byDay = { filter: { kind: "day" } } as const;

export function textColumn<Row>(header: string, value: (row: Row) => CellValue, extras?: Extras<Row>): Column<Row> {
  return { header, value, ...extras };
}

/** A name, of which two lines are shown however long it is. */
export function nameColumn<Row>(header: string, name: (row: Row) => string | null, extras?: Extras<Row>): Column<Row> {
  const cell = (row: Row) => (
    <Text inherit lineClamp={2} miw={80} title={name(row) ?? undefined} style={{ overflowWrap: "anywhere" }}>
      {name(row) || "-"}
    </Text>
  );
  return textColumn(header, name, { cell, ...extras });
}

export function numberColumn<Row>(header: string, amount: (row: Row) => Amount, extras?: Extras<Row>): Column<Row> {
  return {
    header,
    align: "right",
    value: (row) => toNumber(amount(row)),
    cell: (row) => formatAmount(amount(row)),
    ...extras,
  };
}

export function moneyColumn<Row>(header: string, amount: (row: Row) => Amount, extras?: Extras<Row>): Column<Row> {
  return numberColumn(header, amount, { cell: (row) => <PriceText fixed price={amount(row)} />, ...extras });
}

export function dateColumn<Row>(header: string, date: (row: Row) => StoredDate, extras?: Extras<Row>): Column<Row> {
  return {
    header,
    width: 130,
    value: (row) => toLocalTime(date(row))?.valueOf(),
    cell: (row) => <span style={{ whiteSpace: "nowrap" }}>{formatDate(date(row)) || "-"}</span>,
    ...extras,
  };
}

export function dateTimeColumn<Row>(header: string, date: (row: Row) => StoredDate, extras?: Extras<Row>): Column<Row> {
  return dateColumn(header, date, { width: 180, cell: (row) => formatDateTime(date(row)) || "-", ...extras });
}

/** The last column of a list: the row's `IconButton`s. */
export function actionsColumn<Row>(buttons: (row: Row) => ReactNode, header = "Action"): Column<Row> {
  return {
    header,
    align: "right",
    width: 1,
    cell: (row) => (
      <Group gap={2} justify="flex-end" wrap="nowrap" my={-4}>
        {buttons(row)}
      </Group>
    ),
  };
}
