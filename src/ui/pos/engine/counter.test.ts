/*
 * Checks the counter as a chain of pure functions: each takes a counter and returns the next one,
 * so a test nests its calls and compares only the end state. Bills are told apart by their totals,
 * which is why the amounts within a scenario differ. Tabs, payment, missed texts, discounts and
 * goods lookup need no store. The save does, because it reads the state again after each wait.
 */
import { describe, expect, test, vi } from "vitest";
import { taxes } from "#shared/gst/taxes.ts";
import type { ProductGraph } from "#shared/records/index.ts";
import { cachedTaxList, priceListItems } from "#ui/catalogue/index.ts";
import { createRootReducer, createStore } from "#ui/core/store/store.ts";
import { addItem, type Bill, type BillRules, billTotals, removeLine } from "#ui/vouchers/index.ts";
import { indexGoods } from "../products/goods.ts";
import { onShelf, toShelf } from "../touch/shelf.ts";
import { changeLater } from "./actions.ts";
import { changeBill, endPaymentAhead } from "./bills.ts";
import { type Counter, counterChanged, counterSlice } from "./counterSlice.ts";
import { addNote, endCapture, isRefused, receiveExact, startCapture, typeAmount } from "./payment.ts";
import { ringUp } from "./ringUp.ts";
import { submitBill } from "./save.ts";
import {
  activeIndex,
  activeTab,
  afterSale,
  closeTab,
  createNewTab,
  openCounter,
  resumeTab,
  switchTabByOffset,
} from "./tabs.ts";

/**
 * Only product 2 has this discount, so goods sold under the default product 1 keep their full
 * price.
 */
const price_list = { type: "product", discount_rate: 12, is_time_based: 0, start_date: null, end_date: null };
const rules: BillRules = {
  taxList: taxes,
  isGstEnabled: true,
  homeState: 33,
  priceListItems: [{ product_id: 2, price_list }],
};

const sell = (counter: Counter, item_price: number, product_id = 1) =>
  changeBill(counter, (bill) => addItem(bill, { product_id, product_name: "Item", item_price }, rules));
/**
 * Goes through `changeBill`, so the fields set here are still subject to `settle`: an order
 * discount set beside a line discount would be dropped on the touch screen.
 */
const withFields = (counter: Counter, fields: Partial<Bill>) => changeBill(counter, (bill) => ({ ...bill, ...fields }));
const billOf = (counter: Counter) => activeTab(counter).bill;
const receivedOn = (counter: Counter) => ({
  amount: billTotals(billOf(counter)).receivedNow,
  mode: billOf(counter).payment.mode,
});
const totalsOf = ({ tabs }: Counter) => tabs.map(({ bill }) => billTotals(bill).payable);
const redemption = { availablePoints: 50, exchangeRate: 1 };

describe("the tabs", () => {
  const first = sell(openCounter("keyboard"), 10);
  // Leaves the tabs as 10, 20, 30 with the last one active. The cases below count their offsets
  // from there.
  const three = sell(createNewTab(sell(createNewTab(first), 20)), 30);

  test.each([
    ["the last", 0, [10, 20], 1],
    ["the first", 1, [20, 30], 0],
    ["the middle one", -1, [10, 30], 0],
  ])("closing %s hands the counter and its draft to a neighbour", (_, offset, totals, active) => {
    // Offsets wrap round: from index 2, an offset of 1 gives 3 % 3 = 0, the first tab, and -1
    // gives the middle one.
    const moved = switchTabByOffset(three, offset);
    const closed = closeTab(moved, moved.activeTabId);
    expect([totalsOf(closed), activeIndex(closed)]).toEqual([totals, active]);
    // The counter has one draft, which `activate` hands on, so it is still the one that the very
    // first bill began with.
    expect(billOf(closed).draftId).toBe(billOf(first).draftId);
  });

  test("closing the only one leaves it with a fresh bill", () => {
    const closed = closeTab(first, first.activeTabId);
    expect([closed.activeTabId, totalsOf(closed)]).toEqual([first.activeTabId, [0]]);
  });

  test("a new bill stands next to the active one, and takes up an empty one that is open", () => {
    // Tabs 10, 20, 30 with the first active become 10, 5, 20, 30, and the sale then empties the 5.
    // The empty tab is therefore in the middle, where a new bill can be asked for from it and from
    // either side.
    const sold = afterSale(sell(createNewTab(switchTabByOffset(three, 1)), 5));
    const next = [sold, switchTabByOffset(sold, -1), switchTabByOffset(sold, 1)].map(createNewTab);
    expect(next.map((counter) => [totalsOf(counter), activeIndex(counter)])).toEqual([
      [[10, 0, 20, 30], 1],
      [[10, 0, 20, 30], 1],
      [[10, 20, 0, 30], 2],
    ]);
  });

  test("a bill that is taken up changes places with the one under way, and leaves none that is empty", () => {
    const resumed = resumeTab(three, 0);
    // The 30 under way takes the place of the 10, which moves to the end. In the second case the
    // active bill is empty, so it is dropped and the 30 leaves only 20 and 10 behind.
    expect([resumed, resumeTab(createNewTab(resumed), 0)].map(totalsOf)).toEqual([
      [30, 20, 10],
      [20, 10, 30],
    ]);
  });

  test("a sale ends its draft, and its points cannot be spent again on another tab", () => {
    const asha = { party: { id: 7, name: "Asha" }, redemption };
    const counter = withFields(sell(createNewTab(withFields(first, asha)), 80), asha);
    const next = afterSale(counter);
    // Both bills count on the same 50 points. Before the sale they come to 10 - 10 = 0 and 80 - 50
    // = 30. The sale spends all 50, so the bill that waits has none left and is back at 10.
    expect([totalsOf(counter), totalsOf(next)]).toEqual([
      [0, 30],
      [10, 0],
    ]);
    expect(billOf(next).draftId).not.toBe(billOf(counter).draftId);
  });
});

describe("the payment", () => {
  const counter = sell(openCounter("keyboard"), 250.5);

  test.each([
    ["", null, 250.5],
    ["s", "s", 250.5],
    ["s<", null, 250.5],
    [" <", null, 250.5],
    ["<", "", 0],
    ["1.5.", "1.5", 1.5],
    ["1.5<", "1.", 1],
    ["<259<", "25", 25],
    ["Rs. 1,500.5.", "Rs. 1,500.5", 1500.5],
    ["200-50", "200-50", 200, true],
    ["q500", "q500", 250.5, true],
    ["௧௰.௫.", "௧௰.௫", 10.5],
    ["Tea12", "Tea12", 250.5, true],
  ])("typing %j over the offered amount", (keys, text, amount, refused = false) => {
    // In the table "<" stands for Backspace, and every other character is a key of its own. A
    // refused text leaves the last amount that could be read: "200-50" stops at 200, while "q500"
    // never replaces the offered 250.5.
    const type = (held: Counter, key: string) => typeAmount(held, key === "<" ? "Backspace" : key);
    const typed = [...keys].reduce(type, startCapture(counter, "card"));
    expect([typed.capture?.text, receivedOn(typed)]).toEqual([text, { amount, mode: "card" }]);
    expect(isRefused(typed.capture)).toBe(refused);
  });

  test("an amount that is typed or counted in notes is of the chosen mode", () => {
    const upi = typeAmount(endCapture(typeAmount(startCapture(counter, "upi"), "9")), "5");
    expect(billOf(upi).payment).toMatchObject({ amount: 5, mode: "upi" });
    // A key may carry several characters, as "00" does here.
    const cash = ["1", "00"].reduce((held, key) => typeAmount(held, key), startCapture(upi, "cash"));
    expect(billOf(addNote(cash, 100)).payment).toMatchObject({ amount: 200, mode: "cash" });
    expect(receivedOn(receiveExact(cash)).amount).toBe(250.5);
    expect(billOf(addNote(sell(startCapture(cash, "cash"), 100, 2), 500)).payment.amount).toBe(500);
    // The total is 300. The typed 100 and a note of 200 reach it exactly, yet the next note still
    // adds up to 400, because a counted amount is not taken for the exact one.
    expect(billOf(addNote(addNote(sell(cash, 49.5, 2), 200), 100)).payment.amount).toBe(400);
    expect(billOf(addNote(addNote(startCapture(cash, "upi"), 200), 50)).payment).toMatchObject({
      amount: 250,
      mode: "upi",
    });
  });

  test("the exact amount follows the total, from an empty bill on, until an amount is typed", () => {
    const paid = sell(startCapture(openCounter("keyboard"), "upi"), 50);
    const more = sell(paid, 10, 3);
    // The 1 names the first line, the one of 50, so 10 remains.
    const less = changeBill(more, (bill) => removeLine(bill, 1));
    expect([paid, more, less].map(receivedOn)).toEqual([50, 60, 10].map((amount) => ({ amount, mode: "upi" })));
    expect(receivedOn(sell(typeAmount(less, "8"), 50)).amount).toBe(8);
  });

  test("an emptied bill keeps points and payment for the goods that follow, unless another customer is named", () => {
    const empty = (held: Counter) => changeBill(held, (bill) => removeLine(bill, 1));
    const nameAnother = (held: Counter) => receivedOn(changeBill(held, endPaymentAhead)).amount;
    const emptied = empty(typeAmount(withFields(counter, { redemption }), "9"));
    expect([emptied.capture, billOf(emptied)]).toMatchObject([null, { redemption }]);
    // The typed 5 is ignored, as `receive` takes no figure above zero without goods. The 9 from
    // before the bill was emptied still stands.
    expect(receivedOn(sell(typeAmount(emptied, "5"), 50)).amount).toBe(9);

    for (const ahead of [empty(startCapture(counter, "cash")), startCapture(openCounter("touch"), "cash")]) {
      const exchanged = sell(ahead, 50);
      expect([receivedOn(exchanged).amount, nameAnother(exchanged)]).toEqual([50, 0]);
      // Choosing the mode again once there are goods clears `isAhead`, so the payment now belongs
      // to this bill and outlasts a change of customer.
      expect(nameAnother(startCapture(exchanged, "cash"))).toBe(50);
      expect(receivedOn(sell(changeBill(ahead, endPaymentAhead), 50)).amount).toBe(0);
    }
  });

  test("a quick bill loses its payment with its last goods", () => {
    const paid = withFields(sell(openCounter("quickBill"), 9), { payment: { ...billOf(counter).payment, amount: 9 } });
    expect(receivedOn(changeBill(paid, (bill) => removeLine(bill, 1))).amount).toBe(0);
  });
});

test("a text that named no goods stays with the bill until those are named that it was meant for", () => {
  const goods = ["Sugar", "Tea 250g", "Neem soap"].map((product_name) => ({ product_name, item_price: 10 }));
  const counter = ringUp(openCounter("keyboard"), ["sopa", "250g", "nemm", "TE-104", ...goods], rules);
  // "nemm" goes because it begins like "Neem", the first word of its goods. "sopa" begins like
  // "soap", which is only the second word, so it stays.
  expect(activeTab(counter).missed).toEqual(["sopa", "TE-104"]);
  const listedSince = { product_name: "Lamp", product_code: "te-104" };
  expect(activeTab(ringUp(counter, [listedSince], rules)).missed).toEqual(["sopa"]);

  // Those of another size, or another kind, are other goods.
  const others = ["Pipe 2 inch", "Cow ghee 500 ml", "Mobile 13", "Gel pen blue"].map((product_name) => ({
    product_name,
    item_price: 10,
  }));
  // A misspelt name is compared without units, so "cow ghe 500 gm" is settled by the 500 ml. A
  // spare figure is let go if it has more than five digits, or is a 1 beside a name that fits. "1
  // gel pen black" stays, since "black" only begins like "blue".
  const typed = [
    "pipe 1",
    "pipe 2in",
    "cow butter 500 gm",
    "cow ghe 500 gm",
    "moblie 13 6/128",
    "moblie 13 864512345678901",
    "mobile 13 864512345678901",
    "2 mobile 13",
    "1 mobile 13",
    "12 gel pen black",
    "1 gel pen black",
  ];
  expect(activeTab(ringUp(openCounter("touch"), [...typed, ...others], rules)).missed).toEqual([
    "pipe 1",
    "cow butter 500 gm",
    "moblie 13 6/128",
    "2 mobile 13",
    "12 gel pen black",
    "1 gel pen black",
  ]);
});

test("what never arrives holds back the save of its own counter alone", async () => {
  vi.stubGlobal("document", { querySelectorAll: () => [], activeElement: null });
  vi.stubGlobal("HTMLInputElement", class {});
  const { dispatch } = createStore(createRootReducer([counterSlice, cachedTaxList, priceListItems]));
  dispatch(counterChanged(openCounter("quickBill")));
  dispatch(changeLater(() => new Promise(() => {})));
  // The second counter brings its own settled `arriving`. If the save waited for the promise of
  // the first, this test would never finish.
  dispatch(counterChanged(openCounter("quickBill")));
  expect(await dispatch(submitBill(() => async () => "stored"))).toBe("stored");
});

test("on the touch screen a price-list discount ends the order discount", () => {
  const discounted = withFields(sell(openCounter("touch"), 100), { orderDiscount: { type: "rate", value: 10 } });
  // 100 less 10% is 90. Product 2 then brings a line discount of 12%, which ends the order
  // discount: 100 + 88 = 188.
  expect([...totalsOf(discounted), ...totalsOf(sell(discounted, 100, 2))]).toEqual([90, 188]);
});

test("the counter finds goods alone, codes before names, and shelves the newest first", () => {
  const goods = indexGoods(
    [
      { id: 1, name: "Crab", code: "AB1", created_at: "2026-02-01", category_product: { name: "Fish " } },
      { id: 2, name: "ab1", code: null, created_at: "unreadable" },
      { id: 3, name: "Cable", code: "C", created_at: "2026-02-01" },
      { id: 4, name: "Labour", code: "L", type: "service" },
    ].map((product) => ({ type: "goods", ...product }) as ProductGraph),
  );
  // "ab1" is the code of product 1 and the name of product 2, and the code wins. The service is
  // not found even by its exact code.
  expect([" ab1", "CABLE", "L", ""].map((code) => goods.find(code)?.id)).toEqual([1, 3, undefined, undefined]);
  const shelved = (category: string | null) => onShelf(toShelf(goods.entries), category, "AB").map(({ id }) => id);
  // Products 1 and 3 share a date, and the later one comes first. The date that cannot be read
  // sorts last. "fish" finds "Fish " despite its capital and trailing space.
  expect([shelved(null), shelved("fish")]).toEqual([[3, 1, 2], [1]]);
});
