/*
 * Turns the bill of the sale form into the payload that is saved, with the points it earns and
 * spends, or throws the text that says why it cannot be saved. Missing entries are refused first,
 * which also narrows the party to one that is set. Then the totals are worked out once and checked
 * against the limits and the payment.
 */
import { homeStateOf } from "#shared/gst/states.ts";
import type { SaleOrderPayload } from "#shared/records/index.ts";
import { isWalkIn } from "#shared/records/parties.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { pointsEarned } from "#shared/rewards.ts";
import { toNumber, toPaise } from "#shared/values/money.ts";
import { type Bill, type BillParty, filledLines } from "./bill.ts";
import { cessRefusal, discountRefusal, lineDiscountRefusal } from "./limits.ts";
import { prepareVoucherPayload } from "./payload.ts";
import { billTotals } from "./totals.ts";

/** Throws what the bill still lacks. */
function validateVoucherForm(bill: Bill): asserts bill is Bill & { party: BillParty } {
  const lines = filledLines(bill);
  if (!bill.party) throw new Error("Please select a party!");
  if (!isWalkIn(bill.party) && !bill.party.phone_number) throw new Error("Please enter phone number!");
  if (lines.length === 0) throw new Error("Please select at least one product!");
  if (lines.some((line) => line.quantity <= 0)) throw new Error("Please Select quantity of the product!");
  // A charge of zero may stay nameless, but 12.75 with a blank name is refused.
  if (bill.charges.some(({ charge_type, charge_value }) => toNumber(charge_value) && !charge_type.trim()))
    throw new Error("please enter the additional charges name");
}

export interface SaleTerms {
  settings: BusinessSettings;
  userId: number | undefined;
}

interface FinishedSale {
  saleOrder: SaleOrderPayload;
  rewardPoints: number;
  redeemedPoints: number;
}

/** Checks a bill and turns it into what is saved. Throws the text to show when it cannot be saved. */
export function finishSale(bill: Bill, { settings, userId }: SaleTerms): FinishedSale {
  validateVoucherForm(bill);

  const totals = billTotals(bill);
  // Beyond 2^53 - 1 paise, a number no longer holds each whole paisa.
  if (!Number.isSafeInteger(toPaise(totals.payable))) throw new Error("The total is too large");
  // Refusals stand in the order of the rows, with the order discount last, and the first one is
  // thrown.
  const [refusal] = [
    ...filledLines(bill).flatMap((line) => [lineDiscountRefusal(line), cessRefusal(line)]),
    discountRefusal(bill.orderDiscount, totals.linesTotal),
  ].filter(Boolean);
  if (refusal) throw new Error(refusal);
  if (totals.redeemedPoints > 0 && totals.balance > 0) throw new Error("Redeem applied, complete full payment.");
  if (totals.balance < 0) throw new Error("Received payment amount cannot be greater than the total invoice amount");

  // The balance is zero or more here. With 300 of 500 still open, the sale is saved but earns no
  // points.
  return {
    saleOrder: prepareVoucherPayload(bill, totals, { userId, homeState: homeStateOf(settings) }),
    rewardPoints: totals.balance === 0 ? pointsEarned(bill.type, totals.payable, settings) : 0,
    redeemedPoints: totals.redeemedPoints,
  };
}
