import { subtractMoney } from "#shared/values/money.ts";
import { type Bill, billTotals, hasContent, newBill, walkInParty } from "#ui/vouchers/index.ts";
import type { Counter, CounterScreen, PosBillTab } from "./counterSlice.ts";
import { nextDiscount } from "./discounts.ts";

export const maxOpenBills = 9;

/** A tab with an empty bill. The bill has no date yet, so it is dated at the moment it is saved. */
function freshTab(screen: CounterScreen, id: string = crypto.randomUUID()): PosBillTab {
  const orderDiscount = screen === "touch" ? nextDiscount() : null;
  const bill = { ...newBill("sales_invoice"), party: walkInParty, orderDiscount, isFromCounter: true };
  return { id, bill, allowPriceEdit: false, missed: [], halfName: "" };
}

export function openCounter(screen: CounterScreen): Counter {
  const tab = freshTab(screen);
  const idle = { arriving: Promise.resolve(), saving: null, waitingItems: [], error: "" };
  return { screen, tabs: [tab], activeTabId: tab.id, capture: null, partyPickerOpen: false, ...idle };
}

export const activeIndex = ({ tabs, activeTabId }: Counter) => tabs.findIndex(({ id }) => id === activeTabId);

export function activeTab(counter: Counter): PosBillTab {
  const tab = counter.tabs[activeIndex(counter)];
  if (!tab) throw new Error("The counter has no active bill");
  return tab;
}

/** Tells each bill from the one before it, be that saved or only left. */
export const billKeyOf = (counter: Counter) => `${counter.activeTabId} ${activeTab(counter).bill.draftId}`;

export function changeTab(counter: Counter, id: string, change: (tab: PosBillTab) => PosBillTab): Counter {
  return { ...counter, tabs: counter.tabs.map((tab) => (tab.id === id ? change(tab) : tab)) };
}

/** Makes one of `tabs` the active one. The counter has a single draft, which passes to that tab's bill. */
function activate(counter: Counter, tabs: PosBillTab[], id: string): Counter {
  const { draftId } = activeTab(counter).bill;
  const next = { ...counter, tabs, activeTabId: id, capture: null, partyPickerOpen: false, error: "" };
  return changeTab(next, id, ({ bill, ...tab }) => {
    const orderDiscount = bill.orderDiscount?.value === 0 ? nextDiscount() : bill.orderDiscount;
    return { ...tab, bill: { ...bill, orderDiscount, draftId } };
  });
}

/** Money alone begins nothing but a quick bill. */
const isStarted = ({ bill, missed, halfName }: PosBillTab) =>
  hasContent(bill) || (bill.payment.amount > 0 && !bill.payment.isAhead) || missed.length > 0 || halfName !== "";

/**
 * The new bill stands right after the active one, so that one step leads back there. It takes the place and number of an
 * empty one, if any is open. Where all nine are under way, nothing changes.
 */
export function createNewTab(counter: Counter): Counter {
  const active = activeTab(counter);
  const empty = [active, ...counter.tabs].find((tab) => !isStarted(tab));
  if (!empty && counter.tabs.length === maxOpenBills) return counter;
  const fresh = freshTab(counter.screen);
  const tab = { ...fresh, bill: { ...fresh.bill, voucher_number: empty?.bill.voucher_number ?? "" } };
  const tabs = counter.tabs.flatMap((each) => (each === active ? [each, tab] : each)).filter((each) => each !== empty);
  return activate(counter, tabs, tab.id);
}

export function switchToTab(counter: Counter, id: string): Counter {
  return id === counter.activeTabId ? counter : activate(counter, counter.tabs, id);
}

export function switchTabByOffset(counter: Counter, offset: number): Counter {
  const tab = counter.tabs.at((activeIndex(counter) + offset) % counter.tabs.length);
  return tab ? switchToTab(counter, tab.id) : counter;
}

/** Takes up one of the other bills. The one under way is put in its place, unless nothing has been entered on it. */
export function resumeTab(counter: Counter, index: number): Counter {
  const left = activeTab(counter);
  const others = counter.tabs.filter((tab) => tab !== left);
  const resumed = others[index];
  if (!resumed) return counter;
  const held = others.toSpliced(index, 1, ...(isStarted(left) ? [left] : []));
  return activate(counter, [...held, resumed], resumed.id);
}

/** The tab before it takes over. The only tab stays, with a fresh bill. */
export function closeTab(counter: Counter, id: string): Counter {
  const others = counter.tabs.filter((tab) => tab.id !== id);
  if (id !== counter.activeTabId) return { ...counter, tabs: others };
  const heir = others[Math.max(activeIndex(counter) - 1, 0)];
  return heir ? activate(counter, others, heir.id) : activate(counter, [freshTab(counter.screen, id)], id);
}

/** A bill after another one of its party has been saved: it can spend no more points than that one has left. */
function withPointsLeft(bill: Bill, sold: Bill): Bill {
  if (!bill.redemption || !sold.redemption || bill.party?.id !== sold.party?.id) return bill;
  const left = subtractMoney(sold.redemption.availablePoints, billTotals(sold).redeemedPoints);
  const availablePoints = Math.min(bill.redemption.availablePoints, left);
  return { ...bill, redemption: { ...bill.redemption, availablePoints } };
}

/** Starts a fresh bill in place of the saved one. */
export function afterSale(counter: Counter): Counter {
  const { id, bill: sold } = activeTab(counter);
  const tabs = counter.tabs.map((tab) =>
    tab.id === id ? freshTab(counter.screen, id) : { ...tab, bill: withPointsLeft(tab.bill, sold) },
  );
  return { ...counter, tabs, capture: null };
}
