import { type Bill, setPayment } from "#ui/vouchers/index.ts";
import type { Counter } from "./counterSlice.ts";
import { hasLineDiscount } from "./discounts.ts";
import { activeTab, changeTab } from "./tabs.ts";

/**
 * What holds after every change: the payment of an empty bill is for the goods that follow, and a touch bill has one kind of
 * discount. A quick bill, which is not saved without a payment, loses that with its last goods.
 */
function settle(bill: Bill, { lines }: Bill, { screen }: Counter): Bill {
  if (bill.lines.length > 0)
    return screen === "touch" && hasLineDiscount(bill) ? { ...bill, orderDiscount: null } : bill;
  if (screen !== "quickBill") return setPayment(bill, { isAhead: true });
  return lines.length > 0 ? setPayment(bill, { amount: 0 }) : bill;
}

export function changeBill(counter: Counter, change: (bill: Bill) => Bill, tabId = counter.activeTabId): Counter {
  const next = changeTab(counter, tabId, (tab) => ({ ...tab, bill: settle(change(tab.bill), tab.bill, counter) }));
  return activeTab(next).bill.lines.length === 0 ? { ...next, capture: null } : next;
}

/** Ends a payment that was taken ahead, as it is not that of a customer who is named later. */
export const endPaymentAhead = (bill: Bill): Bill => (bill.payment.isAhead ? setPayment(bill, { amount: 0 }) : bill);
