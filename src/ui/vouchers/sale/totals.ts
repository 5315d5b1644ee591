import { sumVoucherTotals } from "#shared/gst/totals.ts";
import { roundPositiveMoney, subtractMoney, sumMoney, toFixed2 } from "#shared/money.ts";
import { familyOf } from "../families.ts";
import { type Bill, filledLines } from "./bill.ts";

function orderDiscountOn(base: number, discount: Bill["orderDiscount"]): number {
  if (!discount) return 0;
  return Math.min(
    roundPositiveMoney(discount.type === "amount" ? discount.value : (base * discount.value) / 100),
    base,
  );
}

function memberDiscountOn(base: number, { stored, memberPricing }: Bill): number {
  const fresh = memberPricing?.isApplied ? (base * memberPricing.discount_rate) / 100 : 0;
  return Math.min(roundPositiveMoney(stored ? stored.memberDiscount : fresh), base);
}

/** The points that a bill of this amount can take, and their worth. */
export function redeemable(amount: number, { availablePoints, exchangeRate }: NonNullable<Bill["redemption"]>) {
  const value = Math.min(roundPositiveMoney(availablePoints * exchangeRate), amount);
  return { value, points: value > 0 ? Math.min(toFixed2(value / exchangeRate), availablePoints) : 0 };
}

export type BillTotals = ReturnType<typeof billTotals>;

/** Every figure of a bill, in the order in which each comes off or on. */
export function billTotals(bill: Bill) {
  const sums = sumVoucherTotals(filledLines(bill));
  const linesTotal = roundPositiveMoney(sums.grand_total);
  const orderDiscount = orderDiscountOn(linesTotal, bill.orderDiscount);
  const discounted = subtractMoney(linesTotal, orderDiscount);
  const rounded = bill.isRoundedOff ? Math.round(discounted) : discounted;
  const memberDiscount = memberDiscountOn(rounded, bill);
  /** The most that points can pay. */
  const redeemCap = subtractMoney(rounded, memberDiscount);
  const redeemed = bill.redemption
    ? redeemable(redeemCap, bill.redemption)
    : { value: Math.min(bill.stored?.redeemedAmount ?? 0, redeemCap), points: 0 };
  const charges = sumMoney(bill.charges.map((charge) => charge.charge_value));
  const payable = sumMoney([redeemCap, -redeemed.value, charges]);

  const receivedEarlier = bill.stored?.received ?? 0;
  const open = Math.max(subtractMoney(payable, receivedEarlier), 0);
  const offered = bill.markAsPaid ? open : roundPositiveMoney(bill.payment.amount);
  const receivedNow = familyOf(bill.type).takesPayment ? offered : 0;

  return {
    /** The unrounded sums over the lines. */
    sums,
    linesTotal,
    orderDiscount,
    roundoff: subtractMoney(rounded, discounted),
    memberDiscount,
    redeemCap,
    redeemedAmount: redeemed.value,
    redeemedPoints: redeemed.points,
    charges,
    /** The voucher's grand total. */
    payable,
    receivedEarlier,
    /** What can still be taken now. */
    open,
    receivedNow,
    /** Below 0 when more was handed over than is payable. */
    balance: sumMoney([payable, -receivedEarlier, -receivedNow]),
  };
}
