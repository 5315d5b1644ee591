import { amountFontSize, inBrackets, labelled } from "../model/format.ts";
import type { Invoice, InvoiceLine } from "../model/invoice.ts";
import { sum } from "../model/pagination.ts";
import { bold, smallPrint } from "./styles.ts";
import { type Column, figure } from "./table.tsx";
import type { TextLine } from "./text.tsx";

type ItemColumnKey =
  "serial" | "description" | "quantity" | "rate" | "unit" | "discount" | "taxable" | "taxRate" | "tax" | "amount";

export interface ItemTable {
  /** The theme's columns in their order. Where the weights are percentages, the column of weight 0 takes the rest. */
  columns: Partial<Record<ItemColumnKey, [head: string, weight: number]>>;
  money: (amount: number) => string;
  describe: (line: InvoiceLine) => TextLine[];
  quantity?: (line: InvoiceLine) => string;
  /** The small lines under the discount and under the tax. */
  discountNote?: (percent: number) => string;
  taxNote?: (rate: number) => string;
  /** Which line discounts bring the discount column; only percentages unless given. */
  discounts?: keyof Invoice["lineDiscounts"];
}

export const inBracketsFixed = (percent: number) => `(${percent.toFixed(2)}%)`;

/** A word that is longer than its column holds is set smaller, to stay inside. */
const sizeToFit = (word: string, room: number) => 9 * Math.min(1, room / word.length);

/** The narrowest quantity column holds seven figures, which decimals soon exceed. */
export function quantityFigure(text: string, quantity: number): TextLine {
  return [text, { fontSize: Math.min(amountFontSize(quantity), sizeToFit(String(quantity), 7)) }];
}

/** The columns of an item table. Discount and tax stand only when the voucher has any. */
export function itemColumns(invoice: Invoice, table: ItemTable): Column<InvoiceLine>[] {
  const { discountNote = inBrackets, taxNote = inBrackets, discounts = "percent" } = table;
  const { quantity = (line) => `${line.quantity} ${line.unit}` } = table;
  const money = (amount: number) => figure(table.money(amount), amount);
  const cess = (line: InvoiceLine): TextLine[] =>
    line.cess > 0 ? [money(line.cess), [`Cess ${line.cessRate}%`, smallPrint]] : [];

  const contents: Record<ItemColumnKey, Pick<Column<InvoiceLine>, "cell" | "align"> | false> = {
    serial: { align: "center", cell: (line) => [String(line.serial)] },
    description: { align: "left", cell: table.describe },
    quantity: { cell: (line) => [quantityFigure(quantity(line), line.quantity)] },
    rate: { cell: (line) => [money(line.price)] },
    unit: { cell: ({ unit }) => [[unit, { fontSize: sizeToFit(unit, 4) }]] },
    discount: invoice.lineDiscounts[discounts] && {
      cell: (line) => [money(line.discount), [discountNote(line.discountPercent), smallPrint]],
    },
    taxable: { cell: (line) => [money(line.taxable)] },
    taxRate: { cell: (line) => [`${line.taxRate}%`] },
    tax: invoice.totals.tax + invoice.totals.cess > 0 && {
      cell: (line) => [money(line.tax), [taxNote(line.taxRate), smallPrint], ...cess(line)],
    },
    amount: { cell: (line) => [money(line.total)] },
  };
  const columns = Object.entries(table.columns).flatMap(([key, [head, weight]]) => {
    const content = contents[key as ItemColumnKey];
    return content ? [{ key, head, weight, ...content }] : [];
  });
  const rest = 100 - sum(columns.map((column) => column.weight));
  return columns.map((column) => ({ ...column, weight: column.weight || rest }));
}

/** The foot of the discount, taxable, tax and amount columns. */
export function columnTotals({ totals }: Invoice, money: ItemTable["money"]) {
  const cell = (amount: number) => figure(money(amount), amount);
  const cess: TextLine[] = totals.cess > 0 ? [cell(totals.cess), ["Cess", smallPrint]] : [];
  return {
    discount: cell(totals.discount),
    taxable: cell(totals.taxable),
    tax: { lines: [cell(totals.tax), ...cess] },
    amount: cell(totals.lines),
  };
}

export function packageLine({ isMembership, membershipPackage }: Invoice, label = "Package : "): string {
  return isMembership ? `${label}${membershipPackage?.name || "-"}` : "";
}

/** On one line as far as they fit. A label stays with what follows it, except a code's: that may have to be broken. */
export function codeLines({ isMembership }: Invoice, line: InvoiceLine): TextLine[] {
  const texts = [
    labelled("Code : ", line.code),
    isMembership ? `Type\u00a0:\u00a0${line.kind || "-"}` : "",
    labelled("HSN\u00a0:\u00a0", line.hsn),
  ];
  return [[texts.filter(Boolean).join("  "), smallPrint]];
}

/** The description of the colour themes: the name in the accent over its code and HSN. */
export function accentedDescription(invoice: Invoice, line: InvoiceLine, codeLabel = "Code : "): TextLine[] {
  const accented = { ...bold, color: invoice.accent };
  if (invoice.isMembership) {
    return [
      [packageLine(invoice), accented],
      [line.kind ? `${line.kind} : ${line.name}` : line.name, accented],
      [labelled("Code : ", line.code), smallPrint],
    ];
  }
  return [
    [line.name, accented],
    [labelled(codeLabel, line.code), smallPrint],
    [labelled("HSN : ", line.hsn), smallPrint],
  ];
}
