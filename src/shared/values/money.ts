/** An amount as it is stored or typed: totals travel as two-decimal text, and columns may be empty. */
export type Amount = number | string | null | undefined;

/** The finite number that a value stands for, else 0. */
export function toNumber(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
}

/** The figure in a text that was typed, or copied from where it is shown, as "₹ 1,180.00" or "Rs.1180/-". */
export const plainFigure = (text: string) => text.replace(/^\s*(rs\.?|inr)|\/-\s*$|[\s,\p{Sc}]/giu, "");

/** Rounds to two decimals on the exact binary value; keeps the sign. */
export function toFixed2(value: Amount): number {
  const number = toNumber(value);
  // Most amounts are whole paise already, and the way through text is slow.
  return (Math.round(number * 100) / 100 === number ? number : Number(number.toFixed(2))) || 0;
}

/** Rounds to two decimals, halves up; anything that is not above 0 becomes 0. */
export function roundPositiveMoney(value: Amount): number {
  const number = toNumber(value);
  return number > 0 ? Math.round(number * 100) / 100 : 0;
}

/** Whole paise. Amounts are added and compared in this form, never as fractions of a rupee. */
export function toPaise(value: Amount): number {
  return Math.round(toFixed2(value) * 100);
}

export function fromPaise(paise: number): number {
  return paise / 100;
}

export function sumMoney(amounts: Iterable<Amount>): number {
  let paise = 0;
  for (const amount of amounts) paise += toPaise(amount);
  return fromPaise(paise);
}

export function subtractMoney(amount: Amount, less: Amount): number {
  return fromPaise(toPaise(amount) - toPaise(less));
}

/** Quantities may have more decimals than money. Six are kept, which only drops the dust of binary fractions. */
export function sumQuantities(quantities: Iterable<Amount>): number {
  let sum = 0;
  for (const quantity of quantities) sum += toNumber(quantity);
  return Number(sum.toFixed(6));
}

const upToTwoDecimals = new Intl.NumberFormat("en-IN", { maximumFractionDigits: 2 });
const twoDecimals = new Intl.NumberFormat("en-IN", { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** Indian grouping without trailing zeros: 12,34,567.5. */
export function formatAmount(value: Amount, locale?: string): string {
  const rounded = toFixed2(value);
  return locale ? rounded.toLocaleString(locale, { maximumFractionDigits: 2 }) : upToTwoDecimals.format(rounded);
}

/** Indian grouping with both decimals: 12,34,567.50. */
export function formatFixedAmount(value: Amount): string {
  return twoDecimals.format(toFixed2(value));
}

/** A line's quantity, with as many decimals as can be typed. Adding 1 to 0.57 would leave 1.5699999999999998. */
export const roundQuantity = (quantity: number) => Number(quantity.toFixed(4));

/** A supplier's price for one unit may have more decimals than money, as that of a screw. */
export const roundUnitPrice = (price: Amount) => roundQuantity(Math.max(toNumber(price), 0));

/** Quantities may have more decimals than money: 0.125 is not 0.13. */
export const formatQuantity = new Intl.NumberFormat("en-IN", { maximumFractionDigits: 6, signDisplay: "negative" })
  .format;

const compactSteps = [
  [1e9, "B"],
  [1e6, "M"],
  [1e3, "K"],
] as const;

/** 1250 reads "1.3K"; a value below 1000 comes back as it is. */
export function formatCompact<Value extends Amount>(value: Value): string | Value {
  const number = toNumber(value);
  const step = compactSteps.find(([size]) => number >= size);
  return step ? `${Math.round((number * 10) / step[0]) / 10}${step[1]}` : value;
}

/** Shares an amount out by weight, in whole paise that add up to it. */
export function shareOut(amount: number, weights: readonly number[]): number[] {
  let [paiseLeft, weightLeft] = [toPaise(amount), toPaise(sumMoney(weights))];
  return weights.map(toPaise).map((weight) => {
    const share = weight && Math.round(paiseLeft * (weight / weightLeft));
    paiseLeft -= share;
    weightLeft -= weight;
    return fromPaise(share);
  });
}
