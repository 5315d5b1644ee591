import { subtractMoney } from "#shared/values/money.ts";
import { deliveryAddress } from "../model/format.ts";
import type { AdjustmentKey, Invoice, InvoiceLine } from "../model/invoice.ts";
import { adjustmentRows, type TotalsRow } from "../model/rows.ts";

export interface LayoutProps {
  invoice: Invoice;
}

/** All that was taken off as a discount, on the lines or on the voucher as a whole. */
export const wholeDiscount = ({ totals }: Invoice) => subtractMoney(totals.discount, totals.adjustments.discount);

/** The only line of a booking bears the whole bill's discount and total. */
export function bookedLines(invoice: Invoice): InvoiceLine[] {
  const { isSlot, lines, totals } = invoice;
  if (!isSlot || lines.length !== 1) return lines;
  return lines.map((line) => ({
    ...line,
    discount: wholeDiscount(invoice),
    discountPercent: totals.discountPercent || line.discountPercent,
    total: totals.grand,
  }));
}

export const totalsRow = (key: string, label: string, amount: number): TotalsRow => ({ key, label, amount });

/** From the taxable value to the grand total, with each charge under its own name and the layout's own words. */
export function rowsToTotal(invoice: Invoice, wording: Partial<Record<AdjustmentKey, string>> = {}): TotalsRow[] {
  const words: Record<string, string | undefined> = { discount: "Discount", ...wording };
  return adjustmentRows(invoice).flatMap((row) => {
    if (row.key !== "charges") return { ...row, label: words[row.key] ?? row.label };
    return invoice.charges.map(({ name, amount }, index) => ({
      key: `charge${index}`,
      label: name || row.label,
      amount,
    }));
  });
}

/** Who is billed and who is shipped to. */
export function addressees(invoice: Invoice) {
  const { isPurchase, billTo } = invoice;
  return {
    billing: { heading: isPurchase ? "BILL FROM" : "BILL TO", address: billTo },
    shipping: { heading: isPurchase ? "SHIP FROM" : "SHIP TO", address: deliveryAddress(invoice) },
  };
}
