/*
 * Builds the ruled item table for one chunk, with the adjustments, total and payments beneath it
 * on the final page. The column and adjustment builders are exported because the page cutting
 * calls them too, so that its height estimates follow what is printed here.
 */
import { codeLines, columnTotals, inBracketsFixed, itemColumns, packageLine } from "../../blocks/itemColumns.ts";
import type { Chunk } from "../../blocks/pages.tsx";
import { bold, rule } from "../../blocks/styles.ts";
import { FootRow, figure, Table, type TableLook } from "../../blocks/table.tsx";
import { formatMoney, printedNumber } from "../../model/format.ts";
import type { Invoice } from "../../model/invoice.ts";
import { adjustmentRows, settledRows } from "../../model/rows.ts";

const line = rule("#000", 0.8);
const sides = { borderLeft: line, borderRight: line };
const closed = { ...sides, borderBottom: line };

const itemsLook: TableLook = {
  head: { ...closed, backgroundColor: "#f2f2f2" },
  cell: { paddingVertical: 2, paddingHorizontal: 4 },
  divider: line,
  // Inner rows draw only their sides and the last one adds the bottom line, so the items read as
  // one open box that is closed at the end of each chunk's table.
  row: (_, isLast) => (isLast ? closed : sides),
};

export const hsnLook: TableLook = {
  head: { border: line, backgroundColor: "#e6e6e6" },
  cell: { paddingVertical: 2, paddingHorizontal: 4 },
  divider: line,
  row: () => closed,
};

/**
 * With all eight columns present the weights add up to 10.5. They also decide how the page cutting
 * estimates wrapped text, so changing one can move page breaks.
 */
export function advancedGstColumns(invoice: Invoice) {
  return itemColumns(invoice, {
    columns: {
      serial: ["S.NO", 0.6],
      description: ["DESCRIPTION", 2.5],
      quantity: ["QTY", 1],
      rate: ["RATE", 1.2],
      discount: ["DISC.", 1.2],
      taxable: ["TAXABLE", 1.3],
      tax: ["TAX", 1.2],
      amount: ["AMOUNT", 1.5],
    },
    money: (amount) => formatMoney(amount, invoice.currency),
    describe: (item) => [[packageLine(invoice), bold], item.name, ...codeLines(invoice, item)],
    discounts: "any",
    // A discount percentage of zero, or a missing one, prints "(0%)" instead of going through the
    // formatter.
    discountNote: (percent) => (percent ? inBracketsFixed(percent) : "(0%)"),
  });
}

/** GST and cess have no row here: they stand in the TAX column and inside every amount. */
export function advancedGstAdjustments(invoice: Invoice) {
  return adjustmentRows(invoice, {
    order: ["slotDiscount", "discount", "memberDiscount", "groupDiscount", "otherDeductions", "charges", "roundOff"],
    capitals: "all",
  });
}

export function AdvancedGstItemsTable({ invoice, chunk }: { invoice: Invoice; chunk: Chunk }) {
  const { totals } = invoice;
  const grid = { columns: advancedGstColumns(invoice), look: itemsLook };
  const write = (amount: number) => formatMoney(amount, invoice.currency);
  const money = (amount: number) => figure(write(amount), amount);
  // Puts a bold label under DESCRIPTION and the amount under the column named by the last
  // argument. The label is also the React key, so labels within one list must differ.
  const footRow = (label: string, amount: number, style = sides, column = "amount") => (
    <FootRow
      key={label}
      grid={grid}
      style={style}
      cellStyle={() => ({ paddingVertical: 2 })}
      cells={{ description: [label, bold], [column]: money(amount) }}
    />
  );
  // A booking's discount has come off the amounts already, so it is added up under DISC.
  const columnOf = (key: string) => (key === "slotDiscount" ? "discount" : "amount");
  // The summary belongs to the final chunk only. In the TOTAL row, amount comes after the spread
  // of columnTotals so that the grand total replaces any amount found there. A balance of zero or
  // less gets no row.
  return (
    <Table grid={grid} rows={chunk.items}>
      {chunk.isFinalPage && (
        <>
          {advancedGstAdjustments(invoice).map(({ key, label, amount }) =>
            footRow(label, amount, sides, columnOf(key)),
          )}
          <FootRow
            grid={grid}
            style={{ ...bold, ...itemsLook.head }}
            cells={{
              description: "TOTAL",
              quantity: figure(printedNumber(totals.quantity), totals.quantity),
              ...columnTotals(invoice, write),
              amount: money(totals.grand),
            }}
          />
          {settledRows(invoice, "RECEIVED AMOUNT", "SET OFF").map(({ label, amount }) =>
            footRow(label, amount, closed),
          )}
          {totals.balance > 0 && footRow("BALANCE AMOUNT", totals.balance, closed)}
        </>
      )}
    </Table>
  );
}
