import { View } from "@react-pdf/renderer";
import type { ReactNode } from "react";
import { amountFontSize } from "../model/format.ts";
import { bold, row, type Style } from "./styles.ts";
import { Lines, type TextLine } from "./text.tsx";

export interface Column<Row> {
  key: string;
  head: string;
  /** The column's share of the table's width. */
  weight: number;
  /** Right unless given. */
  align?: "left" | "center";
  cell: (row: Row) => TextLine[];
}

export interface TableLook {
  head: Style;
  cell: Style;
  headCell?: Style;
  /** The rule between two cells of a row. */
  divider?: string;
  row?: (position: number, isLast: boolean) => Style;
}

export interface Grid<Row> {
  columns: Column<Row>[];
  look: TableLook;
}

/** A figure in a cell, at the size that its length allows. */
export function figure(text: string, value: number): TextLine {
  return [text, { fontSize: amountFontSize(value) }];
}

interface TableRowProps<Row> {
  grid: Grid<Row>;
  cells: (column: Column<Row>) => TextLine[];
  style?: Style;
  cellStyle?: (column: Column<Row>) => Style | undefined;
  fixed?: boolean;
}

function TableRow<Row>({ grid: { columns, look }, cells, style, cellStyle, fixed = false }: TableRowProps<Row>) {
  const total = columns.reduce((weights, column) => weights + column.weight, 0);
  return (
    <View wrap={false} fixed={fixed} style={{ ...row, ...style }}>
      {columns.map((column, index) => (
        <Lines
          key={column.key}
          lines={cells(column)}
          style={{
            width: `${(100 * column.weight) / total}%`,
            textAlign: column.align ?? "right",
            ...(look.divider && index > 0 && { borderLeft: look.divider }),
            ...look.cell,
            ...cellStyle?.(column),
          }}
        />
      ))}
    </View>
  );
}

interface FootRowProps<Row> extends Omit<TableRowProps<Row>, "cells" | "fixed"> {
  /** By column key; the other cells stay empty. */
  cells: Record<string, TextLine | { lines: TextLine[] }>;
}

export function FootRow<Row>({ cells, ...props }: FootRowProps<Row>) {
  const linesOf = (cell: (typeof cells)[string] = "") =>
    typeof cell === "object" && "lines" in cell ? cell.lines : [cell];
  return <TableRow {...props} cells={({ key }) => linesOf(cells[key])} />;
}

interface TableProps<Row> {
  grid: Grid<Row>;
  rows: Row[];
  style?: Style;
  /** Foot rows. They stay on the page of the last row. */
  children?: ReactNode;
}

/** The head row repeats on every page that the table reaches, and no row is split. */
export function Table<Row extends { serial: number }>({ grid, rows, style, children }: TableProps<Row>) {
  const { look } = grid;
  const drawn = rows.map((item, position) => (
    <TableRow
      key={item.serial}
      grid={grid}
      cells={(column) => column.cell(item)}
      style={look.row?.(position, position === rows.length - 1)}
    />
  ));
  return (
    <View wrap={rows.length > 1} style={style}>
      <TableRow
        fixed
        grid={grid}
        cells={(column) => [column.head]}
        style={{ ...bold, ...look.head }}
        cellStyle={() => look.headCell}
      />
      {drawn.slice(0, -1)}
      <View wrap={false}>
        {drawn.at(-1)}
        {children}
      </View>
    </View>
  );
}
