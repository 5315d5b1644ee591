import { isFlagOn } from "#shared/flags.ts";
import { subtractMoney, sumMoney, toFixed2, toNumber, toPaise } from "#shared/money.ts";
import type { InvoiceLine, InvoiceTotals } from "./invoice.ts";
import { sum } from "./pagination.ts";
import type { VoucherViewRecord } from "./voucherView.ts";

type LineFigures = Pick<InvoiceLine, "total" | "discount" | "quantity">;

const deduction = (amount: number | null | undefined) => (toPaise(amount) > 0 ? -toFixed2(amount) : 0);

/** Two sums of separately rounded figures may differ by this much and still mean the same. */
const ROUNDING = 0.025;

export function buildTotals(voucher: VoucherViewRecord, lines: LineFigures[]): InvoiceTotals {
  const linesTotal = sumMoney(lines.map((line) => line.total));
  const lineDiscounts = sumMoney(lines.map((line) => line.discount));
  const taxes = {
    cgst: toFixed2(voucher.cgst_total),
    sgst: toFixed2(voucher.sgst_total),
    igst: toFixed2(voucher.igst_total),
  };
  const afterLines = {
    charges: sumMoney((voucher.charges ?? []).map((charge) => charge.charge_value)),
    roundOff: toFixed2(voucher.roundoff),
    memberDiscount: deduction(voucher.member_discount),
    groupDiscount: deduction(voucher.groupDiscount),
  };
  const takenOff = subtractMoney(sumMoney([linesTotal, ...Object.values(afterLines)]), voucher.grand_total);

  // `discount_amount` is either the sum of the line discounts, which the lines already show, or a discount on the order.
  const isSlot = isFlagOn(voucher.is_slot);
  const storedIs = (amount: number) => Math.abs(toNumber(voucher.discount_amount) - amount) < ROUNDING;
  const isOnOrder = isSlot || lineDiscounts === 0 || !storedIs(lineDiscounts) || storedIs(takenOff);
  const orderDiscount = isOnOrder ? deduction(voucher.discount_amount) : 0;

  // Redeemed reward points lower the grand total and are not stored on the voucher.
  const unexplained = sumMoney([takenOff, orderDiscount]);

  const byTaxes = sumMoney([voucher.taxable_value, ...Object.values(taxes), voucher.cess_total]);
  const taxRounding = subtractMoney(linesTotal, byTaxes);

  return {
    ...taxes,
    taxable: toFixed2(voucher.taxable_value),
    tax: toFixed2(voucher.tax_total),
    quantity: Number(sum(lines.map((line) => line.quantity)).toFixed(6)),
    discount: lineDiscounts,
    discountPercent: toFixed2(voucher.discount),
    lines: linesTotal,
    adjustments: {
      ...taxes,
      ...afterLines,
      cess: toFixed2(voucher.cess_total),
      slotDiscount: isSlot ? orderDiscount : 0,
      discount: isSlot ? 0 : orderDiscount,
      otherDeductions: unexplained > ROUNDING ? -unexplained : 0,
    },
    taxRounding: Math.abs(taxRounding) < ROUNDING * lines.length ? taxRounding : 0,
    grand: toFixed2(voucher.grand_total),
    paid: toFixed2(voucher.paid_amount),
    balance: subtractMoney(voucher.grand_total, voucher.paid_amount),
  };
}
