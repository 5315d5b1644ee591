/*
 * Adds up the figures of a bill's lines, whether freshly built or read from storage. `sumFigure`
 * totals one figure, `sumVoucherTotals` gathers the unrounded sums for a bill, and
 * `voucherTotalColumns` picks the ones a voucher stores and rounds them last.
 */
import { type Amount, toFixed2, toNumber } from "../values/money.ts";
import { type GstParts, roundEach } from "./lineTax.ts";

type Figure =
  keyof GstParts | "subtotal" | "quantity" | "item_discount" | "item_discount_amount" | "net_total" | "grand_total";

/**
 * Every figure is optional, so a line that holds just some of them can be summed too.
 */
export type SummableLine = { [Name in Figure]?: Amount };

/**
 * A figure that a line lacks adds 0, and an empty list gives 0.
 */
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

/** The same sums as a voucher stores them. */
export function voucherTotalColumns(lines: readonly SummableLine[]) {
  const totals = sumVoucherTotals(lines);
  // Only the names picked here reach the stored voucher; quantity, `net_tax`, `net_total` and
  // `copiedGrandTotal` are left out.
  const { subtotal, taxable_value, tax_total, cgst_total, sgst_total, igst_total, cess_total } = totals;
  const { discount, discount_amount, grand_total } = totals;
  const taxes = { tax_total, cgst_total, sgst_total, igst_total, cess_total };
  // Rounding after the sum clears the residue of binary fractions: 0.1 + 0.2 is stored as 0.3.
  return roundEach({ subtotal, taxable_value, ...taxes, discount, discount_amount, grand_total }, toFixed2);
}
