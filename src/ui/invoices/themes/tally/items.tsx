/*
 * Draws the table of goods for one page of an invoice and, on the final page only, the totals and
 * the amount in words below it. The columns, the description lines and the totals rows are worked
 * out from the invoice alone, outside the component. The page cutter calls the same three
 * functions to estimate heights, so a change in any of them moves both the print and the place
 * where a page ends.
 */
import { scriptsIn } from "#shared/printing/alphabets.ts";
import { isUrdu } from "../../blocks/fonts.ts";
import { inBracketsFixed, itemColumns, packageLine, quantityFigure } from "../../blocks/itemColumns.ts";
import type { Chunk } from "../../blocks/pages.tsx";
import { bold, rule, sized, smallPrint } from "../../blocks/styles.ts";
import { FootRow, figure, Table, type TableLook } from "../../blocks/table.tsx";
import { Lines, type TextLine } from "../../blocks/text.tsx";
import { formatMoney, labelled, plainWords, printedNumber } from "../../model/format.ts";
import type { Invoice, InvoiceLine } from "../../model/invoice.ts";
import { adjustmentRows, taxableRows } from "../../model/rows.ts";

/**
 * There is no line at the bottom here, so rows with this style run on as one open box; closed adds
 * the line that ends it.
 */
const sides = { borderLeft: rule(), borderRight: rule() };
export const closed = { ...sides, borderBottom: rule() };

export const ruledLook: TableLook = {
  head: { border: rule() },
  headCell: { textAlign: "center", justifyContent: "center", paddingHorizontal: 1 },
  cell: { paddingVertical: 2, paddingHorizontal: 3 },
  divider: rule(),
  // Each row is closed here, which rules a line under every item. TallyItemsTable keeps the rest
  // of this look and replaces only this function.
  row: () => closed,
};

export function tallyDescription(invoice: Invoice, line: InvoiceLine): TextLine[] {
  // The kit may break a line where the script changes, which would leave the bracket behind on the name's line.
  const ending = line.name.slice(-1);
  const gap = scriptsIn(ending).length > 0 || isUrdu(ending) ? "\n" : " ";
  // The code follows the name in brackets, so "Rice" with the code "R1" reads "Rice (R1)". Without
  // a code the name stands alone, with no empty brackets.
  return [
    packageLine(invoice),
    line.code ? `${line.name}${gap}(${line.code})` : line.name,
    [labelled("HSN : ", line.hsn), smallPrint],
  ];
}

export function tallyColumns(invoice: Invoice) {
  return itemColumns(invoice, {
    columns: {
      serial: ["S.No", 4],
      description: ["Description of Goods", 0],
      quantity: ["Qty", 7],
      rate: ["Rate", 12],
      unit: ["Per", 5],
      discount: ["Disc", 12],
      taxable: ["Taxable", 12],
      taxRate: ["GST %", 7],
      tax: ["Tax", 10],
      amount: ["Amount", 15],
    },
    money: (amount) => formatMoney(amount, invoice.currency),
    describe: (line) => tallyDescription(invoice, line),
    quantity: (line) => String(line.quantity),
    discounts: "any",
    discountNote: inBracketsFixed,
    taxNote: () => "",
  });
}

export function tallyTotalsRows(invoice: Invoice) {
  // The first label must stay "TAXABLE TOTAL" in capitals, because the theme tests find the start
  // of the totals by those words.
  const wording = { capitals: "all" } as const;
  return [...taxableRows(invoice, "TAXABLE TOTAL", wording), ...adjustmentRows(invoice, wording)];
}

export function TallyItemsTable({ invoice, chunk }: { invoice: Invoice; chunk: Chunk }) {
  const { totals } = invoice;
  // On a page with more to follow, the last item draws the bottom line. On the final page it stays
  // open, since the foot rows carry the side lines on down to the bordered Total row.
  const look: TableLook = { ...ruledLook, row: (_, isLast) => (isLast && !chunk.isFinalPage ? closed : sides) };
  const grid = { columns: tallyColumns(invoice), look };
  const money = (amount: number) => figure(formatMoney(amount, invoice.currency), amount);
  // The order matters: the first of these rows gets a line above its amount, which parts the items
  // from the sums.
  const rows = tallyTotalsRows(invoice);
  return (
    <Table grid={grid} rows={chunk.items}>
      {chunk.isFinalPage && (
        <>
          {rows.map(({ key, label, amount }) => (
            <FootRow
              key={key}
              grid={grid}
              style={sides}
              cells={{
                description: [label, { ...bold, fontStyle: "italic", textAlign: "right" }],
                amount: money(amount),
              }}
              cellStyle={(column) => (key === rows[0]?.key && column.key === "amount" ? { borderTop: rule() } : {})}
            />
          ))}
          <FootRow
            grid={grid}
            style={{ ...bold, border: rule() }}
            cells={{
              description: ["Total", { textAlign: "right" }],
              quantity: quantityFigure(printedNumber(totals.quantity), totals.quantity),
              amount: money(totals.grand),
            }}
          />
          <Lines
            style={{ ...closed, padding: 5 }}
            lines={["Amount Chargeable (in words)", [plainWords(totals.grand), { ...bold, ...sized(10) }]]}
          />
        </>
      )}
    </Table>
  );
}
