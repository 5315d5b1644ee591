/*
 * Tests the questions an edited bill raises, and two lists of goods: what a bill leaves of its
 * quotation, and what a purchase paid too much for. The first test saves an order in the test
 * backend and starts each edit from what came back, with the clock set to the day in question. The
 * others need neither backend nor clock.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { taxes } from "#shared/gst/taxes.ts";
import type { CartItem } from "#shared/gst/voucherLine.ts";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import { type Bill, type BillRules, newBill, walkInParty } from "../sale/bill.ts";
import { typedCartItem } from "../sale/cartItems.ts";
import { finishSale } from "../sale/finishSale.ts";
import { setParty, setVoucherDay } from "../sale/header.ts";
import { addEmptyLine, addItem, changeLine, setLineItem } from "../sale/lines.ts";
import { changesReturn, isReused } from "./changedBill.ts";
import { dearerGoods } from "./dearerGoods.tsx";
import { leftGoods } from "./leftGoods.ts";
import { billAsOpened, isEdited } from "./saveEdit.ts";

const rules: BillRules = { taxList: taxes, isGstEnabled: true, homeState: 33, priceListItems: [] };
const item = (name: string) => ({ ...typedCartItem(name), item_price: 100, tax_code: "GST_18" });

const noted = (bill: Bill): Bill => ({ ...bill, notes: "Ring twice" });
const longer = (bill: Bill) => changeLine(bill, 1, { quantity: 3 }, rules);
const forAsha = (bill: Bill) => setParty(bill, { id: 7, name: "Asha" }, rules);
/**
 * Takes the day first, so that `on(day)` is itself an edit, to be passed to `asked` or applied to
 * the result of another.
 */
const on = (day: string) => (bill: Bill) => setVoucherDay(bill, day, rules);

test("an edit is asked about that makes another bill of the old one, or changes a return that is filed", async () => {
  const { api } = await createTestBackend();
  // Only `Date` is faked. The backend is awaited, and timers that stand still could hold it up.
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  const empty = setParty({ ...newBill("sales_invoice"), voucher_number: "SI/1" }, walkInParty, rules);
  const sold = on("2026-05-20")(addItem(empty, item("Rice"), rules));
  const opened = dataOf(await api.saveSalesOrder(finishSale(sold, { settings: {}, userId: 1 })));

  const asked = (day: string, change: (bill: Bill) => Bill, isGstEnabled = true) => {
    // Without a zone the text is read as local time, so the day is the same wherever the test
    // runs.
    vi.setSystemTime(new Date(`${day}T10:00`));
    // Starts from `opened` each time, so the edits of one expectation don't carry over to the
    // next.
    const edit = { bill: change(billAsOpened(opened, rules)), rules: { ...rules, isGstEnabled }, opened };
    return [isEdited(edit) && "edited", isReused(edit) && "reused", changesReturn(edit) && "filed"].filter(Boolean);
  };
  expect(asked("2026-06-11", (bill) => bill)).toEqual([]);
  expect(asked("2026-06-11", noted)).toEqual(["edited"]);
  expect(asked("2026-06-10", longer), "the return is not due yet").toEqual(["edited"]);
  // The same edit passed a day earlier: the return for May counts as filed from 11 June.
  expect(asked("2026-06-11", longer)).toEqual(["edited", "filed"]);
  expect(asked("2026-06-11", on("2026-05-02"))).toEqual(["edited", "filed"]);
  // On 10 June the return for May is still open, but the one for April, where the bill would go,
  // is not.
  expect(asked("2026-06-10", on("2026-04-30")), "into an earlier month").toEqual(["edited", "filed"]);
  // A new day and a new quantity together make it another sale. The new day alone, as in the next
  // line, does not.
  expect(asked("2026-06-10", (bill) => on("2026-06-10")(longer(bill)))).toEqual(["edited", "reused"]);
  expect(asked("2026-06-10", on("2026-06-10")), "a date that was wrong").toEqual(["edited"]);
  expect(asked("2026-06-10", on("2026-06-14")), "the same each month").toEqual(["edited", "reused"]);
  // Leaves the rice as it was, so neither a new day nor a name makes another bill of it below.
  const withMore = (bill: Bill) => addItem(bill, item("Dal"), rules);
  expect(
    asked("2026-05-21", (bill) => on("2026-05-21")(withMore(bill))),
    "more of it",
  ).toEqual(["edited"]);
  expect(
    asked("2026-05-20", (bill) => forAsha(longer(bill))),
    "another's",
  ).toEqual(["edited", "reused"]);
  expect(
    asked("2026-05-20", (bill) => forAsha(withMore(bill))),
    "a name given later",
  ).toEqual(["edited"]);
  expect(asked("2026-06-11", longer, false), "with GST off").not.toContain("filed");
});

test("what a bill leaves of its quotation is named", () => {
  const [cement, sand] = [
    { product_id: 1, product_name: "Cement", quantity: 50 },
    { product_id: 2, product_name: "Sand", quantity: 2.5 },
  ];
  // Cement stands twice in the quotation, so 50 + 50 - 60 = 40 are left. Sand was not billed at
  // all and is left whole.
  expect(leftGoods([cement, sand, cement], [{ ...cement, quantity: 60 }])).toEqual(["Cement (40)", "Sand (2.5)"]);
  expect(leftGoods([cement, sand], [sand, cement])).toEqual([]);
});

test("a purchase names the goods that cost more than their product says, piece by piece and like with like", () => {
  const card = { id: 1, name: "Rice", type: "goods", cost_price: 50, is_tax_included_for_purchase: 0 } as const;
  // The same cost as `card`, with 18 % tax in it: 50 × 1.18 = 59.
  const withTax = { ...card, cost_price: 59, is_tax_included_for_purchase: 1 };
  const goods = { product_id: 1, product_name: "Rice", tax_code: "GST_18" };
  function paid(
    lines: CartItem[],
    product: Parameters<typeof dearerGoods>[1][number] = card,
    party: Bill["party"] = null,
  ) {
    const bill = lines.reduce(
      (held, line, at) => {
        // Relies on the keys of new lines counting up from 1, so that the line just added is found
        // at `at + 1`.
        const added = setLineItem(addEmptyLine(held), at + 1, { ...goods, ...line }, rules);
        return changeLine(added, at + 1, { quantity: line.quantity ?? 1 }, rules);
      },
      { ...newBill("purchase_invoice"), party },
    );
    return dearerGoods(bill, [product]).map((each) => each.paid);
  }
  expect(paid([{ item_price: 62 }])).toEqual([62]);
  // The price is compared, and named, with tax, as the product's cost is: 62 × 1.18 = 73.16,
  // against 59.
  expect(paid([{ item_price: 62 }], withTax)).toEqual([73.16]);
  // Here the price has the tax in it and the cost has not: 59 / 1.18 = 50, which is no more than
  // the card says.
  expect(paid([{ item_price: 59, is_tax_included: 1 }])).toEqual([]);
  // With tax this comes to 100.005, and so small a fraction above 100 does not count as dearer.
  expect(paid([{ item_price: 84.75 }], { ...withTax, cost_price: 100 })).toEqual([]);
  // The lines of a product are taken together: 10 × 55 for 11 pieces is 50 each.
  expect(paid([{ item_price: 55, quantity: 10 }, { item_price: 0 }]), "with one for free").toEqual([]);
  expect(paid([{ item_price: 62 }], card, walkInParty), "in exchange").toEqual([]);
});
