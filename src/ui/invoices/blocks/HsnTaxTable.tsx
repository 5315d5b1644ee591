import type { ReactNode } from "react";
import { formatMoney } from "../model/format.ts";
import type { Invoice, InvoiceLine, TaxFigures } from "../model/invoice.ts";
import { chargedTaxes } from "../model/rows.ts";
import { bold, type Style, sized } from "./styles.ts";
import { type Column, FootRow, figure, Table, type TableLook } from "./table.tsx";

interface HsnTaxTableProps {
  invoice: Invoice;
  look: TableLook;
  /** The widths in percent, for one tax and for two. */
  weights: { igst: number[]; split: number[] };
  rate: (percent: number) => string;
  /** What stands under a rate column in the total row. */
  noRate: string;
  shrinksLongCodes?: boolean;
  style?: Style;
  children?: ReactNode;
}

/** The tax of every line under its HSN or SAC code: IGST, or CGST and SGST. */
export function HsnTaxTable(props: HsnTaxTableProps) {
  const { invoice, look, weights, rate, noRate, shrinksLongCodes, style, children } = props;
  const { totals } = invoice;
  const money = (amount: number) => figure(formatMoney(amount, invoice.currency), amount);
  const amountColumn = (key: keyof TaxFigures, head: string) => ({
    key,
    head,
    cell: (line: InvoiceLine) => [money(line[key])],
    foot: money(totals[key]),
  });
  const taxes = chargedTaxes(invoice);
  const contents = [
    {
      key: "hsn",
      head: "HSN/SAC",
      align: "center" as const,
      cell: (line: InvoiceLine) => [figure(line.hsn || "-", shrinksLongCodes ? Number(line.hsn) : 0)],
      foot: "Total",
    },
    amountColumn("taxable", "TAXABLE VALUE"),
    ...taxes.flatMap(({ key, name, rateOf }) => [
      {
        key: `${key}Rate`,
        head: `${name} RATE`,
        cell: (line: InvoiceLine) => [rate(rateOf(line))],
        foot: noRate,
      },
      amountColumn(key, `${name} AMOUNT`),
    ]),
    amountColumn("tax", "TOTAL TAX AMOUNT"),
  ];
  const widths = taxes.length === 1 ? weights.igst : weights.split;
  const columns = contents.map((content, index): Column<InvoiceLine> => ({ ...content, weight: widths[index] ?? 0 }));
  const grid = { columns, look };
  return (
    <Table grid={grid} rows={invoice.lines} style={{ ...sized(9), ...style }}>
      <FootRow
        grid={grid}
        style={{ ...bold, ...look.row?.(invoice.lines.length, true) }}
        cells={Object.fromEntries(contents.map(({ key, foot }) => [key, foot]))}
      />
      {children}
    </Table>
  );
}
