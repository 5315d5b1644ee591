/*
 * Checks that the order in which a sale is entered makes no difference to the bill that comes out.
 * Named steps each turn one counter into the next; enter plays them on a new counter and returns
 * the checked sale. The rows played one after the other give the reference, and generated orders
 * are compared with it.
 */
import * as fc from "fast-check";
import { expect, onTestFinished, test, vi } from "vitest";
import { taxes } from "#shared/gst/taxes.ts";
import { inAnyOrder } from "#testing/orders.ts";
import { cases } from "#testing/properties.ts";
import { createRootReducer, createStore } from "#ui/core/store/store.ts";
import { addItem, type Bill, checkSale, findDraft, setFields, setParty, setPayment } from "#ui/vouchers/index.ts";
import { changeBill } from "./bills.ts";
import type { Counter, CounterScreen } from "./counterSlice.ts";
import { addNote, setText } from "./payment.ts";
import { activeTab, afterSale, closeTab, createNewTab, openCounter, resumeTab } from "./tabs.ts";

const { dispatch } = createStore(createRootReducer([]));
/**
 * The home state, 33, differs from the customer's place of supply, 29, so choosing the customer
 * before or after the goods also puts the tax to the test.
 */
const rules = { taxList: taxes, isGstEnabled: true, homeState: 33, priceListItems: [] };
const asha = { id: 7, name: "Asha", phone_number: "9000000002", place_of_supply: 29 };

const onBill = (change: (bill: Bill) => Bill) => (counter: Counter) => changeBill(counter, change);
const sell = (product_id: number, item_price: number) =>
  onBill((bill) => addItem(bill, { product_id, product_name: "Item", tax_code: "GST_5", item_price }, rules));
const chooseAsha = onBill((bill) => setParty(bill, asha, rules));
const spendPoints = onBill((bill) => setFields(bill, { redemption: { availablePoints: 121, exchangeRate: 1 } }));

/** It takes 21 of her points. */
function sellAnotherBill(counter: Counter): Counter {
  // Reads from the inside out: a new tab, one item, the customer, the points, then the sale. The
  // item at 20 with 5 % tax comes to 21, which leaves 100 of the 121 points.
  const next = afterSale(spendPoints(chooseAsha(sell(3, 20)(createNewTab(counter)))));
  return closeTab(next, next.activeTabId);
}

/** The screen is closed, and its unfinished sale taken up again. */
async function closeAndResume(counter: Counter): Promise<Counter> {
  // The round trip through JSON gives a copy that shares no objects with the old counter and drops
  // undefined fields, as a stored draft would.
  const payload = JSON.parse(JSON.stringify({ voucherOrder: activeTab(counter).bill }));
  vi.stubGlobal("api", { getVoucherDraft: async () => ({ success: true, data: { id: "draft", payload } }) });
  const draft = await dispatch(findDraft("sales_invoice"));
  // Only the active bill is carried over, into a newly opened counter. If no draft is found, the
  // new bill stays as it is.
  return changeBill(openCounter(counter.screen), (bill) => draft ?? bill);
}

/** An empty bill is not held meanwhile, so a new one is begun. */
function lookAtHeldBill(counter: Counter): Counter {
  // Goes to the held bill and back again. If just one tab is left after the first move, the empty
  // bill was dropped, and a new tab stands in for it.
  const held = resumeTab(counter, 0);
  return held.tabs.length > 1 ? resumeTab(held, 0) : createNewTab(held);
}

const steps = {
  tea: sell(1, 200),
  soap: sell(2, 200),
  bag: sell(3, 20),
  "no bag": onBill((bill) => ({ ...bill, lines: bill.lines.filter((line) => line.product_id !== 3) })),
  Asha: chooseAsha,
  points: spendPoints,
  "another bill of Asha's": sellAnotherBill,
  "10 off": onBill((bill) => setFields(bill, { orderDiscount: { type: "amount", value: 10 } })),
  "a charge": onBill((bill) => setFields(bill, { charges: [{ charge_type: "Packing", charge_value: 30 }] })),
  "210 typed": (counter: Counter) => setText(counter, "210"),
  "a note of 100": (counter: Counter) => addNote(counter, 100),
  "450 received": onBill((bill) => setPayment(bill, { amount: 450, mode: "upi" })),
  "closed and resumed": closeAndResume,
  "a look at a held bill": lookAtHeldBill,
};
type Step = keyof typeof steps;

/** Each row keeps its order: an empty bill takes no figure, an emptied quick bill no money, and points have an owner. */
const atCounter: Step[][] = [
  ["tea", "210 typed", "soap", "a note of 100"],
  ["bag", "Asha", "points", "no bag", "another bill of Asha's"],
  ["10 off"],
  ["closed and resumed"],
  ["closed and resumed"],
];
/**
 * Tea and soap at 200 each come to 210 with 5 % tax, and the charge adds 30, so the 450 received
 * pays the bill in full. The bag is taken off again and adds nothing.
 */
const atQuickBill: Step[][] = [
  ["tea"],
  ["bag", "no bag", "450 received"],
  ["soap"],
  ["Asha"],
  ["a charge"],
  ["a look at a held bill"],
];

/**
 * The quick bill starts with a tea bill in another tab, so that there is a held bill to look at.
 * Lines stand in the order of entry, which may differ, so the items are sorted by product before
 * they are compared.
 */
async function enter(screen: CounterScreen, order: Step[]) {
  let counter = openCounter(screen);
  if (screen === "quickBill") counter = createNewTab(steps.tea(counter));
  for (const step of order) counter = await steps[step](counter);
  const { saleOrder, redeemedPoints } = dispatch(checkSale(activeTab(counter).bill));
  const items = saleOrder.items.toSorted((one, other) => Number(one.product_id) - Number(other.product_id));
  return { ...saleOrder, items, redeemedPoints };
}

test.each<[CounterScreen, Step[][]]>([
  ["keyboard", atCounter],
  ["quickBill", atQuickBill],
])("the same entries give the same bill in any order: %s", async (screen, rows) => {
  // Only Date is faked, so that sales made in different runs carry the same time while promises
  // and timers go on as usual.
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  const inTurn = await enter(screen, rows.flat());
  // Makes sure that the reference is a fully paid sale. At the keyboard, 420 for tea and soap less
  // 10 off and 100 in points leaves 310, which the typed 210 and the note of 100 cover.
  expect(inTurn.is_paid).toBe(true);
  const property = fc.asyncProperty(inAnyOrder(rows), async (order) => {
    expect(await enter(screen, order)).toEqual(inTurn);
  });
  await fc.assert(property, cases(400));
});
