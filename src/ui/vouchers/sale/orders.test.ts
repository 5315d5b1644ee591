/*
 * Checks that the order of entry makes no difference to what a sale saves. An entry is a function
 * from one bill to the next; rows of them are mixed by fast-check, run one after another and
 * passed through finishSale. The first test compares the whole result with that of the written
 * order, with a draft saved and taken up on the way. The second starts from a new bill and looks
 * at the paid amount and the due day.
 */
import * as fc from "fast-check";
import { expect, onTestFinished, test, vi } from "vitest";
import { taxes } from "#shared/gst/taxes.ts";
import { addDays, localDay, today } from "#shared/time/dates.ts";
import { inAnyOrder } from "#testing/orders.ts";
import { cases } from "#testing/properties.ts";
import { createRootReducer, createStore } from "#ui/core/store/store.ts";
import { type Bill, type BillParty, type BillRules, newBill, walkInParty } from "./bill.ts";
import { typedCartItem } from "./cartItems.ts";
import { findDraft, saveDraft } from "./drafts.ts";
import { finishSale } from "./finishSale.ts";
import { setDueDay, setFields, setParty, setPayment, setPlaceOfSupply, setVoucherDay } from "./header.ts";
import { addItem, applyRules, changeLine, type LineChange, removeLine, withSpareLines } from "./lines.ts";

const rules: BillRules = { taxList: taxes, isGstEnabled: true, homeState: 33, priceListItems: [] };
const terms = { settings: { place_of_supply: "33", rp_enabled: "1", rp_rate: "10" }, userId: 1 };

type Entry = (bill: Bill) => Bill | Promise<Bill>;

const product = (product_id: number) => ({ ...typedCartItem("Tea"), product_id, item_price: 118, tax_code: "GST_18" });
const [first, second, third] = [product(1), product(2), product(3)];
/**
 * The line is looked up by product when the entry runs, as its key depends on which item came
 * first. A product that is not on the bill gives 0, a key that nextLineKey never hands out.
 */
const keyOf = ({ lines }: Bill, { product_id }: typeof first) =>
  lines.find((line) => line.product_id === product_id)?.key ?? 0;

const typed =
  (change: LineChange, item = first): Entry =>
  (bill) =>
    changeLine(bill, keyOf(bill, item), change, rules);

const set =
  (fields: Parameters<typeof setFields>[1]): Entry =>
  (bill) =>
    setFields(bill, fields);

const { dispatch } = createStore(createRootReducer([]));

/** Leaving the form writes a draft, and the next form goes on with it. */
async function takeUpAgain(bill: Bill): Promise<Bill> {
  await dispatch(saveDraft(bill));
  const draft = await dispatch(findDraft(bill.type));
  // The new bill fills in fields that the draft lacks. The rules come last, to bring the restored
  // lines in step with the place and date.
  return applyRules(withSpareLines({ ...newBill(bill.type), ...draft }), rules);
}

/** What is entered for a known customer and a first item, slips included. Only the entries of one row keep their order. */
const entries: Record<string, Entry[]> = {
  quantity: [typed({ quantity: 1 }), typed({ quantity: 12 })],
  price: [typed({ item_price: 4 }), typed({ item_price: 45 })],
  discount: [typed({ item_discount: 20 }), typed({ item_discount_amount: 50 })],
  tax: [typed({ tax_code: "GST_28_CESS_12" }), typed({ tax_code: "GST_28" })],
  cess: [typed({ cess_rate: 12 })],
  "second item": [(bill) => addItem(bill, second, rules), typed({ quantity: 3 }, second)],
  "third item": [(bill) => addItem(bill, third, rules), (bill) => removeLine(bill, keyOf(bill, third))],
  place: [(bill) => setPlaceOfSupply(bill, 27, rules), (bill) => setPlaceOfSupply(bill, 29, rules)],
  date: [(bill) => setVoucherDay(bill, "2026-02-20", rules)],
  "days of credit": [(bill) => setDueDay(bill, addDays(localDay(bill.voucher_date) || today(), 15))],
  "order discount": [
    set({ orderDiscount: { type: "rate", value: 10 } }),
    set({ orderDiscount: { type: "amount", value: 75 } }),
  ],
  charges: [set({ charges: [{ charge_type: "Packing", charge_value: 12.75 }], isRoundedOff: true })],
  payment: [(bill) => setPayment(bill, { amount: 200 }), (bill) => setPayment(bill, { mode: "upi" })],
  draft: [takeUpAgain],
};

const spent = set({ redemption: { availablePoints: 40, exchangeRate: 2 } });
const takenBack = set({ redemption: null });

test.each([
  ["taken back", [spent, takenBack]],
  ["spent after all", [spent, takenBack, spent]],
])("a bill on which points are %s is the same in whatever order it is entered", async (_, points) => {
  // Only the clock stands still, so a time of day read during an entry is the same in each order,
  // while real timers go on running.
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  // Drafts pass through JSON text. The push returns the new length, so saving reports success, and
  // the pop hands out the latest draft and removes it.
  const drafts: string[] = [];
  vi.stubGlobal("api", {
    saveVoucherDraft: async (draft: object) => ({ success: drafts.push(JSON.stringify(draft)) > 0 }),
    getVoucherDraft: async () => ({ success: true, data: JSON.parse(drafts.pop() ?? "") }),
  });

  const rows = Object.entries({ ...entries, points }).map(([name, row]) => row.map((enter) => ({ name, enter })));
  const customer = { id: 7, name: "Asha", phone_number: "9000011111" };
  // The customer comes ahead of the mixed entries, since setParty drops the redemption when the
  // party changes. So does the first item, since the typed entries need its line.
  const start = addItem(setParty(newBill("sales_invoice"), customer, rules), first, rules);

  async function storedAfter(order: { enter: Entry }[]) {
    let bill = start;
    for (const { enter } of order) bill = await enter(bill);
    // With points, the rest must be paid.
    return finishSale({ ...bill, markAsPaid: bill.redemption !== null }, terms);
  }

  // The last entry of a row wins in each order: the quantity ends at 12 and the price at 45.
  const expected = await storedAfter(rows.flat());
  const property = fc.asyncProperty(inAnyOrder(rows), async (order) => {
    expect(await storedAfter(order)).toEqual(expected);
  });
  await fc.assert(property, cases(100));
});

const byParty =
  (party: BillParty): Entry =>
  (bill) =>
    setParty(bill, party, rules);
const walkIn = byParty(walkInParty);
const asha = byParty({ id: 7, name: "Asha", phone_number: "9000011111" });
const goods: Entry = (bill) => addItem(bill, first, rules);
const dueLater: Entry = (bill) => setDueDay(bill, addDays(today(), 5));
/**
 * On a Walk-in's bill that counts as paid, the number sets markAsPaid, which outlasts the change
 * to an account: 118 stays paid, against 0 without the number.
 */
const byUpi: Entry = (bill) => setPayment(bill, { reference_number: "4711" });
/**
 * An amount turns markAsPaid off, so 50 is paid whether it is entered before or after the goods.
 */
const fifty: Entry = (bill) => setPayment(bill, { amount: 50 });

test.each<[string, Entry[][], paid: number, isDueLater?: boolean]>([
  ["somebody who walks in", [[walkIn], [goods]], 118],
  ["one who turns out to have an account", [[walkIn, asha], [goods]], 0],
  ["one whose payment has a number", [[walkIn, byUpi, asha], [goods]], 118],
  ["one whose name was a slip", [[walkIn, asha, walkIn], [goods]], 118],
  ["one who pays a part", [[walkIn], [goods], [fifty]], 50],
  ["one who fetches the order later", [[walkIn, asha], [goods], [dueLater]], 0, true],
  ["a known customer", [[asha], [goods]], 0],
  ["one who was taken for a Walk-in", [[asha, walkIn, asha], [goods]], 0],
])("a form's bill for %s is paid alike in whatever order it is entered", (_, steps, paid, isDueLater = false) => {
  const property = fc.asyncProperty(inAnyOrder(steps), async (order) => {
    let bill = newBill("sales_invoice");
    for (const enter of order) bill = await enter(bill);
    const { saleOrder } = finishSale(bill, terms);
    // Days can be compared as text because the year comes first, then the month and the day.
    expect([saleOrder.paid_amount, localDay(saleOrder.due_date) > today()]).toEqual([paid, isDueLater]);
  });
  return fc.assert(property, cases(20));
});
