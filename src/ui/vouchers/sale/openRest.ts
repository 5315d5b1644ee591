import { voucherRules } from "#shared/documents/voucherTypes.ts";
import { isWalkIn } from "#shared/records/parties.ts";
import { sumMoney } from "#shared/values/money.ts";
import { type Bill, hasStoredParty, isDueLater } from "./bill.ts";
import { billTotals } from "./totals.ts";

/** In rupees: less is let off. */
const LEAST_OPEN = 10;

/** Whether a bill leaves money open that nobody can be asked for. */
export function isOwedByNobody(bill: Bill): boolean {
  const { payable, balance } = billTotals(bill);
  const isOpen = balance >= LEAST_OPEN || (balance > 0 && balance === payable);
  return isOpen && isWalkIn(bill.party) && !isDueLater(bill);
}

/** Another way of payment would take the place of the one that was entered. */
export const openRestMessage =
  "Nobody is named who could owe the rest. Was it paid another way? Save, and add it under Payments.";

/** What an edited voucher has in the balance of its party. */
export function ownBalanceOf(bill: Bill): number {
  if (!bill.stored || !hasStoredParty(bill)) return 0;
  const { roundoff, received } = bill.stored;
  return voucherRules[bill.type].balance * sumMoney([roundoff.base, roundoff.amount, -received]);
}
