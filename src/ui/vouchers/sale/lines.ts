import { findTax, ratesOf } from "#shared/gst/lineTax.ts";
import { isSameState } from "#shared/gst/placeOfSupply.ts";
import { buildVoucherLine, type CartItem } from "#shared/gst/voucherLine.ts";
import type { ProductType } from "#shared/records/index.ts";
import {
  type Amount,
  roundPositiveMoney,
  roundQuantity,
  roundUnitPrice,
  toFixed2,
  toNumber,
} from "#shared/values/money.ts";
import {
  type Bill,
  type BillLine,
  type BillRules,
  filledLines,
  type GivenTerms,
  isFilled,
  isFree,
  type PricedLine,
} from "./bill.ts";
import { priceListRate } from "./priceList.ts";

// A change replaces only the lines that it touches, so the other rows of a long bill are not drawn again.

type PricedTerms = CartItem & GivenTerms & { tax_rate?: number };
type LineTerms = PricedTerms & Pick<BillLine, "key" | "followsPriceList" | "hasTypedQuantity" | "open">;

export const NO_DISCOUNT = { givenDiscount: 0, discount_type: "rate" } as const;

/** A line's discount as it was given, in percent or in money. */
export function givenDiscountOf({ discount_type, givenDiscount, item_discount, item_discount_amount }: PricedTerms) {
  const type = discount_type || "rate";
  return { type, value: toNumber(givenDiscount ?? (type === "rate" ? item_discount : item_discount_amount)) };
}

/** The rate at which a line bears so much cess. The more of it a price includes, the less is taxable. */
export function cessRateFor(cess: number, { is_tax_included, taxable_value, net_total, tax_rate }: PricedLine): number {
  if (net_total === 0) return 0;
  const taxable = is_tax_included ? Math.max(net_total - cess, 0.01) / (1 + tax_rate / 100) : taxable_value;
  return (cess / taxable) * 100;
}

/** What the GST arithmetic is given for a line under the rules of the business. */
export function ruledTerms(terms: PricedTerms, placeOfSupply: number | null, rules: BillRules) {
  const { tax_code, tax_rate, cess_rate } = terms;
  const givenTax = terms.givenTax ?? { tax_code: tax_code || "GST_NONE", tax_rate, cess_rate };
  const { tax_code: code, tax_rate: rate } = givenTax;
  // A stored line keeps its rate when its tax code has since been deleted.
  const isRetired = code && rate && !findTax(rules.taxList, code);
  const taxList = isRetired ? [{ code, rate, label: code, cess_rate: null }] : rules.taxList;
  const tax = rules.isGstEnabled ? givenTax : { tax_code: "GST_NONE", cess_rate: 0 };
  const { value } = givenDiscountOf(terms);
  const { hasTypedCess, addsGst } = terms;
  const given: GivenTerms = { givenDiscount: value, hasTypedCess, addsGst, ...(!rules.isGstEnabled && { givenTax }) };
  return {
    item: { ...terms, ...tax, item_discount: value, item_discount_amount: value },
    options: { taxList, isSameState: isSameState(placeOfSupply, rules.homeState) },
    given,
  };
}

function rebuild(terms: LineTerms, bill: Bill, rules: BillRules): BillLine {
  const { key, followsPriceList, hasTypedQuantity, open } = terms;
  const { item, options, given } = ruledTerms(terms, bill.place_of_supply, rules);
  return { ...buildVoucherLine(item, options), key, followsPriceList, hasTypedQuantity, open, ...given };
}

/** A discount or cess that is new to a line makes its column show. One that the line had before leaves it hidden. */
function withLines(bill: Bill, lines: BillLine[]): Bill {
  const brings = (rate: "item_discount" | "cess_rate") =>
    lines.some((line, index) => line[rate] > 0 && !toNumber(bill.lines[index]?.[rate]));
  return {
    ...bill,
    lines,
    discountEnabled: bill.discountEnabled || brings("item_discount"),
    cessEnabled: bill.cessEnabled || brings("cess_rate"),
  };
}

function replaceLine(bill: Bill, key: number, replace: (line: BillLine) => BillLine): Bill {
  return withLines(
    bill,
    bill.lines.map((line) => (line.key === key ? replace(line) : line)),
  );
}

function emptyVoucherLine(key: number): BillLine {
  return {
    ...buildVoucherLine({ quantity: 1, unit: "PCS", type: "goods", tax_code: "GST_NONE" }),
    key,
    followsPriceList: false,
  };
}

export const nextLineKey = ({ lines }: { lines: readonly { key: number }[] }) =>
  Math.max(0, ...lines.map((line) => line.key)) + 1;

export function addEmptyLine(bill: Bill): Bill {
  return { ...bill, lines: [...bill.lines, emptyVoucherLine(nextLineKey(bill))] };
}

const LEAST_ROWS = 3;

/** The form shows at least three rows, the last of them empty. */
export function withSpareLines(bill: Bill): Bill {
  const last = bill.lines.at(-1);
  return last && isFree(last) && bill.lines.length >= LEAST_ROWS ? bill : withSpareLines(addEmptyLine(bill));
}

export function clearLine(bill: Bill, key: number): Bill {
  return replaceLine(bill, key, () => emptyVoucherLine(key));
}

/** Notes the name without goods that a line's field is left with, or that it has none any more. It begins with the line's quantity. */
export function openLine(bill: Bill, key: number, typed: string): Bill {
  return replaceLine(bill, key, (line) => {
    const { quantity, hasTypedQuantity } = line;
    const begun = line.open ?? { ...emptyVoucherLine(key), quantity, hasTypedQuantity };
    return { ...line, open: typed ? { ...begun, typed } : undefined };
  });
}

export function removeLine<Cart extends { lines: { key: number }[] }>(cart: Cart, key: number): Cart {
  return { ...cart, lines: cart.lines.filter((line) => line.key !== key) };
}

/**
 * Puts an item in a row, with the discount of the price lists. It takes over the quantity: of an empty row, that is 1. A price that was
 * typed ahead of the goods stays.
 */
export function setLineItem(bill: Bill, key: number, item: CartItem, rules: BillRules): Bill {
  const givenDiscount = priceListRate(bill, item.product_id ?? null, rules);
  const terms = { ...item, ...NO_DISCOUNT, givenDiscount, key, followsPriceList: true };
  return replaceLine(bill, key, (held) => {
    const { quantity, hasTypedQuantity } = held.open ?? held;
    const line = rebuild({ ...terms, quantity, hasTypedQuantity }, bill, rules);
    const item_price = held.open?.item_price;
    return item_price ? rebuild({ ...line, ...changedTerms(line, { item_price }, rules) }, bill, rules) : line;
  });
}

/** Units of weight and measure: kilograms, litres, metres and the like. */
const measures = new Set(
  ["KGS", "GMS", "MTS", "TON", "LTR", "MLR", "MLT", "KLR", "UGS", "CCM", "CBM"].concat([
    "CMS",
    "MTR",
    "KME",
    "YDS",
    "GYD",
    "SQF",
    "SQM",
    "SQY",
  ]),
);

/** Each bag of rice has a weight of its own, and so a line. */
const isMeasured = ({ unit }: CartItem) => measures.has(unit ?? "");

/**
 * One more of an item, as a scan adds it: to the line that holds its product, else in the first free row. A line whose
 * quantity was typed is complete, unless the screen has `oneLineEach`.
 */
export function addItem(bill: Bill, item: CartItem, rules: BillRules, oneLineEach = false): Bill {
  const isOpen = (line: BillLine) => oneLineEach || !(line.hasTypedQuantity || isMeasured(item));
  const held = bill.lines.findLast((line) => item.product_id && line.product_id === item.product_id && isOpen(line));
  if (held) {
    const quantity = roundQuantity(held.quantity + 1);
    return replaceLine(bill, held.key, (line) => rebuild({ ...line, quantity }, bill, rules));
  }
  const free = bill.lines.find(isFree);
  return setLineItem(free ? bill : addEmptyLine(bill), free?.key ?? nextLineKey(bill), item, rules);
}

export type LineChange =
  | { type: ProductType }
  | { hsn: string }
  | { tax_code: string }
  | { quantity: Amount }
  | { item_price: Amount }
  | { item_discount: Amount }
  | { item_discount_amount: Amount }
  | { cess_rate: number };

/** What a change asks of a line. With a new tax, the cess rate of the old one goes, and one that was typed stays. */
export function changedTerms(
  { tax_code, cess_rate, hasTypedCess, item_price, is_tax_included, addsGst }: PricedLine,
  change: LineChange,
  { taxList, isGstEnabled }: BillRules,
): Partial<Omit<LineTerms, "key" | "sub_type">> {
  if ("quantity" in change) return { quantity: roundQuantity(Math.max(toNumber(change.quantity), 0)) };
  // A typed price is before tax, whatever the product's own price is. The field of a sale's price takes two decimals.
  if ("item_price" in change) {
    const typed = { item_price: roundUnitPrice(change.item_price) };
    // While GST is off, it is what was agreed, and no tax comes on top at a renewal after the switch.
    if (!isGstEnabled) return typed;
    return { ...typed, is_tax_included: 0, addsGst: addsGst || (is_tax_included === 1 && item_price > 0) };
  }
  if ("tax_code" in change) {
    const tax = findTax(taxList, tax_code);
    const isTyped = hasTypedCess ?? (tax !== undefined && toNumber(tax.cess_rate) !== cess_rate);
    return { ...change, tax_rate: 0, cess_rate: isTyped ? cess_rate : null, hasTypedCess: isTyped };
  }
  if ("item_discount" in change) {
    return { givenDiscount: roundPositiveMoney(change.item_discount), discount_type: "rate", followsPriceList: false };
  }
  if ("item_discount_amount" in change) {
    const givenDiscount = roundPositiveMoney(change.item_discount_amount);
    return { givenDiscount, discount_type: "amount", followsPriceList: false };
  }
  if ("cess_rate" in change) return { ...change, hasTypedCess: change.cess_rate > 0 };
  return change;
}

/** Sets one field of a line and works out its figures again. */
export function changeLine(bill: Bill, key: number, change: LineChange, rules: BillRules): Bill {
  const typed = "quantity" in change && { hasTypedQuantity: toNumber(change.quantity) > 0 };
  const edit = (line: BillLine) => rebuild({ ...line, ...changedTerms(line, change, rules), ...typed }, bill, rules);
  return replaceLine(bill, key, (line) =>
    line.open ? { ...line, open: { ...line.open, ...edit(line.open) } } : edit(line),
  );
}

/** Switching discounts off takes them off every line. */
export function switchDiscounts(bill: Bill, discountEnabled: boolean, rules: BillRules): Bill {
  const strip = (line: BillLine) =>
    givenDiscountOf(line).value > 0 || line.item_discount_amount > 0
      ? rebuild({ ...line, ...NO_DISCOUNT, followsPriceList: false }, bill, rules)
      : line;
  return { ...bill, discountEnabled, lines: discountEnabled ? bill.lines : bill.lines.map(strip) };
}

/** Switching the HSN column off takes the code off every line. */
export function switchHsn(bill: Bill, hsnEnabled: boolean): Bill {
  return { ...bill, hsnEnabled, lines: hsnEnabled ? bill.lines : bill.lines.map((line) => ({ ...line, hsn: null })) };
}

/**
 * Brings the lines in step with the bill's place of supply and date and with the business's rules.
 * A line that is in step keeps its figures, so opening an old voucher changes none.
 */
export function applyRules(bill: Bill, rules: BillRules): Bill {
  const isIntraState = isSameState(bill.place_of_supply, rules.homeState);
  const lines = bill.lines.map((line) => {
    if (!isFilled(line)) return line;
    const item_discount = line.followsPriceList ? priceListRate(bill, line.product_id, rules) : line.item_discount;
    const hasWrongSplit = isIntraState ? line.igst > 0 : line.cgst > 0;
    // A new line may have come ahead of its tax, which another desk has just made.
    const isNew = !bill.stored || !line.id;
    const lacksRate = isNew && line.tax_rate === 0 && ratesOf(rules.taxList, line.tax_code).rate > 0;
    const hasWrongTax = rules.isGstEnabled
      ? line.givenTax || lacksRate
      : line.tax_code !== "GST_NONE" || line.cess_rate > 0;
    const isInStep = toFixed2(item_discount) === toFixed2(line.item_discount) && !hasWrongSplit && !hasWrongTax;
    if (isInStep) return line;
    const terms = { ...line, ...(line.followsPriceList && { givenDiscount: item_discount }) };
    return rebuild(lacksRate ? { ...terms, cess_rate: line.cess_rate || null } : terms, bill, rules);
  });
  return lines.every((line, index) => line === bill.lines[index]) ? bill : withLines(bill, lines);
}

/** The figures of an earlier state of the bill. What has been chosen or has arrived since then stays. */
export function withFiguresOf(earlier: Bill, bill: Bill, rules: BillRules): Bill {
  if (earlier === bill) return bill;
  const restored: Bill = {
    ...earlier,
    voucher_number: bill.voucher_number,
    party: bill.party,
    place_of_supply: bill.place_of_supply,
    billing: bill.billing,
    shipTo: bill.shipTo,
    shipping: bill.shipping,
    memberPricing: bill.memberPricing,
    redemption: bill.redemption,
    stored: bill.stored,
  };
  return applyRules(restored, rules);
}

/**
 * A bill that is taken up again, with the items that were scanned before it was found. Those keep their keys, and with
 * them the keyboard.
 */
export function withItemsOf(scanned: Bill, resumed: Bill): Bill {
  const items = filledLines(scanned);
  if (items.length === 0) return resumed;
  const entered = resumed.lines.filter((line) => !isFree(line));
  const own = entered.map((line) => ({ ...line, key: line.key + nextLineKey(scanned) }));
  return withLines(resumed, [...own, ...items]);
}
