import { type Registration, stateOf } from "../gst/states.ts";
import { type SummableLine, voucherTotalColumns } from "../gst/totals.ts";
import { buildVoucherLine, type CartItem, type VoucherLine } from "../gst/voucherLine.ts";
import type { ProductRow, SubscriptionItemInput, VoucherRow } from "../records/index.ts";
import { today } from "../time/dates.ts";
import { parseRecord } from "../values/json.ts";
import { type Amount, subtractMoney, sumMoney, toFixed2, toNumber, toPaise } from "../values/money.ts";
import type { PlanTerms } from "./cycles.ts";

/** Only an add-on may have a fractional quantity, since it can be goods that are sold by weight. */
export function hasSoundQuantity({ type, quantity }: { type?: unknown; quantity?: unknown }): boolean {
  return type === "addon" || Number.isInteger(toNumber(quantity));
}

/** A membership's line as the GST arithmetic reads it. */
export function cartItemOf(line: SubscriptionItemInput, isDiscounted = true) {
  const { product_id, product_code, unit, item_discount, item_discount_amount } = line;
  return {
    product_id,
    product_code: product_code ?? undefined,
    unit: unit ?? undefined,
    type: "service",
    item_price: toNumber(line.quantity) > 0 ? toNumber(line.price) : 0,
    quantity: toNumber(line.quantity),
    tax_code: line.tax_code ?? null,
    cess_rate: toNumber(line.cess_rate),
    is_tax_included: line.is_tax_included ?? 0,
    discount_type: line.discount_type || "rate",
    ...(isDiscounted && { item_discount, item_discount_amount }),
  } satisfies CartItem;
}

/** A line of the bill that a sale brings. Its rate, discount amount and tax split are those that the form showed. */
export function soldLine(line: SubscriptionItemInput, product: Pick<ProductRow, "name" | "hsn">): VoucherLine {
  const details = { product_name: line.product_name || product.name, hsn: product.hsn };
  const item = { ...cartItemOf(line), ...details, tax_code: "SOLD" };
  const taxList = [{ code: item.tax_code, label: "", rate: toNumber(line.tax_rate), cess_rate: null }];
  // A percentage is not rounded before tax: working from its rounded amount could miss the form's figures by a paisa.
  const asTyped = buildVoucherLine(item, { taxList });
  const isSameDiscount = toPaise(asTyped.item_discount_amount) === toPaise(line.item_discount_amount);
  return {
    ...(isSameDiscount ? asTyped : buildVoucherLine(item, { taxList, discountType: "amount" })),
    tax_code: line.tax_code ?? null,
    discount_type: item.discount_type,
    item_discount: toNumber(line.item_discount),
    cgst: toNumber(line.cgst),
    sgst: toNumber(line.sgst),
    igst: toNumber(line.igst),
  };
}

/** How the sum of a bill's lines becomes its total. */
export interface ClosingTerms {
  isRounded: boolean;
  groupPercent: number;
}

/** The lines are added up, then rounded to the rupee; a group's discount comes off last, after GST. */
export function membershipTotals(lines: readonly SummableLine[], { isRounded, groupPercent }: ClosingTerms) {
  const sums = voucherTotalColumns(lines);
  const total = isRounded ? Math.round(sums.grand_total) : sums.grand_total;
  const groupDiscount = toFixed2((total * groupPercent) / 100);
  return {
    ...sums,
    roundoff: subtractMoney(total, sums.grand_total),
    group_membership_discount: groupDiscount,
    grand_total: subtractMoney(total, groupDiscount),
  };
}

/**
 * The `metadata` of a membership's bill: the plan whose cycle it pays for, since the membership may change to another
 * later. The first bill also notes its closing terms, which each renewal repeats. Its figures need not show them: a
 * free bill has no discount, and a total in whole rupees no round-off.
 */
export const billNote = (billed_plan: PlanTerms, closing_terms?: ClosingTerms) => ({ billed_plan, closing_terms });

type ClosedBill = { grand_total: Amount; roundoff: Amount; metadata?: unknown };

/** The closing terms of a bill. Without a sound note of them they are worked out from its figures. */
export function closingTermsOf(bill: ClosedBill, groupDiscount: Amount): ClosingTerms {
  const { isRounded, groupPercent: noted } = parseRecord(parseRecord(bill.metadata)?.closing_terms) ?? {};
  if (typeof noted === "number" && noted >= 0 && noted <= 100)
    return { isRounded: isRounded === true, groupPercent: noted };

  const total = sumMoney([bill.grand_total, groupDiscount]);
  const share = total > 0 ? (toNumber(groupDiscount) / total) * 100 : 0;
  // The plainest percentage that gives the discount: 10, not the 10.0003 that its rounded paise would suggest.
  const candidates = [0, 1, 2].map((decimals) => Number(share.toFixed(decimals)));
  const groupPercent = candidates.find((percent) => toPaise((total * percent) / 100) === toPaise(groupDiscount));
  return { isRounded: toPaise(bill.roundoff) !== 0, groupPercent: groupPercent ?? share };
}

/**
 * Where the renewals of a membership are supplied; null for the home state. A club may have corrected either state since
 * the sale: what was sold within its own renews within the present one, and the rest goes by the party's present place.
 */
export const renewalPlace = (
  party: Registration | null | undefined,
  firstBill: Pick<VoucherRow, "supply_type"> | null | undefined,
) => (firstBill?.supply_type?.startsWith("INTRA") ? null : stateOf(party));

/** The date of a bill for a cycle that starts on a day. It is never one to come, whose month and year would get the GST. */
export const billDateFor = (start: string) => (start < today() ? start : today());

/** What sets a membership's bill apart from other sales invoices. Its subtotal is the total before a group's discount. */
export function billColumns(totals: { grand_total: Amount; roundoff?: Amount; group_membership_discount?: Amount }) {
  const grand_total = toFixed2(totals.grand_total);
  return {
    is_subscription: 1,
    subtotal: sumMoney([grand_total, totals.group_membership_discount]),
    roundoff: toFixed2(totals.roundoff),
    grand_total,
    is_closed: Number(grand_total === 0),
    payment_terms: 0,
    tnc: "",
  };
}
