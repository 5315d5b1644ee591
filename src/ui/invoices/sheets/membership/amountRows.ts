import { sumMoney } from "#shared/values/money.ts";
import { translate } from "#ui/i18n/index.ts";
import type { Invoice } from "../../model/invoice.ts";
import { adjustmentRows, settledRows } from "../../model/rows.ts";
import type { BillProps } from "./bill.ts";

export type AmountRow = readonly [label: string, amount: number];

const cessRows = ({ lines }: Invoice): AmountRow[] =>
  lines.filter((line) => line.cess > 0).map((line) => [`${translate("Cess")} @${line.cessRate}%`, line.cess]);

const unlessZero = (row: AmountRow) => (row[1] === 0 ? [] : [row]);

/** For a figure that the rows above it hold already, so that nobody counts it twice. */
const included = ([label, amount]: AmountRow): AmountRow => [`${label} (${translate("included")})`, amount];

/** What leads from the sum of the lines to the grand total. */
export function closingRows(invoice: Invoice, taxRounding = 0): AmountRow[] {
  const deductions = adjustmentRows(invoice, {
    order: ["memberDiscount", "groupDiscount", "discount", "otherDeductions"],
  });
  return [
    ...unlessZero([translate("Round Off"), sumMoney([invoice.totals.adjustments.roundOff, taxRounding])]),
    ...deductions.map(({ label, amount }): AmountRow => [translate(label), amount]),
  ];
}

/** The taxes and the discount that are in the lines' amounts. */
export function includedRows(bill: BillProps): AmountRow[] {
  const { lines, totals } = bill.invoice;
  const taxes = lines.flatMap((line) =>
    bill.taxes.map(({ key, name, rateOf }): AmountRow => [`${name} @${rateOf(line)}%`, line[key]]),
  );
  return [...taxes, ...cessRows(bill.invoice), ...unlessZero([translate("discountHeading"), totals.discount])].map(
    included,
  );
}

/** What leads from the taxable value to the grand total. */
export function rowsFromTaxable(bill: BillProps): AmountRow[] {
  const { totals } = bill.invoice;
  return [
    [translate("TAXABLE AMOUNT"), totals.taxable],
    ...unlessZero([translate("DISCOUNT"), totals.discount]).map(included),
    ...bill.taxes.map(({ key, name }): AmountRow => [name, totals[key]]),
    ...cessRows(bill.invoice),
    ...closingRows(bill.invoice, totals.taxRounding),
  ];
}

export function paymentRows(invoice: Invoice, labels: [received: string, balance: string]): AmountRow[] {
  const { paid, balance } = invoice.totals;
  const settled = settledRows(invoice, labels[0], translate("Set Off")).map(
    ({ label, amount }): AmountRow => [label, amount],
  );
  return paid > 0 ? [...settled, [labels[1], Math.max(0, balance)]] : settled;
}
