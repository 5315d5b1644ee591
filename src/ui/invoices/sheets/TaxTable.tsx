/*
 * Draws a table of the taxes of an invoice, with one row per line and, if wanted, a row of totals.
 * The `taxes` list decides which columns there are, and head, body and foot all run through it in
 * the same order. That keeps the figures under their headings.
 */
import { Fragment } from "react";
import { formatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import type { Invoice, InvoiceLine, TaxFigures } from "../model/invoice.ts";
import type { ChargedTax } from "../model/rows.ts";

interface TaxTableProps {
  invoice: Invoice;
  taxes: ChargedTax[];
  /** The cess column and the total row stand only when they are named. */
  heads: Record<"code" | "taxable" | "rate" | "amount" | "tax", string> & { cess?: string; total?: string };
  /** What stands for the rate of an untaxed line. */
  noRate: string;
  className?: string;
}

/** The taxes that were stored for each line, whatever its HSN code. */
export function TaxTable({ invoice, taxes, heads, noRate, className }: TaxTableProps) {
  const money = (amount: number) => <td>{formatPrice(amount, invoice.currency)}</td>;
  // Builds the cells of both kinds of row. The total row passes no line, so its rate cells stay
  // empty, because lines may differ in rate; a line whose rate is zero shows `noRate`.
  const cells = (name: string, figures: TaxFigures, line?: InvoiceLine) => (
    <>
      <td>{name}</td>
      {money(figures.taxable)}
      {taxes.map(({ key, rateOf }) => (
        <Fragment key={key}>
          <td>{line && (line.taxRate ? `${rateOf(line)}%` : noRate)}</td>
          {money(figures[key])}
        </Fragment>
      ))}
      {heads.cess && money(figures.cess)}
      {money(figures.tax)}
    </>
  );
  // Every tax takes two columns, rate and amount, under one heading. The other headings span both
  // rows of the head, so a new column needs a cell here and in `cells`.
  return (
    <table className={className}>
      <thead data-whole data-repeats>
        <tr>
          <th rowSpan={2}>{heads.code}</th>
          <th rowSpan={2}>{heads.taxable}</th>
          {taxes.map(({ key, name }) => (
            <th key={key} colSpan={2}>
              {name}
            </th>
          ))}
          {heads.cess && <th rowSpan={2}>{heads.cess}</th>}
          <th rowSpan={2}>{heads.tax}</th>
        </tr>
        <tr>
          {taxes.flatMap(({ key }) => [heads.rate, heads.amount].map((head) => <th key={key + head}>{head}</th>))}
        </tr>
      </thead>
      <tbody>
        {invoice.lines.map((line) => (
          <tr key={line.serial}>{cells(line.hsn || "-", line, line)}</tr>
        ))}
      </tbody>
      {heads.total && (
        <tfoot>
          <tr data-kind="total">{cells(heads.total, invoice.totals)}</tr>
        </tfoot>
      )}
    </table>
  );
}
