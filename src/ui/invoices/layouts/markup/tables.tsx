import type { ReactNode } from "react";
import { formatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import type { Invoice, InvoiceLine } from "../../model/invoice.ts";
import type { TotalsRow } from "../../model/rows.ts";
import { bookedLines, type LayoutProps } from "../figures.ts";
import classes from "./layouts.module.css";

export const moneyOf = (invoice: Invoice) => (amount: number) => formatPrice(amount, invoice.currency);

/** A figure with a small note under it. */
export const noted = (figure: ReactNode, note: string) => (
  <>
    {figure}
    <small>{note}</small>
  </>
);

/** A line's name. That of a membership stands between its package and its code. */
export function describe({ membershipPackage }: Invoice, { name, code }: InvoiceLine): string {
  return membershipPackage ? `Package : ${membershipPackage.name}\n${name}\nCode : ${code}` : name;
}

export interface ItemColumn {
  /** The style sheet knows `serial`, `name` and `amount`. */
  key: string;
  head: string;
  cell(line: InvoiceLine): ReactNode;
  foot?: ReactNode;
}

/** A row under the lines, with its cells by column key. */
export interface ExtraRow {
  kind: "filler" | "taxable" | "adjustment";
  cells?: Record<string, ReactNode>;
}

export const fillerRows = (count: number): ExtraRow[] => Array.from({ length: count }, () => ({ kind: "filler" }));

interface ItemTableProps extends LayoutProps {
  /** A column that does not apply is given as `false`. */
  columns: (ItemColumn | false)[];
  extraRows?: ExtraRow[];
  /** The head and the foot stand on every printed page that the table reaches. */
  repeats?: true;
}

export function ItemTable({ invoice, columns, extraRows = [], repeats }: ItemTableProps) {
  const shown = columns.filter((column) => column !== false);
  const cells = (contentOf: (column: ItemColumn) => ReactNode, Cell: "td" | "th" = "td") =>
    shown.map((column) => (
      <Cell key={column.key} data-column={column.key}>
        {contentOf(column)}
      </Cell>
    ));
  return (
    <table className={classes.items}>
      <thead data-repeats={repeats}>
        <tr>{cells(({ head }) => head, "th")}</tr>
      </thead>
      <tbody>
        {bookedLines(invoice).map((line) => (
          <tr key={line.serial}>{cells(({ cell }) => cell(line))}</tr>
        ))}
        {extraRows.map((row, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: an empty row has nothing but its place
          <tr key={index} data-kind={row.kind}>
            {cells(({ key }) => row.cells?.[key])}
          </tr>
        ))}
      </tbody>
      <tfoot data-repeats={repeats}>
        <tr>{cells(({ foot }) => foot)}</tr>
      </tfoot>
    </table>
  );
}

/** The row with the key `total` stands out. */
export function TotalsTable({ invoice, rows }: LayoutProps & { rows: (TotalsRow | false)[] }) {
  return (
    <table className={classes.totals}>
      <tbody>
        {rows
          .filter((row) => row !== false)
          .map(({ key, label, amount }) => (
            <tr key={key} data-kind={key}>
              <th scope="row">{label}</th>
              <td>{moneyOf(invoice)(amount)}</td>
            </tr>
          ))}
      </tbody>
    </table>
  );
}
