/*
 * Works out what a bill comes to, without changing the bill. `billTotals` sums the filled lines,
 * takes off the order discount, the member's discount and the redeemed points, then adds charges
 * and rounds last. Each step works on what the one before has left, so moving one changes the
 * figures after it. The stored member discount and round-off are used again while their base is
 * unchanged.
 */
import { sumVoucherTotals } from "#shared/gst/totals.ts";
import { roundPositiveMoney, subtractMoney, sumMoney, toFixed2 } from "#shared/values/money.ts";
import { familyOf } from "../families.ts";
import { type Bill, filledLines, hasStoredParty, isMarkedAsPaid } from "./bill.ts";

function orderDiscountOn(base: number, discount: Bill["orderDiscount"]): number {
  if (!discount) return 0;
  // Never more than the base: an amount of 500 on 300 takes off 300, while 10 percent takes off
  // 30.
  return Math.min(
    roundPositiveMoney(discount.type === "amount" ? discount.value : (base * discount.value) / 100),
    base,
  );
}

function memberDiscountOn(base: number, bill: Bill) {
  const kept = hasStoredParty(bill) ? bill.stored?.memberDiscount : undefined;
  const rate = kept?.rate ?? (bill.memberPricing?.isApplied ? bill.memberPricing.discount_rate : 0);
  // A kept amount stands while its base does. With 45 kept on 900 at 5 percent, a base of 1000 is
  // worked out anew as 50.
  const amount = kept?.base === base ? kept.amount : Math.min(roundPositiveMoney((base * rate) / 100), base);
  return { rate, amount };
}

function roundoffOn(base: number, { isRoundedOff, stored }: Bill): number {
  if (!isRoundedOff) return 0;
  const kept = stored?.roundoff;
  // A base of 99.60 gives 0.40, and one of 100.40 gives -0.40. A kept amount of 0 is worked out
  // again.
  return kept?.amount && kept.base === base ? kept.amount : subtractMoney(Math.round(base), base);
}

/** The points that a bill of this amount can take, and their worth. */
export function redeemable(amount: number, { availablePoints, exchangeRate }: NonNullable<Bill["redemption"]>) {
  const value = Math.min(roundPositiveMoney(availablePoints * exchangeRate), amount);
  // 100 points at 0.5 are worth 50; an amount of 30 takes 60 of them. A rate of 0 makes the value
  // 0, so nothing is divided by it.
  return { value, points: value > 0 ? Math.min(toFixed2(value / exchangeRate), availablePoints) : 0 };
}

export type BillTotals = ReturnType<typeof billTotals>;

/** Every figure of a bill, in the order in which each comes off or on. */
export function billTotals(bill: Bill) {
  const sums = sumVoucherTotals(filledLines(bill));
  const linesTotal = roundPositiveMoney(sums.grand_total);
  const orderDiscount = orderDiscountOn(linesTotal, bill.orderDiscount);
  const discounted = subtractMoney(linesTotal, orderDiscount);
  const member = memberDiscountOn(discounted, bill);
  /** The most that points can pay. */
  const redeemCap = Math.max(subtractMoney(discounted, member.amount), 0);
  // Without a redemption on the bill, the stored amount still comes off, up to the cap, but no
  // points are counted.
  const redeemed = bill.redemption
    ? redeemable(redeemCap, bill.redemption)
    : { value: Math.min(bill.stored?.redeemedAmount ?? 0, redeemCap), points: 0 };
  const charges = sumMoney(bill.charges.map((charge) => charge.charge_value));
  // Charges come on after the cap is set, so neither discounts nor points reduce them.
  const unrounded = sumMoney([redeemCap, -redeemed.value, charges]);
  const roundoff = roundoffOn(unrounded, bill);
  const payable = sumMoney([unrounded, roundoff]);

  const receivedEarlier = (hasStoredParty(bill) ? bill.stored?.received : bill.stored?.receivedForItAlone) ?? 0;
  const open = Math.max(subtractMoney(payable, receivedEarlier), 0);
  // Marked as paid, the bill takes exactly what is open. A typed amount has no upper limit here,
  // which is how the balance can fall below 0.
  const offered = isMarkedAsPaid(bill) ? open : roundPositiveMoney(bill.payment.amount);
  const receivedNow = familyOf(bill.type).takesPayment ? offered : 0;

  return {
    /** The unrounded sums over the lines. */
    sums,
    linesTotal,
    orderDiscount,
    memberRate: member.rate,
    memberDiscount: member.amount,
    redeemCap,
    redeemedAmount: redeemed.value,
    redeemedPoints: redeemed.points,
    charges,
    roundoff,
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
