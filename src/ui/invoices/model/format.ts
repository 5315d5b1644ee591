import { currencyInWords, numberInWords } from "#shared/printing/amountInWords.ts";
import { type Amount, formatFixedAmount, roundQuantity, toFixed2, toNumber } from "#shared/values/money.ts";
import type { Address, Invoice, Place, Recipient } from "./invoice.ts";

export const DECLARATION =
  "We declare that this invoice shows the actual price of the goods and all particulars are true and correct.";

function signed(value: Amount, write: (size: number) => string): string {
  const amount = toFixed2(value);
  return `${amount < 0 ? "- " : ""}${write(Math.abs(amount))}`;
}

/** With Indian grouping: "- ₹ 1,234.50". */
export function formatMoney(value: Amount, symbol = "₹"): string {
  return signed(value, (size) => `${symbol} ${formatFixedAmount(size)}`);
}

/** Without grouping: "₹ 1234.50". */
export function formatRupees(value: Amount, symbol = "₹"): string {
  return signed(value, (size) => `${symbol} ${size.toFixed(2)}`);
}

/** A fraction has two decimals, or more where two would change it: 125 grams are not 0.13 kilos. */
export function printedNumber(exact: number): string {
  const quantity = roundQuantity(exact);
  return Number.isInteger(quantity) || toFixed2(quantity) !== quantity ? String(quantity) : quantity.toFixed(2);
}

/** Amounts of more than six whole digits are set smaller, to stay on one line. */
export function amountFontSize(value: Amount): number {
  return Math.abs(toNumber(value)) >= 1e6 ? 7 : 9;
}

/** A rate as it is noted beside its amount. */
export const inBrackets = (percent: number) => `(${percent}%)`;

export function currencyWords(amount: number): string {
  return currencyInWords(amount).toUpperCase();
}

export function plainWords(amount: number): string {
  return `${numberInWords(amount).toUpperCase()} RUPEES ONLY`;
}

/** 1234.05 reads "One Thousand Two Hundred Thirty Four Rupees point Five Paise Only". */
export function amountInRupeesWords(amount: Amount): string {
  const [rupees, paise] = toFixed2(amount)
    .toFixed(2)
    .split(".")
    .map((part) => numberInWords(Math.max(0, Number(part))));
  return `${rupees} Rupees point ${paise} Paise Only`;
}

/** Joins the parts that are set. */
export function joined(separator: string, ...parts: string[]): string {
  return parts.filter(Boolean).join(separator);
}

/** A value behind its label, or nothing when there is no value. */
export function labelled(label: string, value: string): string {
  return value && `${label}${value}`;
}

export function placeText({ code, name }: Place): string {
  return joined(" - ", code, name);
}

export function cityAndState({ city, state }: Address): string {
  return joined(", ", city, state.name);
}

export function cityLine(address: Address): string {
  return joined(" - ", cityAndState(address), address.pincode);
}

/** The address on one line, as far as it is set. */
export function wholeAddress(address: Address): string {
  return joined(", ", address.street, cityLine(address));
}

/** The same, but nothing without a street. */
export function addressLine(address: Address): string {
  return address.street && wholeAddress(address);
}

/** Goods without an address of their own go where the bill goes, to whoever is named there. */
export function deliveryAddress({ shipTo, billTo }: Invoice): Recipient {
  return shipTo ?? { ...billTo, name: billTo.contact || billTo.name, contact: "" };
}

const subTypeLabels = new Map([
  ["plan", "Plan"],
  ["addon", "Addon"],
  ["setup_fee", "Setup Fee"],
]);

export function subTypeLabel(subType: string | null | undefined): string {
  return subTypeLabels.get(subType ?? "") ?? "";
}
