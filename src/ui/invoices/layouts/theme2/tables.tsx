/*
 * Draws the item table of a PDF invoice and the tax summary below it, both from `invoice.lines`
 * and with amounts as bare numbers. The totals of the whole invoice decide which optional columns
 * appear, so all rows of a table have the same cells. The item table passes one grid to its body
 * and its foot, which keeps the two aligned.
 */
import { Text, View } from "@react-pdf/renderer";
import { roundPositiveMoney } from "#shared/values/money.ts";
import { bold, row, rule, share, sized } from "../../blocks/styles.ts";
import { type Column, FootRow, Table, type TableLook } from "../../blocks/table.tsx";
import type { TextLine } from "../../blocks/text.tsx";
import { inBrackets, printedNumber } from "../../model/format.ts";
import type { InvoiceLine } from "../../model/invoice.ts";
import { chargedTaxes } from "../../model/rows.ts";
import { type LayoutProps, wholeDiscount } from "../figures.ts";

/** Without a symbol, grouping or trailing zeros. */
const bare = (amount: number) => String(roundPositiveMoney(amount));

const look: TableLook = {
  head: { backgroundColor: "#F8F9FA", border: rule() },
  cell: { paddingVertical: 3, paddingHorizontal: 2 },
  divider: rule(),
  // The top border is left out because the bottom border of the head or of the row above already
  // draws that line.
  row: () => ({ border: rule(), borderTopWidth: 0 }),
};

/** A narrow column holds nine characters; a longer figure is set smaller to stay inside. */
function narrow(amount: number): TextLine {
  const text = bare(amount);
  // The factor is capped at 1, so short figures keep size 9. "1234567.89" has ten characters and
  // gets 9 * 9 / 10 = 8.1.
  return [text, { fontSize: 9 * Math.min(1, 9 / text.length) }];
}

export function ItemsTable({ invoice }: LayoutProps) {
  const { tax, quantity, grand } = invoice.totals;
  const discount = wholeDiscount(invoice);
  const column = (
    key: string,
    head: string,
    weight: number,
    cell: Column<InvoiceLine>["cell"],
  ): Column<InvoiceLine> => ({ key, head, weight, cell, align: key === "name" ? "left" : "center" });
  // A column left out stands as `false` until the filter below. The name takes weight 40 instead
  // of 34 when there is no discount column. The foot's cells use these same keys, so a renamed key
  // must change in both places.
  const columns = [
    column("serial", "S.No", 6, (line) => [String(line.serial)]),
    column("name", "ITEMS", discount > 0 ? 34 : 40, (line) => [line.name]),
    column("hsn", "HSN", 12, (line) => [line.hsn || "-"]),
    column("quantity", "QTY", 8, (line) => [`${line.quantity} ${line.unit}`]),
    column("rate", "RATE", 10, (line) => [bare(line.price)]),
    discount > 0 && column("discount", "DISC", 8, (line) => [narrow(line.discount), inBrackets(line.discountPercent)]),
    tax > 0 && column("tax", "TAX", 8, (line) => [narrow(line.tax), inBrackets(line.taxRate)]),
    column("amount", "AMOUNT", 12, (line) => [bare(line.total)]),
  ];
  const grid = { columns: columns.filter((each) => each !== false), look };
  return (
    <Table grid={grid} rows={invoice.lines} style={{ ...sized(9), marginTop: 8 }}>
      <FootRow
        grid={grid}
        style={{ borderLeft: rule(), borderRight: rule() }}
        cells={{
          quantity: [printedNumber(quantity), bold],
          discount: narrow(discount),
          tax: narrow(tax),
          amount: [bare(grand), bold],
        }}
      />
    </Table>
  );
}

/** One line for each item, without column headings. */
export function TaxSummary({ invoice }: LayoutProps) {
  // The number of cells depends on the invoice and not on the line, which keeps the equal shares
  // aligned from row to row. Two charged taxes without cess give 2 + 2 * 2 + 1 = 7 cells. An
  // untaxed line shows "-" for its rates but still fills its places. The last cell adds cess,
  // which `line.tax` does not include.
  const cellsOf = (line: InvoiceLine) => [
    line.hsn || "-",
    bare(line.taxable),
    ...chargedTaxes(invoice).flatMap(({ key, rateOf }) => [line.taxRate ? `${rateOf(line)}%` : "-", bare(line[key])]),
    ...(invoice.totals.cess > 0 ? [bare(line.cess)] : []),
    bare(line.tax + line.cess),
  ];
  // `minPresenceAhead` keeps the heading from being left alone at the bottom of a page, and
  // `wrap={false}` keeps a line from being split between two pages.
  return (
    <View style={{ borderTop: rule(), borderBottom: rule(), paddingVertical: 4 }}>
      <Text style={bold} minPresenceAhead={14}>
        TAX SUMMARY
      </Text>
      {invoice.lines.map((line) => (
        <View key={line.serial} wrap={false} style={{ ...row, ...sized(9) }}>
          {cellsOf(line).map((cell, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a document is drawn once
            <Text key={index} style={{ ...share(), textAlign: index > 0 ? "right" : "left" }}>
              {cell}
            </Text>
          ))}
        </View>
      ))}
    </View>
  );
}
