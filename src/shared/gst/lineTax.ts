import type { TaxRow } from "../records/catalogue.ts";
import type { DiscountType } from "../records/columns.ts";
import { type Amount, fromPaise, toFixed2, toNumber } from "../values/money.ts";
import { taxes } from "./taxes.ts";

export interface TaxOptions {
  /** CGST and SGST within a state, IGST between states. */
  isSameState?: boolean;
  /** The business's current rates; the built-in ones by default. */
  taxList?: readonly TaxRow[];
}

/** What a line says about its discount and cess. An empty `cess_rate` means the tax code's own; 0 means none. */
export interface LineTerms {
  cess_rate?: Amount;
  item_discount?: Amount;
  item_discount_amount?: Amount;
}

export interface GstParts {
  cgst: number;
  sgst: number;
  igst: number;
  cess_rate: number;
  cess: number;
  tax_rate: number;
  /** GST without cess. */
  tax_total: number;
  taxable_value: number;
  /** GST and cess. */
  net_tax: number;
}

interface LineTax extends GstParts {
  discount_amount: number;
  discount_percent: number;
  net_total: number;
}

interface Rates {
  rate: number;
  cessRate: number;
}

export function findTax(taxList: readonly TaxRow[], code: string | null | undefined): TaxRow | undefined {
  return taxList.find((tax) => tax.code === code);
}

export function isUntaxedCode(code: string | null | undefined): boolean {
  return !code || code === "GST_NONE" || code === "GST_EXEMPT";
}

/** The rates that apply under a code, in percent. A code that the list lacks carries no GST. */
export function ratesOf(taxList: readonly TaxRow[], code: string | null | undefined, ownCessRate?: Amount): Rates {
  const tax = findTax(taxList, code);
  const cessRate = ownCessRate === "" ? tax?.cess_rate : (ownCessRate ?? tax?.cess_rate);
  return { rate: isUntaxedCode(code) ? 0 : toNumber(tax?.rate), cessRate: Math.max(toNumber(cessRate), 0) };
}

/** The taxes on an amount, or inside it when it includes them. Nothing is rounded. */
export function splitGst(
  amount: number,
  { rate, cessRate }: Rates,
  isIncluded: boolean,
  isSameState: boolean,
): GstParts {
  const taxable = isIncluded ? amount / (1 + (rate + cessRate) / 100) : amount;
  const cess = (taxable * cessRate) / 100;
  const gst = isIncluded && rate > 0 ? amount - taxable - cess : (taxable * rate) / 100;
  return {
    cgst: isSameState ? gst / 2 : 0,
    sgst: isSameState ? gst / 2 : 0,
    igst: isSameState ? 0 : gst,
    cess_rate: cessRate,
    cess,
    tax_rate: rate,
    tax_total: gst,
    taxable_value: taxable,
    net_tax: gst + cess,
  };
}

function discountOn(gross: number, terms: LineTerms, isPercent: boolean): { amount: number; percent: number } {
  if (isPercent) {
    const percent = Math.min(toNumber(terms.item_discount), 100);
    return { percent, amount: (gross * percent) / 100 };
  }
  const amount = Math.min(toNumber(terms.item_discount_amount), gross);
  return { amount, percent: gross > 0 ? (amount / gross) * 100 : 0 };
}

/** Each figure is rounded on its own, so CGST and SGST can add up to a paisa more than their total. */
export function roundEach<Figures extends Record<keyof Figures, number>>(
  figures: Figures,
  round: (figure: number) => number,
): Figures {
  return Object.fromEntries(Object.entries<number>(figures).map(([name, value]) => [name, round(value)])) as Figures;
}

/**
 * Price times quantity. A price of more than two decimals is a supplier's, whose bill rounds each line half up: its input
 * tax is his to the paisa.
 */
export function lineValue(price: number, quantity: number): number {
  const value = price * quantity;
  return toFixed2(price) === price ? value : fromPaise(Math.round(Number((value * 100).toFixed(4))));
}

interface TaxRequest extends TaxOptions {
  taxCode?: string | null;
  isTaxIncluded?: boolean;
  cartItem?: LineTerms;
}

/** The discount, taxes and total of one line of a bill. The discount comes off before tax. */
export function calculateLineTax({
  taxCode,
  isTaxIncluded = false,
  isSameState = true,
  taxList = taxes,
  cartItem = {},
  discountType = "rate",
  quantity = 1,
  itemPrice = 0,
}: TaxRequest & { discountType?: DiscountType; quantity?: number; itemPrice?: number }): LineTax {
  const gross = lineValue(itemPrice, quantity);
  const discount = discountOn(gross, cartItem, discountType === "rate");
  const amount = gross - discount.amount;
  const parts = splitGst(amount, ratesOf(taxList, taxCode, cartItem.cess_rate), isTaxIncluded, isSameState);
  const net_total = isTaxIncluded ? amount : amount + parts.net_tax;
  const figures = { ...parts, discount_amount: discount.amount, discount_percent: discount.percent, net_total };
  // A rounded rate would not give the cess again that was typed in money.
  return { ...roundEach(figures, toFixed2), cess_rate: parts.cess_rate };
}

/** For a price without a quantity, such as a booking's: the discount comes off the taxable value. */
export function calculateTaxFromTaxable({
  taxCode,
  netTaxableAmount,
  isTaxIncluded = false,
  isSameState = false,
  taxList = taxes,
  cartItem = {},
  discountType = "rate",
}: TaxRequest & { netTaxableAmount: number; discountType?: DiscountType | "percentage" }): LineTax {
  const rates = ratesOf(taxList, taxCode, isUntaxedCode(taxCode) ? 0 : cartItem.cess_rate);
  const base = splitGst(netTaxableAmount, rates, isTaxIncluded, isSameState).taxable_value;
  const discount = discountOn(base, cartItem, discountType === "percentage");
  const parts = splitGst(Math.max(base - discount.amount, 0), rates, false, isSameState);
  const net_total = parts.taxable_value + parts.net_tax;
  return {
    ...roundEach({ ...parts, discount_amount: discount.amount, net_total }, toFixed2),
    discount_percent: discount.percent,
  };
}
