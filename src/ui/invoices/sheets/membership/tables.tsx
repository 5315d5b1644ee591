/*
 * Draws the table of a membership bill's lines and hands the table of taxes its headings.
 * itemColumns picks the columns from the invoice's totals and the layout, and ItemTable runs the
 * same columns through the head, the lines, the empty rows and the rows of amounts, so that their
 * cells stay under each other. The rows of amounts come ready as pairs of label and number.
 */
import type { ReactNode } from "react";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import { inBrackets, joined, printedNumber } from "../../model/format.ts";
import type { Invoice, InvoiceLine } from "../../model/invoice.ts";
import { TaxTable } from "../TaxTable.tsx";
import { type AmountRow, closingRows, includedRows, paymentRows } from "./amountRows.ts";
import type { BillProps } from "./bill.ts";
import classes from "./MembershipSheet.module.css";

/**
 * The header is the untranslated text, and it also serves as React key, as data-column and as the
 * name by which rows find "ITEMS" and "AMOUNT". It must therefore be unique and stay untranslated
 * until the head is drawn. A column without a total leaves its cell in the total row empty.
 */
interface ItemColumn {
  header: string;
  cell(line: InvoiceLine): ReactNode;
  total?: ReactNode;
}

const money = (price: number) => <PriceText price={price} />;

const withRate = (price: number, rate: number) => (
  <>
    {money(price)} <small>{inBrackets(rate)}</small>
  </>
);

/**
 * The package's own name is preferred, with the line's name as fallback. A setup fee passes an
 * empty kind, so the second line does not name it.
 */
function itemName(line: InvoiceLine, { membershipPackage }: Invoice): ReactNode {
  if (!line.name) return "-";
  return (
    <>
      <div>{`${translate("Package")} - ${membershipPackage?.name || line.name}`}</div>
      {joined(" - ", line.kind === "Setup Fee" ? "" : translate(line.kind), line.name)}
    </>
  );
}

function itemColumns({ invoice, layout }: BillProps): ItemColumn[] {
  // Discount, tax and cess get a column only when their total is above 0, and cess gives up its
  // column where the layout has tax rows. The last column's total is the grand total in ruled
  // layouts, whose closing rows stand above it. The open layout shows the sum of the lines there,
  // as TotalsList carries on to the grand total.
  const { discount, tax, cess, quantity, lines, grand } = invoice.totals;
  const columns: (ItemColumn | false)[] = [
    layout.look === "ruled" && { header: "S.No", cell: (line) => line.serial },
    { header: "ITEMS", cell: (line) => itemName(line, invoice) },
    { header: "QTY", cell: (line) => `${printedNumber(line.quantity)} ${line.unit}`, total: printedNumber(quantity) },
    { header: "RATE", cell: (line) => money(line.price) },
    discount > 0 && {
      header: "DISC",
      cell: (line) => withRate(line.discount, line.discountPercent),
      total: money(discount),
    },
    tax > 0 && { header: "TAX", cell: (line) => withRate(line.tax, line.taxRate), total: money(tax) },
    cess > 0 &&
      !layout.hasTaxRows && { header: "CESS", cell: (line) => withRate(line.cess, line.cessRate), total: money(cess) },
    { header: "AMOUNT", cell: (line) => money(line.total), total: money(layout.look === "ruled" ? grand : lines) },
  ];
  return columns.filter((column) => column !== false);
}

export function ItemTable(bill: BillProps) {
  const { invoice, layout } = bill;
  const columns = itemColumns(bill);
  // One cell is made for each column, whatever the row is for, so a row cannot get out of step
  // with the head.
  const row = (key: string, kind: string, cellOf: (column: ItemColumn) => ReactNode) => (
    <tr key={key} data-kind={kind}>
      {columns.map((column) => (
        <td key={column.header} data-column={column.header}>
          {cellOf(column)}
        </td>
      ))}
    </tr>
  );
  // The label goes under "ITEMS" and the amount under "AMOUNT"; other cells get false, which React
  // draws as nothing. The index is in the key because two rows may have the same label.
  const amountRows = (kind: string, rows: AmountRow[]) =>
    rows.map(([label, amount], index) =>
      row(`${kind}${index}`, kind, ({ header }) => (header === "ITEMS" ? label : header === "AMOUNT" && money(amount))),
    );
  // "Default" thus runs lines, 6 empty rows, closing rows, total, payments. "Theme2" has 5 empty
  // rows, then the included taxes and the closing rows before the total, and no payments.
  const isRuled = layout.look === "ruled";
  const totalName = isRuled ? translate("TOTAL") : translate("SUB TOTAL");
  return (
    <table className={classes.items} data-centred={layout.hasTaxRows}>
      <thead>
        <tr>
          {columns.map(({ header }) => (
            <th key={header} data-column={header}>
              {translate(header)}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {invoice.lines.map((line) => row(`line${line.serial}`, "line", (column) => column.cell(line)))}
        {Array.from({ length: layout.fillers }, (_, index) => row(`filler${index}`, "filler", () => null))}
        {layout.hasTaxRows && amountRows("included", includedRows(bill))}
        {isRuled && amountRows("closing", closingRows(invoice))}
        {row("total", "total", ({ header, total }) => (header === "ITEMS" ? totalName : total))}
        {isRuled &&
          !layout.hasTaxRows &&
          amountRows("payment", paymentRows(invoice, [translate("RECEIVED AMOUNT"), translate("BALANCE AMOUNT")]))}
      </tbody>
    </table>
  );
}

/**
 * The cess heading is set only when the invoice has cess, and the total heading only for the
 * layout with tax rows.
 */
export function LineTaxes({ invoice, layout, taxes }: BillProps) {
  const heads = {
    code: translate("HSN/SAC"),
    taxable: translate("TAXABLE VALUE"),
    rate: translate("taxRateHeading"),
    amount: translate("AMOUNT"),
    tax: translate("TOTAL TAX AMOUNT"),
    cess: invoice.totals.cess > 0 ? translate("Cess") : undefined,
    total: layout.hasTaxRows ? translate("Total") : undefined,
  };
  return <TaxTable invoice={invoice} taxes={taxes} heads={heads} noRate="-" className={classes.taxes} />;
}
