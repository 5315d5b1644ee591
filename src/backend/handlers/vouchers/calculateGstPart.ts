/**
 * GST for a cart whose items name a rate instead of a code. The arithmetic itself is the shared module's. This is a
 * library that no operation of the program calls.
 */
import { findTax, type GstParts, isUntaxedCode, ratesOf, roundEach, splitGst } from "#shared/gst/lineTax.ts";
import { taxes } from "#shared/gst/taxes.ts";
import { type SummableLine, sumFigure, sumVoucherTotals } from "#shared/gst/totals.ts";
import type { ProductRow, TaxRow, Timestamps } from "#shared/records/index.ts";
import { type Amount, toNumber } from "#shared/values/money.ts";

type TaxList = readonly TaxRow[];

/** Two decimals, halves up; null for what is not a finite number. */
export function formatAmount(amount: number | null | undefined): number | null {
  // Math.round moves halves upward, also below zero: 0.125 becomes 0.13, but -0.125 becomes -0.12.
  return typeof amount === "number" && Number.isFinite(amount) ? Math.round(amount * 100) / 100 : null;
}

export function calculateSalesPriceWithTax(taxList: TaxList, code: string | null, price: number, included?: unknown) {
  const { rate, cessRate } = ratesOf(taxList, code);
  // Only the number 0 adds tax, so a price of 200 at 18% becomes 236. Any other flag, undefined
  // and false included, returns the price as given.
  return included === 0 ? price + (price * (rate + cessRate)) / 100 : price;
}

/** An untaxed amount has no taxable value. */
function partsAt(
  amount: number,
  rates: ReturnType<typeof ratesOf>,
  isTaxed: boolean,
  included: boolean,
  sameState: boolean,
) {
  return splitGst(isTaxed ? amount : 0, rates, included, sameState);
}

export function calculateGstParts(
  taxList: TaxList,
  request: { taxCode: string; netTaxableAmount: number; isTaxIncluded?: boolean; isSameState?: boolean },
): GstParts {
  // Unless told otherwise, the amount is taken as being without tax and the sale as within one
  // state.
  const { taxCode, netTaxableAmount, isTaxIncluded = false, isSameState = true } = request;
  // The same code gives both the rates and the decision whether the amount is taxed at all.
  return partsAt(netTaxableAmount, ratesOf(taxList, taxCode), !isUntaxedCode(taxCode), isTaxIncluded, isSameState);
}

interface RatedItem extends Partial<Timestamps> {
  quantity?: Amount;
  discount_percentage?: Amount;
  tax_percentage?: Amount;
  is_tax_included?: boolean | number | null;
  warehouse_id?: number | null;
  hsn?: number | string | null;
  unit?: string | null;
}

type CartProduct = Partial<Pick<ProductRow, "id" | "name" | "code" | "is_tax_included" | "created_at" | "updated_at">>;

/**
 * The shared core of both kinds of cart line. It takes the discount off first, then taxes what
 * remains, and rounds only at the end.
 */
function lineFigures(item: RatedItem, price: number, isIncluded: boolean, isSameState: boolean) {
  // A quantity that is missing or 0 counts as one piece, so a line is never priced at nothing for
  // want of it.
  const quantity = toNumber(item.quantity) || 1;
  const item_discount = toNumber(item.discount_percentage);
  const subtotal = price * quantity;
  // The discount is a percentage of the whole line: 12.5 on a subtotal of 100 leaves an amount of
  // 87.5.
  const item_discount_amount = (subtotal * item_discount) / 100;
  const amount = subtotal - item_discount_amount;
  const rate = toNumber(item.tax_percentage);
  // The item names only a rate, so there is no cess, and a rate of 0 makes the line untaxed.
  const parts = partsAt(amount, { rate, cessRate: 0 }, rate !== 0, isIncluded, isSameState);
  // These two are taken out so that the rounding below does not touch them.
  const { taxable_value, tax_rate, ...taxAmounts } = parts;
  // An included price already holds its tax, so 118 stays 118. Otherwise the tax is added: 87.5 at
  // 40% gives 87.5 + 35 = 122.5.
  const total = isIncluded ? amount : amount + parts.net_tax;
  // The tax code is looked up backwards, as the first listed tax with this rate and no cess. A
  // rate that is not listed gets GST_NONE, yet its tax amounts stay.
  return {
    quantity,
    item_discount,
    item_discount_amount,
    subtotal,
    taxable_value,
    tax_rate,
    ...roundEach({ ...taxAmounts, net_total: total, grand_total: total }, (figure) => formatAmount(figure) ?? 0),
    tax_code: taxes.find((tax) => tax.rate === rate && !tax.cess_rate)?.code ?? "GST_NONE",
  };
}

export function processCartItem(item: RatedItem & { item_price?: Amount }, isSameState: boolean, product: CartProduct) {
  // Either flag is enough: an item marked false does not override a product whose price includes
  // tax.
  const isIncluded = Boolean(item.is_tax_included || product.is_tax_included);
  const item_price = toNumber(item.item_price);
  // A missing warehouse falls back to 1 and a missing unit to PCS; the item's own timestamps win
  // over the product's.
  return {
    ...lineFigures(item, item_price, isIncluded, isSameState),
    voucher_id: null,
    product_id: product.id,
    product_name: product.name,
    product_code: product.code,
    warehouse_id: item.warehouse_id || 1,
    hsn: item.hsn || "",
    item_price,
    unit: item.unit || "PCS",
    is_tax_included: Number(isIncluded),
    created_at: item.created_at || product.created_at,
    updated_at: item.updated_at || product.updated_at,
  };
}

export function processSubscriptionCartItem(
  item: RatedItem & { sales_price?: Amount },
  isSameState: boolean,
  product: CartProduct & { product_name?: string; product_code?: string },
) {
  const price = toNumber(item.sales_price);
  // Here the product's flag alone decides whether tax is included; one on the item is not looked
  // at.
  const figures = lineFigures(item, price, Boolean(product.is_tax_included), isSameState);
  // A plan line leaves these three figures out, unlike a cart line.
  const { subtotal, taxable_value, tax_rate, ...kept } = figures;
  // The product may name itself as name and code or as product_name and product_code; the short
  // form is preferred.
  return {
    ...kept,
    type: "plan",
    product_id: product.id,
    product_name: product.name || product.product_name,
    product_code: product.code || product.product_code,
    price,
    unit: item.unit || "",
  };
}

export function calculateTotals(lines: readonly SummableLine[]) {
  // Renames discount_amount to total_discount for the caller and keeps copiedGrandTotal out of the
  // answer.
  const { discount_amount, copiedGrandTotal, ...totals } = sumVoucherTotals(lines);
  return { ...totals, total_discount: discount_amount, discount: sumFigure(lines, "item_discount") };
}

export function getTaxRate(taxList: TaxList, code?: string | null): string {
  const { rate, cessRate } = ratesOf(taxList, code);
  // Rate and cess are shown as one figure, so 14 and 12 read 26%. An untaxed code reads as a dash,
  // not as 0%.
  return isUntaxedCode(code) ? "-" : `${rate + cessRate}%`;
}

export function getTaxLabel(taxList: TaxList, code?: string | null): string {
  // A code that the list does not know, or no code at all, reads None.
  return findTax(taxList, code)?.label ?? "None";
}
