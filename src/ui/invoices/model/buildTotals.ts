/*
 * Works out the totals of an invoice and explains the gap between the sum of its lines and the
 * stored grand total. Known charges and deductions are applied first, then the order discount, and
 * what still remains becomes `otherDeductions`. The steps build on each other and must keep this
 * order.
 */
import { ROUNDING_PAISE, storedOrderDiscount } from "#shared/gst/deductions.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { subtractMoney, sumMoney, sumQuantities, toFixed2, toPaise } from "#shared/values/money.ts";
import type { InvoiceLine, InvoiceTotals } from "./invoice.ts";
import type { VoucherViewRecord } from "./voucherView.ts";

type LineFigures = Pick<InvoiceLine, "total" | "discount" | "quantity">;

/**
 * Deductions are stored as positive amounts and turned negative here, so that they can simply be
 * summed. Zero, negative and missing amounts give 0.
 */
const deduction = (amount: number | null | undefined) => (toPaise(amount) > 0 ? -toFixed2(amount) : 0);

/**
 * The extra half paisa keeps a difference of exactly `ROUNDING_PAISE` below the limit.
 */
const ROUNDING = (ROUNDING_PAISE + 0.5) / 100;

export function buildTotals(voucher: VoucherViewRecord, lines: LineFigures[]): InvoiceTotals {
  const linesTotal = sumMoney(lines.map((line) => line.total));
  const lineDiscounts = sumMoney(lines.map((line) => line.discount));
  const taxes = {
    cgst: toFixed2(voucher.cgst_total),
    sgst: toFixed2(voucher.sgst_total),
    igst: toFixed2(voucher.igst_total),
  };
  // Every field here enters both `takenOff` and the printed adjustments.
  const afterLines = {
    charges: sumMoney((voucher.charges ?? []).map((charge) => charge.charge_value)),
    roundOff: toFixed2(voucher.roundoff),
    memberDiscount: deduction(voucher.member_discount),
    groupDiscount: deduction(voucher.groupDiscount),
  };
  // Lines of 1000, charges of 50 and a member discount of -100 come to 950; against a grand total
  // of 900, 50 is left to explain.
  const takenOff = subtractMoney(sumMoney([linesTotal, ...Object.values(afterLines)]), voucher.grand_total);

  // The result is negative, so adding it to `takenOff` leaves the rest: 50 and -30 give 20,
  // reported as -20.
  const orderDiscount = deduction(storedOrderDiscount(voucher.discount_amount, lineDiscounts, takenOff));
  // Redeemed reward points lower the grand total and are not stored on the voucher.
  const unexplained = sumMoney([takenOff, orderDiscount]);

  const byTaxes = sumMoney([voucher.taxable_value, ...Object.values(taxes), voucher.cess_total]);
  // A gap is reported only below a limit that grows with the number of lines; a larger one gives
  // 0, as does an invoice without lines.
  const taxRounding = subtractMoney(linesTotal, byTaxes);

  return {
    ...taxes,
    taxable: toFixed2(voucher.taxable_value),
    tax: toFixed2(voucher.tax_total),
    cess: toFixed2(voucher.cess_total),
    quantity: sumQuantities(lines.map((line) => line.quantity)),
    discount: lineDiscounts,
    discountPercent: toFixed2(voucher.discount),
    lines: linesTotal,
    adjustments: {
      ...taxes,
      ...afterLines,
      cess: toFixed2(voucher.cess_total),
      slotDiscount: isFlagOn(voucher.is_slot) ? deduction(lineDiscounts) : 0,
      discount: orderDiscount,
      otherDeductions: unexplained > ROUNDING ? -unexplained : 0,
    },
    taxRounding: Math.abs(taxRounding) < ROUNDING * lines.length ? taxRounding : 0,
    grand: toFixed2(voucher.grand_total),
    paid: toFixed2(voucher.paid_amount),
    setOff: sumMoney((voucher.payments ?? []).map((part) => (part.payment?.amount === 0 ? part.amount : 0))),
    balance: subtractMoney(voucher.grand_total, voucher.paid_amount),
  };
}
