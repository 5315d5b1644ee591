import { type Amount, toNumber } from "../money.ts";
import type { GstParts } from "./lineTax.ts";

type Figure =
  keyof GstParts | "subtotal" | "quantity" | "item_discount" | "item_discount_amount" | "net_total" | "grand_total";

export type SummableLine = { [Name in Figure]?: Amount };

export function sumFigure(lines: readonly SummableLine[], figure: Figure): number {
  return lines.reduce((sum, line) => sum + toNumber(line[figure]), 0);
}

/** The sums over the lines of a bill, unrounded. */
export function sumVoucherTotals(lines: readonly SummableLine[]) {
  const grand_total = sumFigure(lines, "grand_total");
  return {
    subtotal: sumFigure(lines, "subtotal"),
    taxable_value: sumFigure(lines, "taxable_value"),
    tax_total: sumFigure(lines, "tax_total"),
    net_tax: sumFigure(lines, "net_tax"),
    cgst_total: sumFigure(lines, "cgst"),
    sgst_total: sumFigure(lines, "sgst"),
    igst_total: sumFigure(lines, "igst"),
    cess_total: sumFigure(lines, "cess"),
    total_quantity: sumFigure(lines, "quantity"),
    /** The largest line discount, in whole percent. */
    discount: lines.reduce((largest, line) => Math.max(largest, Math.trunc(toNumber(line.item_discount))), 0),
    discount_amount: sumFigure(lines, "item_discount_amount"),
    net_total: sumFigure(lines, "net_total"),
    grand_total,
    /** The total before any order discount. */
    copiedGrandTotal: grand_total,
  };
}
