import { type Bill, filledLines, setPayment, walkInParty } from "#ui/vouchers/index.ts";
import type { Counter } from "./counterSlice.ts";
import { hasLineDiscount } from "./discounts.ts";
import { activeTab, changeTab } from "./tabs.ts";

/**
 * What holds after every change: an empty bill takes no money, one that has lost its last goods is unpaid again, and a touch
 * bill has one kind of discount. Only a quick bill may be paid before it has any goods.
 */
function settle(bill: Bill, { lines }: Bill, { screen }: Counter): Bill {
  if (screen === "quickBill" && lines.length === 0) return bill;
  if (bill.lines.length === 0)
    return { ...setPayment(bill, { amount: 0 }), markAsPaid: bill.markAsPaid && lines.length === 0 };
  return screen === "touch" && hasLineDiscount(bill) ? { ...bill, orderDiscount: null } : bill;
}

export function changeBill(counter: Counter, change: (bill: Bill) => Bill, tabId = counter.activeTabId): Counter {
  const next = changeTab(counter, tabId, (tab) => ({ ...tab, bill: settle(change(tab.bill), tab.bill, counter) }));
  return activeTab(next).bill.lines.length === 0 ? { ...next, capture: null } : next;
}

/** A card or UPI payment that may have been charged is settled on the invoice form, which can show it. */
export const isForCounter = (draft: Bill) => !draft.unresolvedPayment && !draft.payment.reference_number;

/** The invoice form shares its drafts with the counter, which has no empty rows. */
export const billFromDraft = (draft: Bill): Bill => ({
  ...draft,
  party: draft.party ?? walkInParty,
  lines: filledLines(draft),
});
