/*
 * Checks the sale form's logic from the typed line to the stored voucher, with `createTestBackend`
 * behind it wherever saving matters. Bills are built through the same functions that the form
 * uses, turned into a payload by `finishSale`, saved, and reopened with `billToEdit` or
 * `billToConvert`. The first group compares stored figures with those of `billTotals`, partly over
 * random bills; the second covers refusals, points and dates; the third covers how lines react to
 * rules, parties and typing. Tests that save create a back end of their own, so no vouchers are
 * shared between them.
 */
import * as fc from "fast-check";
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { type VoucherType, voucherTypes } from "#shared/documents/voucherTypes.ts";
import { taxes } from "#shared/gst/taxes.ts";
import type { CartItem } from "#shared/gst/voucherLine.ts";
import type { SaleOrderPayload, VoucherGraph } from "#shared/records/index.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { addDays, localDay, today } from "#shared/time/dates.ts";
import { sumMoney, toNumber, toPaise } from "#shared/values/money.ts";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import { cases, rupeesUpTo } from "#testing/properties.ts";
import { createRootReducer, createStore } from "#ui/core/store/store.ts";
import { editOf } from "../entry/saveEdit.ts";
import { billToConvert, billToEdit, newPlaceOf, partialPaymentWarning } from "../entry/storedBill.ts";
import { type Bill, type BillLine, type BillParty, type BillRules, newBill, walkInParty } from "./bill.ts";
import { cartItemFromProduct, typedCartItem } from "./cartItems.ts";
import { findDraft, saveDraft, settlePayment } from "./drafts.ts";
import { finishSale } from "./finishSale.ts";
import {
  setAddresses,
  setDueDay,
  setFields,
  setParty,
  setPayment,
  setPlaceOfSupply,
  setVoucherDay,
  toBillAddress,
  withPresentParty,
} from "./header.ts";
import { discountRefusal } from "./limits.ts";
import {
  addItem,
  applyRules,
  cessRateFor,
  changeLine,
  nextLineKey,
  removeLine,
  setLineItem,
  switchDiscounts,
  withSpareLines,
} from "./lines.ts";
import { billTotals } from "./totals.ts";

/**
 * The seller sits in state 33, so a supply to 33 bears CGST and SGST and one to another state
 * bears IGST.
 */
const rules: BillRules = { taxList: taxes, isGstEnabled: true, homeState: 33, priceListItems: [] };
/**
 * A point is earned for each full 10 rupees, from a bill of 100 rupees on.
 */
const settings: BusinessSettings = { place_of_supply: "33", rp_enabled: "1", rp_rate: "10", rp_min_sale_amt: 100 };
const terms = { settings, userId: 1 };

/**
 * The price is before tax unless `more` says otherwise, as `more` is spread last.
 */
const item = (item_price: number, more: CartItem = {}): CartItem => ({
  ...typedCartItem("Rice"),
  is_tax_included: 0,
  item_price,
  ...more,
});

/**
 * The walk-in party is set before the items, so that they are taxed for it. `fields` is laid over
 * the finished bill without working the lines out again: a state or party given here does not
 * change their tax, for which `setPlaceOfSupply` or `setParty` is needed.
 */
function billOf(items: CartItem[], fields: Partial<Bill> = {}, type: VoucherType = "sales_invoice"): Bill {
  // Payment starts switched off, so a test that wants a paid bill has to say so.
  const unpaid = { ...newBill(type), voucher_number: "SI/1", markAsPaid: false };
  const empty = setParty(unpaid, walkInParty, rules);
  return { ...items.reduce((bill, next) => addItem(bill, next, rules), empty), ...fields };
}

const member = (discount_rate: number) => ({ product_name: "Gold", discount_rate, expiry_at: null, isApplied: true });

/**
 * Quantities run from 0.001 to 20 in steps of a thousandth, as for weighed goods. The discount is
 * absent, in percent or in money, but not both, because each form of it determines the other.
 */
const anyLine = fc.record({
  price: rupeesUpTo(5000),
  quantity: fc.integer({ min: 1, max: 20_000 }).map((grams) => grams / 1000),
  tax_code: fc.constantFrom(...taxes.map(({ code }) => code)),
  is_tax_included: fc.boolean(),
  discount: fc.oneof(
    fc.constant({ item_discount: 0 }),
    fc.record({ item_discount: rupeesUpTo(100) }),
    fc.record({ item_discount_amount: rupeesUpTo(300) }),
  ),
});

/**
 * `fc.option` also yields null, so some bills have no order discount.
 */
const anyFields = fc.record({
  orderDiscount: fc.option(fc.record({ type: fc.constantFrom("rate", "amount"), value: rupeesUpTo(100) })),
  isRoundedOff: fc.boolean(),
  charges: fc.array(fc.record({ charge_type: fc.constant("Packing"), charge_value: rupeesUpTo(99) }), { maxLength: 2 }),
});

type ValueOf<Arbitrary> = Arbitrary extends fc.Arbitrary<infer Value> ? Value : never;

/**
 * Adds the item first and then changes it, as a user would, so that `changeLine` is exercised
 * along with `addItem`.
 */
function withLine(bill: Bill, { price, quantity, discount, ...taxed }: ValueOf<typeof anyLine>): Bill {
  // Read before the item is added, because the new line takes this key.
  const key = nextLineKey(bill);
  const added = changeLine(addItem(bill, item(price, taxed), rules), key, { quantity }, rules);
  // A discount in money above the line's own value would be refused on saving. With a price of 10
  // and a quantity of 2, 25 off is skipped and 15 off is applied.
  const fits = !("item_discount_amount" in discount) || discount.item_discount_amount <= price * quantity;
  return fits ? changeLine(added, key, discount, rules) : added;
}

/** A discount in money that is more than the bill would be refused. */
function withFields(bill: Bill, fields: ValueOf<typeof anyFields>): Bill {
  // Measured against the lines as they stand now, so the lines have to be in place before the
  // fields.
  const fits = !discountRefusal(fields.orderDiscount, billTotals(bill).linesTotal);
  return setFields(bill, { ...fields, ...(!fits && { orderDiscount: null }) });
}

/**
 * Builds the bill in the order in which its parts depend on each other: lines, discounts and
 * charges, place of supply, then payment. Zero is listed twice in `paidShare` so that about half
 * of the bills start unpaid.
 */
const anyBill = fc
  .record({
    type: fc.constantFrom(...voucherTypes),
    lines: fc.array(anyLine, { minLength: 1, maxLength: 5 }),
    state: fc.constantFrom(33, 29, null),
    paidShare: fc.constantFrom(0, 0, 0.4, 1),
    fields: anyFields,
    memberPricing: fc.option(fc.integer({ min: 1, max: 40 }).map(member)),
    redemption: fc.option(fc.record({ availablePoints: rupeesUpTo(900), exchangeRate: fc.constantFrom(1, 0.25, 3) })),
  })
  .map(({ type, lines, state, paidShare, fields, memberPricing, redemption }) => {
    // Points are spent on sales invoices only, so other types get no redemption.
    const empty = billOf([], { memberPricing, redemption: type === "sales_invoice" ? redemption : null }, type);
    // The spare lines must leave no trace in what is saved. The state comes after the lines
    // because setting it taxes them again.
    const bill = setPlaceOfSupply(withSpareLines(withFields(lines.reduce(withLine, empty), fields)), state, rules);
    // The share is taken of the final payable amount, so this has to follow everything that
    // changes the total.
    const paid = setPayment(bill, { amount: billTotals(bill).payable * paidShare });
    // A bill on which points are redeemed is refused unless it is paid in full.
    return setFields(paid, { markAsPaid: bill.redemption !== null });
  });

/**
 * At least one line is added, so the bill still has a product when its first line is dropped.
 */
const anyEdit = fc.record({
  lines: fc.array(anyLine, { minLength: 1, maxLength: 2 }),
  dropsFirstLine: fc.boolean(),
  movesParty: fc.boolean(),
  fields: anyFields,
});

/** The stored voucher is what the form showed, and every figure of it follows from its lines. */
function expectToAddUp(saved: VoucherGraph, bill: Bill) {
  const shown = billTotals(bill);
  // Adds up one column over the stored lines, so that the voucher's totals are checked against its
  // own rows and not only against the form.
  const sum = (figure: keyof (typeof saved.items)[number]) =>
    sumMoney(saved.items.map((line) => toNumber(line[figure])));
  expect(saved).toMatchObject({
    grand_total: shown.payable,
    taxable_value: sum("taxable_value"),
    tax_total: sum("tax_total"),
    cgst_total: sum("cgst"),
    sgst_total: sum("sgst"),
    igst_total: sum("igst"),
    cess_total: sum("cess"),
  });
  const charges = saved.charges.map((charge) => charge.charge_value);
  // These three come off the bill as a whole and are not contained in the lines' `net_total`.
  const takenOff = sumMoney([shown.orderDiscount, shown.redeemedAmount, saved.member_discount]);
  // The chain from lines to total: 117.99 of lines, 0.01 of rounding and 12.75 of charges make
  // 130.75, less what is taken off.
  expect(sumMoney([sum("net_total"), saved.roundoff, ...charges, -takenOff])).toBe(saved.grand_total);
  expect(saved.grand_total).toBeGreaterThanOrEqual(0);
  // Rounding off leaves whole rupees, so no paise may remain.
  if (bill.isRoundedOff) expect(toPaise(saved.grand_total) % 100).toBe(0);
  expect(saved.totalPaidAmount).toBeCloseTo(shown.receivedEarlier + shown.receivedNow);
  // A voucher bears either IGST or the CGST and SGST pair, depending on whether the supply stays
  // within state 33.
  expect(toNumber(saved.place_of_supply) === 33 ? saved.igst_total : saved.cgst_total).toBe(0);
  // Taxable value, tax and cess are each rounded to the paisa, so their sum may miss the line's
  // total by up to two paise.
  for (const { taxable_value, tax_total, cess, net_total } of saved.items) {
    expect(Math.abs(toPaise(sumMoney([taxable_value, tax_total, cess])) - toPaise(net_total))).toBeLessThanOrEqual(2);
  }
}

/**
 * Leaves out what a second save may renew without changing a figure, such as row ids and
 * timestamps, so that two states of one voucher can be compared.
 */
function figuresOf({ updated_at: _, items, charges, party, payments, ...voucher }: VoucherGraph) {
  return { ...voucher, items: items.map(({ id, created_at, updated_at, product, ...line }) => line) };
}

describe("what is saved", () => {
  it("adds up for any bill, keeps every figure when it is saved again, and adds up after any edit", async () => {
    const { api } = await createTestBackend();
    // An edit is the same payload as a new sale plus the id of the stored voucher.
    const edit = async (bill: Bill, { id }: VoucherGraph) =>
      dataOf(await api.editSalesOrder({ ...finishSale(bill, terms).saleOrder, id }));
    // The GSTIN starts with 27, which puts this buyer in another state than the seller.
    const buyer = { name: "Deccan Traders", phone_number: "9000011111", gstin: "27AAPFU0939F1ZV" };
    // Saving a bill for a party without an id creates that party. Its id is needed below to move
    // bills to it.
    const { party_id } = dataOf(await api.saveSalesOrder(finishSale(billOf([item(1)], { party: buyer }), terms)));

    const property = fc.asyncProperty(anyBill, anyEdit, async (bill, { lines, dropsFirstLine, movesParty, fields }) => {
      const sale = finishSale(bill, terms);
      const saved = dataOf(await api.saveSalesOrder(sale));
      expectToAddUp(saved, bill);
      // The points taken must stay within what the party had, even where the bill is too small to
      // use them up.
      expect(sale.redeemedPoints).toBeLessThanOrEqual(bill.redemption?.availablePoints ?? 0);

      // The rules are applied as when the form opens; on a voucher just saved they must not shift
      // any figure.
      const reopened = applyRules(billToEdit(saved), rules);
      expect(figuresOf(await edit(reopened, saved))).toEqual(figuresOf(saved));

      // Lines are dropped and added before the new fields, since the order discount is checked
      // against the resulting total.
      let changed = withFields(lines.reduce(withLine, dropsFirstLine ? removeLine(reopened, 1) : reopened), fields);
      if (movesParty) changed = setParty(changed, { ...buyer, id: party_id ?? 0 }, rules);
      const { balance, linesTotal, orderDiscount } = billTotals(changed);
      // More was received than the changed bill is worth. Such an edit is refused, which another
      // test covers, so this case ends here.
      if (balance < 0) return;
      const edited = await edit(changed, saved);
      expectToAddUp(edited, changed);
      // A membership belongs to the former party, so its discount goes, and the buyer's state and
      // GSTIN decide the kind of supply.
      if (movesParty) expect(edited).toMatchObject({ member_discount: 0, place_of_supply: 27, supply_type: "INTRB2B" });
      // The rate is read back from the amount, which takes a bill of some size.
      else if (billTotals(bill).redeemCap > 1) {
        const rate = bill.memberPricing?.discount_rate ?? 0;
        // The member's rate applies to what is left after the order discount: 10 percent of 1000
        // less 100 is 90. One decimal of precision allows for the rate having been derived from a
        // rounded amount.
        expect(edited.member_discount).toBeCloseTo(((linesTotal - orderDiscount) * rate) / 100, 1);
      }
    });
    // Each case saves and edits several times against a database, hence the timeout of three
    // minutes.
    await fc.assert(property, cases(150));
  }, 180_000);

  // The third column overwrites fields of the payload, to store a voucher whose figures the
  // present calculation would not give.
  it.each<[string, Bill, Partial<SaleOrderPayload>]>([
    ["a line discount of one paisa", changeLine(billOf([item(100)]), 1, { item_discount_amount: 0.01 }, rules), {}],
    ["an order discount of one paisa", billOf([item(100)], { orderDiscount: { type: "amount", value: 0.01 } }), {}],
    [
      "a total that was rounded before its charges",
      billOf([item(117.99)], { charges: [{ charge_type: "Packing", charge_value: 12.75 }] }),
      { roundoff: 0.01, grand_total: 130.75 },
    ],
  ])("reopens %s with the total that it has", async (_, bill, older) => {
    const { api } = await createTestBackend();
    const saved = dataOf(await api.saveSalesOrder({ saleOrder: { ...finishSale(bill, terms).saleOrder, ...older } }));
    // Nothing may be mistaken for redeemed points: a paisa of difference between lines and total
    // would otherwise turn up as `redeemedAmount`.
    expect(billTotals(billToEdit(saved))).toMatchObject({ payable: saved.grand_total, redeemedAmount: 0 });
  });

  it("keeps an order discount through an edit and a conversion, even one that equals the line discounts", async () => {
    const { api } = await createTestBackend();
    // 1050 less 50 on the line and 50 on the order leaves 950. The two equal amounts would hide a
    // mix-up of one discount with the other if only one of them were checked.
    const quote = changeLine(
      billOf([item(1050)], { orderDiscount: { type: "amount", value: 50 } }, "quote"),
      1,
      { item_discount_amount: 50 },
      rules,
    );
    // The voucher day is set first, because moving it carries the due day along. From 20 February
    // to 2 March 2026 is 10 days.
    const inTenDays = setDueDay(setVoucherDay(quote, "2026-02-20", rules), "2026-03-02");
    const saved = dataOf(await api.saveSalesOrder(finishSale(inTenDays, terms)));

    expect(billTotals(billToEdit(saved))).toMatchObject({ orderDiscount: 50, redeemedAmount: 0, payable: 950 });
    // A conversion is a new voucher: it has neither number nor date yet, and remembers its source.
    const invoice = billToConvert(saved, "sales_invoice");
    expect(invoice).toMatchObject({
      voucher_number: "",
      voucher_date: null,
      conversion: { conversionSourceId: saved.id },
    });
    expect(invoice.due_date, "the offer expired").toBeNull();
    // The due day of a proforma invoice is a term of payment, so its distance of 10 days is kept
    // and counted from today.
    const agreed = billToConvert({ ...saved, type: "proforma_invoice" }, "sales_invoice");
    expect(localDay(agreed.due_date), "still due in 10 days").toBe(addDays(today(), 10));
    expect(billTotals(invoice).payable).toBe(950);
    // The discount was given as an amount, so doubling the quantity leaves it at 50 instead of
    // raising it in proportion.
    expect(billTotals(changeLine(invoice, 1, { quantity: 2 }, rules)).orderDiscount).toBe(50);

    // Here the rate was given. 10 percent of 45.37 is stored as 4.54, but a hundredfold quantity
    // must give 453.70 and not 454, so the rate itself has to survive.
    const tenPercent = billOf([item(45.37)], { orderDiscount: { type: "rate", value: 10 } });
    const small = billToEdit(dataOf(await api.saveSalesOrder(finishSale(tenPercent, terms))));
    expect(billTotals(changeLine(small, 1, { quantity: 100 }, rules)).orderDiscount).toBe(453.7);
  });

  it("keeps a supplier's price of four decimals, also for the product and its returns, and is exact to the paisa", async () => {
    const { api } = await createTestBackend();
    const typed = changeLine(billOf([item(1)], {}, "purchase_invoice"), 1, { item_price: 0.345 }, rules);
    // 3 at 0.345 make 1.035, and 5001 make 1725.345. Both end in half a paisa, which has to go up
    // in spite of binary fractions.
    const amountOf = (quantity: number) => changeLine(typed, 1, { quantity }, rules).lines[0]?.net_total;
    expect([3, 5000, 5001].map(amountOf)).toEqual([1.04, 1725, 1725.35]);

    const saved = dataOf(await api.saveSalesOrder(finishSale(changeLine(typed, 1, { quantity: 5000 }, rules), terms)));
    // With the price cut to 0.35 by saving, 10,000 pieces would cost 3500 instead of 3450.
    const reopened = changeLine(billToEdit(saved), 1, { quantity: 10_000 }, rules);
    const edited = dataOf(await api.editSalesOrder({ ...finishSale(reopened, terms).saleOrder, id: saved.id }));
    expect(edited).toMatchObject({ grand_total: 3450, items: [{ item_price: 0.345 }] });

    const products = dataOf(await api.getProducts()).data;
    const linesOf = (type: VoucherType) => products.map((each) => cartItemFromProduct(each, type).item_price);
    // Saving the purchase created the product. Its return uses the exact cost, while the selling
    // price has two decimals.
    expect([linesOf("purchase_return"), linesOf("sales_invoice")]).toEqual([[0.345], [0.35]]);
  });

  it("bills as goods what was a service when it was quoted, so that its stock moves", async () => {
    const { api, db } = await createTestBackend();
    const offered = billOf([item(1, { type: "service" })], {}, "quote");
    const { id } = dataOf(await api.saveSalesOrder(finishSale(offered, terms)));
    // The product was created by saving the quote, and is changed here behind the quote's back.
    await db("catalog_product").update("type", "goods");
    // Read again, so that the voucher carries the product as it is now and not as it was when
    // saved.
    const [quote] = dataOf(await api.getSalesOrder({ id })).data;
    expect(billToConvert(quote as VoucherGraph, "sales_invoice").lines).toMatchObject([{ type: "goods" }]);
  });

  const branches = ["2 Park, Salem", "9 Hill, Goa", "9 Hill, Pune"];
  // A near match with one of the party's present addresses counts as the corrected form of the
  // quoted one. Among several on the same street the city decides, as with "9 Hill" in Goa and
  // Pune, and an address that resembles none stays as quoted.
  it.each([
    ["2 Prak, Salem", ["2 Park, Salem"], "2 Park, Salem"],
    ["2 park, Selam", branches, "2 Park, Salem"],
    ["9 Hill, Pune", branches, "9 Hill, Pune"],
    ["Behind the temple", branches.slice(0, 1), "Behind the temple"],
  ])("an invoice made from a quote to %s, for a party at %j, goes to %s", async (quoted, present, billed) => {
    const { api } = await createTestBackend();
    // Splits at the comma; a text without one has no city.
    const addressOf = (text: string) => ({ address: text.split(", ")[0], city: text.split(", ")[1] ?? null });
    const quote = billOf([item(1)], { billing: addressOf(quoted) }, "quote");
    const saved = dataOf(await api.saveSalesOrder(finishSale(quote, terms)));
    // Puts the party's present addresses in place of those read with the voucher, as if they had
    // been corrected since.
    const party = { ...saved.party, party_addresses: present.map(addressOf) };
    const { billing } = billToConvert({ ...saved, party } as VoucherGraph, "sales_invoice");
    expect(billing).toMatchObject(addressOf(billed));
  });

  it("goes on with an unfinished conversion only until its quote is edited", async () => {
    const { api } = await createTestBackend();
    // Only `Date` is faked. The database and the store still need real timers to get on.
    vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-02T10:00:00+05:30") });
    onTestFinished(() => void vi.useRealTimers());
    // The dispatched actions are not handed a back end, so it is provided as a global.
    vi.stubGlobal("api", api);
    const { dispatch } = createStore(createRootReducer([]));
    const quote = dataOf(await api.saveSalesOrder(finishSale(billOf([item(400)], {}, "quote"), terms)));
    // An unrelated draft, saved earlier than the conversion, which should come up again once the
    // conversion is done.
    const unfinished = billOf([item(90)]);
    await dispatch(saveDraft(unfinished));
    // Time is moved between the steps because the order of drafts and edits decides which draft is
    // found.
    vi.setSystemTime(new Date("2026-12-02T10:05:00+05:30"));
    const conversion = billToConvert(quote, "sales_invoice");
    await dispatch(saveDraft(conversion));
    // Asked for this quote, the search finds the conversion that was begun from it.
    expect(await dispatch(findDraft("sales_invoice", quote.id))).toMatchObject({ draftId: conversion.draftId });

    vi.setSystemTime(new Date("2026-12-02T10:10:00+05:30"));
    const longer = changeLine(billToEdit(quote), 1, { quantity: 2 }, rules);
    dataOf(await api.editSalesOrder({ ...finishSale(longer, terms).saleOrder, id: quote.id }));
    // Another desk may edit the quote while the conversion's form is open, which writes its draft once more.
    await dispatch(saveDraft(conversion));
    // The draft was written after the edit, yet it still holds the quote's former lines. The time
    // of writing alone therefore does not make it current.
    expect(await dispatch(findDraft("sales_invoice", quote.id))).toBeNull();
    // Without a quote to compare with, it is still the latest unfinished invoice.
    expect(await dispatch(findDraft("sales_invoice"))).toMatchObject({ draftId: conversion.draftId });

    const billed = { ...conversion, voucher_number: "INV-1" };
    // Saving with `conversionSourceId` completes the conversion, so its draft no longer comes up
    // and the earlier one does.
    dataOf(await api.saveSalesOrder({ ...finishSale(billed, terms), conversionSourceId: quote.id }));
    expect(await dispatch(findDraft("sales_invoice"))).toMatchObject({ draftId: unfinished.draftId });
    // Money may have been taken for this one.
    vi.setSystemTime(new Date("2026-12-02T10:15:00+05:30"));
    // A draft id of its own makes this a new draft instead of the one just finished.
    const paid = setPayment({ ...conversion, draftId: "paid" }, { amount: 50, mode: "upi", reference_number: "UPI-7" });
    await dispatch(saveDraft(paid));
    const resumed = await dispatch(findDraft("sales_invoice"));
    // A draft that was left with a UPI payment comes back with that payment marked as unresolved.
    expect(resumed).toMatchObject({ unresolvedPayment: { reference_number: "UPI-7" } });
    // Nothing is asked about a payment that another one, or none, has replaced.
    for (const other of [{ mode: "cash" }, { reference_number: "UPI-8" }, { amount: 0 }, { amount: 20 }] as const) {
      const replaced = resumed && setPayment(resumed, other);
      // Changing the mode, the reference or the amount makes it a different payment, so the open
      // question is dropped.
      expect(replaced && (await settlePayment(replaced))).toEqual({ unresolvedPayment: null });
    }
  });

  it("leaves the figures that another desk changed, unless the user changed them too", async () => {
    const { api } = await createTestBackend();
    const opened = dataOf(await api.saveSalesOrder(finishSale(billOf([item(700), item(300)]), terms)));
    const bill = billToEdit(opened);
    // `opened` is the voucher as the form first read it, `stored` as it is by now. Comparing the
    // two with the bill tells the user's changes from those of others.
    const editTo = (changed: Bill, stored: VoucherGraph) =>
      editOf({ bill: changed, rules, opened }, finishSale(changed, terms).saleOrder, stored);
    const longer = changeLine(bill, 1, { quantity: 3 }, rules);
    // The other desk raises the first line to 3 pieces, which takes the bill from 1000 to 2400.
    const stored = dataOf(await api.editSalesOrder(editTo(longer, opened).edit));

    // The form still shows the bill of 1000, but only the note was touched, so the 2400 has to
    // stay.
    const noted = editTo({ ...bill, notes: "Ring twice" }, stored);
    expect(noted.replacesOthers).toBe(false);
    const saved = dataOf(await api.editSalesOrder(noted.edit));
    expect(saved).toMatchObject({ ...figuresOf(stored), notes: "Ring twice" });
    // Now both desks have changed the lines. The user's version replaces the other, and
    // `replacesOthers` reports it.
    expect(editTo(changeLine(bill, 2, { quantity: 2 }, rules), saved)).toMatchObject({ replacesOthers: true });
  });

  it("asks another party for what the first one paid along with other bills", async () => {
    const { api } = await createTestBackend();
    const save = async (bill: Bill) => dataOf(await api.saveSalesOrder(finishSale(bill, terms)));
    // Saved one after the other; one payment of 1400 below covers these two in full.
    const [first, second] = [await save(billOf([item(500)])), await save(billOf([item(900)]))];
    // These 200 are received with the bill itself, not through a separate payment.
    const partPaid = await save(setPayment(billOf([item(500)]), { amount: 200 }));
    // The part of the payment that falls on one voucher, here its whole total.
    const share = ({ id, grand_total }: VoucherGraph) => ({ id, amount: grand_total, queued_for_delete: 0 });
    const payment = { type: "payment_in", amount: "1400", mode: "cash", created_by: 1, updated_by: 1 } as const;
    const selectedVoucher = [share(first), share(second)];
    dataOf(await api.createPaymentParty({ ...payment, party_id: Number(first.party_id), selectedVoucher }));

    for (const [{ id }, open] of [
      [first, 500],
      [partPaid, 300],
    ] as const) {
      // Read afresh, because the payment was recorded after the voucher was saved.
      const stored = dataOf(await api.getSalesOrder({ id })).data[0] ?? first;
      const moved = setParty(billToEdit(stored), { name: "Ravi", phone_number: "9000022222" }, rules);
      // A payment shared with other bills stays with the party that made it, so the new one owes
      // the full 500. The 200 taken on the bill itself move along and leave 300.
      expect(billTotals(moved).open).toBe(open);
      const { paid_amount } = dataOf(await api.editSalesOrder({ ...finishSale(moved, terms).saleOrder, id }));
      expect(paid_amount).toBe(500 - open);
    }
  });

  it("never lets an edit end below what was received", async () => {
    const { api } = await createTestBackend();
    // Of 1000 rupees 400 are received, so 600 are open and no edit may bring the total below 400.
    const entered = setPayment(billOf([item(700), item(300)]), { amount: 400 });
    const saved = dataOf(await api.saveSalesOrder(finishSale(entered, terms)));
    const bill = billToEdit(saved);

    // 0.1 of 700 and the other 300 make 370, and the warning names the quantity as the cause.
    expect(partialPaymentWarning(changeLine(bill, 1, { quantity: 0.1 }, rules), saved)).toMatch(
      /the quantity.*\(₹400\)\.$/,
    );
    expect(partialPaymentWarning(changeLine(bill, 1, { item_price: 50 }, rules), saved)).toMatch(/the item price/);
    // 100 and 300 make exactly the 400 received, which is still allowed.
    expect(partialPaymentWarning(changeLine(bill, 1, { item_price: 100 }, rules), saved)).toBeUndefined();
    expect(() => finishSale(removeLine(bill, 1), terms)).toThrow("cannot be greater");
    // One rupee more than the 600 that are open.
    expect(() => finishSale(setPayment(bill, { amount: 601 }), terms)).toThrow("cannot be greater");
    // Marking as paid overrules the 100 typed before and takes the whole open amount.
    expect(finishSale({ ...setPayment(bill, { amount: 100 }), markAsPaid: true }, terms).saleOrder.paid_amount).toBe(
      600,
    );
  });
});

describe("finishing a sale", () => {
  // Worth 100 rupees when spent in full.
  const points = { availablePoints: 50, exchangeRate: 2 };

  // Each bill breaks one rule, and the limits are tested from just above: 10.01 off a line of 10,
  // for one. In the last case the points cover 100 of the 500, so only 400 are due and a payment
  // of 500 is too much.
  it.each<[string, Bill]>([
    ["Please select a party!", billOf([item(10)], { party: null })],
    ["Please enter phone number!", billOf([item(10)], { party: { id: 5, name: "Anil" } })],
    ["Please select at least one product!", withSpareLines(billOf([]))],
    ["Please Select quantity of the product!", changeLine(billOf([item(10)]), 1, { quantity: "" }, rules)],
    [
      "please enter the additional charges name",
      billOf([item(10)], { charges: [{ charge_type: " ", charge_value: 5 }] }),
    ],
    ["A discount cannot be more", changeLine(billOf([item(10)]), 1, { item_discount: 150 }, rules)],
    ["A discount cannot be more", changeLine(billOf([item(10)]), 1, { item_discount_amount: 10.01 }, rules)],
    ["A discount cannot be more", billOf([item(10)], { orderDiscount: { type: "amount", value: 11 } })],
    ["Cess must be less", changeLine(billOf([item(10)]), 1, { cess_rate: 120 }, rules)],
    ["The total is too large", changeLine(billOf([item(1e9)]), 1, { quantity: 1e9 }, rules)],
    ["Redeem applied, complete full payment.", billOf([item(500)], { redemption: points })],
    [
      "Received payment amount cannot be greater",
      setPayment(billOf([item(500)], { redemption: points }), { amount: 500 }),
    ],
  ])("refuses with %s", (message, bill) => {
    expect(() => finishSale(bill, terms)).toThrow(message);
  });

  // Points are earned on full tens of a paid sales invoice, so 999.50 gives 99. Half a rupee left
  // open is enough to earn nothing, as is a total below 100 or a return.
  it.each<[string, Bill, number]>([
    ["a paid invoice", billOf([item(999.5)], { markAsPaid: true }), 99],
    ["an open invoice", setPayment(billOf([item(999.5)]), { amount: 999 }), 0],
    [
      "an open invoice whose points are spent",
      billOf([item(999.5)], { redemption: { ...points, availablePoints: 0 } }),
      0,
    ],
    ["an invoice below the least amount", billOf([item(99)], { markAsPaid: true }), 0],
    ["a return", billOf([item(999.5)], { markAsPaid: true }, "sales_return"), 0],
  ])("counts the points earned by %s", (_, bill, earned) => {
    expect(finishSale(bill, terms).rewardPoints).toBe(earned);
  });

  // The values of the charges are text here, as they come from input fields, and the second row
  // was left blank.
  it("leaves a member who pays what is asked without a debt or a due date", () => {
    const charges = [
      { charge_type: "Delivery", charge_value: "12.75" },
      { charge_type: "", charge_value: "" },
    ];
    const sale = finishSale(
      billOf([item(1000)], { memberPricing: member(10), redemption: points, charges, markAsPaid: true }),
      terms,
    );
    expect(sale.redeemedPoints).toBe(50);
    // 1000 less 100 for the membership, less 100 for 50 points at 2 rupees, plus 12.75 for
    // delivery. The payment is equal to that, which is why no due date remains.
    expect(sale.saleOrder).toMatchObject({
      grand_total: 812.75,
      paid_amount: 812.75,
      member_discount: 100,
      due_date: null,
    });
    // The blank row is not saved as a charge.
    expect(sale.saleOrder.charges).toHaveLength(1);
  });

  it("dates a bill that was left open overnight on the day it is saved", () => {
    // Ten minutes before midnight in India, on the last day of the financial year.
    vi.useFakeTimers({ now: new Date("2026-03-31T23:50:00+05:30") });
    onTestFinished(() => void vi.useRealTimers());
    const bill = billOf([item(10)]);
    // The bill has no date of its own, so the day on which `finishSale` runs is used and not the
    // one on which it was begun.
    vi.setSystemTime(new Date("2026-04-01T00:10:00+05:30"));
    expect(localDay(finishSale(bill, terms).saleOrder.voucher_date)).toBe("2026-04-01");
    // The bill still counts as dated today, 1 April, so a due day of 16 April is 15 days off.
    // Moving the bill to 28 February keeps that distance.
    const moved = setVoucherDay(setDueDay(bill, "2026-04-16"), "2026-02-28", rules);
    expect([moved.voucher_date, moved.due_date].map(localDay), "still due in 15 days").toEqual([
      "2026-02-28",
      "2026-03-15",
    ]);
  });
});

describe("lines", () => {
  it("keep their quantity when their item is corrected", () => {
    const bill = addItem(newBill("sales_invoice"), item(300), rules);
    const [line] = bill.lines as [BillLine];
    const forty = changeLine(bill, line.key, { quantity: 40 }, rules);
    // Correcting the item replaces what describes it, the price included, but the 40 was typed for
    // this line and stays.
    expect(setLineItem(forty, line.key, item(350), rules).lines).toMatchObject([{ quantity: 40, item_price: 350 }]);
  });

  // The two prices differ in their tax flag on purpose: 118 contains 18 percent GST, while the
  // cost of 80 does not.
  const soap = {
    id: 7,
    name: "Soap",
    code: "S1",
    tax_code: "GST_18",
    sale_price: 118,
    is_tax_included: 1,
    cost_price: 80,
    is_tax_included_for_purchase: 0,
  };
  const soapOn = (type: VoucherType, given = rules) => addItem(newBill(type), cartItemFromProduct(soap, type), given);

  it("takes each side's own price and tax flag, and a typed price as before tax", () => {
    // A sale splits 118 into 100 and 18 of tax; a purchase adds 14.40 to 80.
    expect(soapOn("sales_invoice").lines[0]).toMatchObject({ taxable_value: 100, net_total: 118 });
    expect(soapOn("purchase_invoice").lines[0]).toMatchObject({ taxable_value: 80, net_total: 94.4 });
    // Typed twice, because the first change already turns the line into one with tax on top. The
    // second must not be read as containing tax again: 200 becomes 236.
    const typed = changeLine(soapOn("quote"), 1, { item_price: 20 }, rules);
    expect(changeLine(typed, 1, { item_price: 200 }, rules).lines).toMatchObject([{ net_total: 236, addsGst: true }]);
    // The cost was before tax to begin with, so typing it changes nothing about the tax and the
    // flag stays off.
    expect(changeLine(soapOn("purchase_invoice"), 1, { item_price: 90 }, rules).lines[0]?.addsGst).toBe(false);
  });

  it("loses its tax while GST is off, and gets it again", () => {
    const withoutGst = { ...rules, isGstEnabled: false };
    // Without GST the 118 is charged as it stands, with no part of it counted as tax.
    const untaxed = { tax_code: "GST_NONE", tax_total: 0, net_total: 118 };
    expect(soapOn("quote", withoutGst).lines[0]).toMatchObject(untaxed);
    // Switched off on an existing line, it must give the same as a line added without GST.
    const switchedOff = applyRules(soapOn("quote"), withoutGst);
    expect(switchedOff.lines[0]).toMatchObject(untaxed);
    // The line remembers its tax code while GST is off, even through a change of quantity: two
    // pieces bear 36 of tax.
    expect(applyRules(changeLine(switchedOff, 1, { quantity: 2 }, withoutGst), rules).lines[0]).toMatchObject({
      tax_code: "GST_18",
      tax_total: 36,
    });
    // What was agreed without GST is the whole price.
    const agreed = changeLine(soapOn("quote", withoutGst), 1, { item_price: 100 }, withoutGst);
    // The tax is then taken out of the 100 instead of being added to it.
    expect(applyRules(agreed, rules).lines[0]).toMatchObject({ tax_code: "GST_18", net_total: 100 });
  });

  it("follows the cess of a new tax code, and keeps the rate of a deleted one", () => {
    // 28 percent and 12 percent cess on 1000 are 280 and 120. The cess column opens by itself,
    // since there is now something to show.
    const withCess = changeLine(billOf([item(1000)]), 1, { tax_code: "GST_28_CESS_12" }, rules);
    expect(withCess).toMatchObject({ cessEnabled: true, lines: [{ cess: 120, net_total: 1400 }] });
    expect(changeLine(withCess, 1, { tax_code: "GST_5" }, rules).lines[0]).toMatchObject({ cess: 0, net_total: 1050 });
    // The list no longer has the code, so the rates held by the line are used: twice 1400.
    expect(changeLine(withCess, 1, { quantity: 2 }, { ...rules, taxList: [] }).lines[0]?.net_total).toBe(2800);
  });

  // A cess amount is stored as a rate. On 487,500 before tax, 40,000 is 8.205 percent and a bit;
  // at two decimals, 8.21 would give 40,023.75.
  it.each([0, 1])("bears the cess that is typed in money, with tax in the price: %d", (is_tax_included) => {
    let bill = billOf([item(487_500, { tax_code: "GST_28_CESS_12", is_tax_included })]);
    // The amounts in between arise while typing, and even one far above the price must not spoil
    // what follows.
    for (const cess of [4, 40_000, 4_000_000, 40_000]) {
      // The line is read anew in each round, because with tax in the price the taxable value
      // shifts with the cess.
      bill = changeLine(bill, 1, { cess_rate: cessRateFor(cess, bill.lines[0] as BillLine) }, rules);
    }
    // An unrelated change works the line out again, and the amount has to come back to the same
    // paisa.
    expect(changeLine(bill, 1, { hsn: "2202" }, rules).lines[0]?.cess).toBe(40_000);
  });

  it("keeps a discount in money while the price is typed again", () => {
    let bill = changeLine(billOf([item(500)]), 1, { item_discount_amount: 50 }, rules);
    // On the way to 450 the price is below the 50 of discount for a while. Cutting the discount
    // down at that point would lose what the user typed.
    for (const item_price of [0, 4, 45, 450]) bill = changeLine(bill, 1, { item_price }, rules);
    expect(bill.lines[0]).toMatchObject({ item_discount_amount: 50, taxable_value: 400 });
  });

  it("is complete once its quantity was typed, but where each product has one line", () => {
    // A typed quantity marks the line as finished, as with goods put on a scale.
    const weighed = changeLine(soapOn("sales_invoice"), 1, { quantity: 0.53 }, rules);
    // Adds the same product twice more, as two scans would.
    const withTwoMore = (bill: Bill, oneLineEach: boolean) =>
      [soap, soap].reduce((held, one) => addItem(held, cartItemFromProduct(one, bill.type), rules, oneLineEach), bill);
    const quantities = (bill: Bill) => bill.lines.map(({ quantity }) => quantity);
    // The weighed line stays as it is, and the two scans share a new one.
    expect(quantities(withTwoMore(weighed, false))).toEqual([0.53, 2]);
    // Without a trail of decimals.
    expect(quantities(withTwoMore(weighed, true))).toEqual([2.53]);
    // A quantity of zero does not count as finished, so the next scans fill this line instead of
    // opening another.
    const emptied = changeLine(weighed, 1, { quantity: 0 }, rules);
    expect(quantities(withTwoMore(emptied, false))).toEqual([2]);
  });

  it("replaces only the line that changed", () => {
    const bill = billOf([item(10), item(20)]);
    // `toBe` compares identity: an untouched line must remain the same object, not merely an equal
    // one.
    expect(changeLine(bill, 2, { quantity: 3 }, rules).lines[0]).toBe(bill.lines[0]);
    // Rules that change nothing return the very bill that they were given.
    expect(applyRules(bill, rules)).toBe(bill);
  });

  it("gives the price lists' discount of the voucher's day until another is typed", () => {
    const list = { type: "product", is_time_based: 0, start_date: null, end_date: null };
    // Its rate is text while the other list's is a number; both forms have to be understood.
    const festival = {
      ...list,
      is_time_based: 1,
      start_date: "2026-11-01",
      end_date: "2026-11-08",
      discount_rate: "20",
    };
    // The product id is text here and has to match the numeric 7 of the soap.
    const priceListItems = [festival, { ...list, discount_rate: 5 }].map((price_list) => ({
      product_id: "7",
      price_list,
    }));
    const listed = { ...rules, priceListItems };
    // Moves the bill to a day and reads the discount that the lists give its line there.
    const discountOn = (bill: Bill, day: string) => setVoucherDay(bill, day, listed).lines[0]?.item_discount;
    const bill = soapOn("sales_invoice", listed);

    // A discount from a list opens the column, so that the user sees it.
    expect(bill.discountEnabled).toBe(true);
    // Hidden, the discount still counts, and stays hidden.
    const hidden = changeLine({ ...bill, discountEnabled: false }, 1, { quantity: 2 }, listed);
    expect(hidden).toMatchObject({ discountEnabled: false, lines: [{ item_discount: 5 }] });
    // The festival's first and last day both count; outside them the list without dates gives its
    // 5 percent.
    expect(["2026-10-31", "2026-11-01", "2026-11-08", "2026-11-09"].map((day) => discountOn(bill, day))).toEqual([
      5, 20, 20, 5,
    ]);
    // A typed discount stays when the day changes, although the festival would give 20.
    expect(discountOn(changeLine(bill, 1, { item_discount: 7 }, listed), "2026-11-02")).toBe(7);
    // Switching discounts off takes the list's rate away as well, and a new day does not bring it
    // back.
    expect(discountOn(switchDiscounts(bill, false, listed), "2026-11-02")).toBe(0);
    expect(discountOn(soapOn("quote", listed), "2026-11-02")).toBe(0);
  });

  it("follows a party that is corrected while the bill is open, but for what was chosen for the bill", () => {
    // The ids follow the position, so the same address has the same id before and after the
    // correction.
    const partyAt = (place_of_supply: number, usual: string, other: string) => {
      const party_addresses = [usual, other].map((address, id) => ({ id, address }));
      return { id: 7, name: "Asha", place_of_supply, party_addresses } as BillParty;
    };
    const bill = setParty(billOf([item(100, { tax_code: "GST_18" })]), partyAt(33, "5 Wrong Street", "2 Prak"), rules);
    const present = partyAt(29, "1 Fort", "2 Park");
    const moved = withPresentParty(bill, present, rules);
    // Neither state nor address was chosen for the bill, so both follow the party, and the lines
    // are taxed again for state 29.
    expect(moved).toMatchObject({ party: present, place_of_supply: 29, billing: { address: "1 Fort" } });
    expect(moved.lines[0]).toMatchObject({ igst: 18, cgst: 0 });
    // State 27 and "3 Hill" do not come from the party, so they count as chosen for this bill.
    const chosen: Bill = { ...bill, place_of_supply: 27, billing: { address: "3 Hill" }, shipTo: "other" };
    const shipping = toBillAddress({ address: "2 Prak" });
    // The shipping address was one of the party's own, so it follows its correction from "2 Prak"
    // to "2 Park", unlike the other two.
    expect(withPresentParty({ ...chosen, shipping }, present, rules)).toMatchObject({
      place_of_supply: 27,
      billing: { address: "3 Hill" },
      shipping: { address: "2 Park" },
    });
  });

  it("is taxed where its address lies, as long as neither the party nor the user names a state", () => {
    // One address in the seller's state and one outside it, each named after its state.
    const [here, there] = [33, 27].map((state) => ({ address: `${state} Fort`, state }));
    const consumer = { id: 7, name: "Asha", party_addresses: [there] } as BillParty;
    const bill = setParty(billOf([item(100, { tax_code: "GST_18" })]), consumer, rules);
    const moved = setAddresses(bill, { billing: here }, rules);
    const chosen = setPlaceOfSupply(bill, 29, rules);
    // Goods shipped elsewhere are taxed where they go, before the billing address counts. A state
    // can also be read from the text, as with Mumbai, and with no address at all the seller's own
    // is used. A state set by the user or given by a GSTIN comes before any address.
    const bills: [Bill, number][] = [
      [bill, 27],
      [moved, 33],
      [setAddresses(moved, { shipTo: "other", shipping: there }, rules), 27],
      [setAddresses(bill, { shipTo: "other", shipping: { address: "Flat 12, Andheri West, Mumbai" } }, rules), 27],
      [setAddresses(bill, { billing: null }, rules), 33],
      [setAddresses(chosen, { billing: here }, rules), 29],
      [setParty(bill, { ...consumer, gstin: "33AAPFU0939F1ZV" }, rules), 33],
    ];
    for (const [{ place_of_supply, lines }, state] of bills) {
      expect(place_of_supply).toBe(state);
      // The lines must have been taxed anew along with the change of state: 18 of IGST, or none
      // within state 33.
      expect(lines).toMatchObject([{ igst: state === 33 ? 0 : 18 }]);
    }

    // An earlier bill keeps its state until the user is asked.
    const address = [{ ...there, type: "billing" }];
    // A voucher stored with state 33 although its billing address lies in 27.
    const stored = { ...bill, place_of_supply: 33, address, items: [], charges: [], payments: [] } as unknown;
    const opened = billToEdit(stored as VoucherGraph);
    // Opening it keeps the 33 it was taxed by, and `newPlaceOf` separately gives the 27 that the
    // address would lead to.
    expect([opened.place_of_supply, newPlaceOf(stored as VoucherGraph, opened, 33)]).toEqual([33, 27]);
  });

  it("gets the rate of its tax when that arrives after the product", () => {
    const early = billOf([item(100, { tax_code: "GST_40" })]);
    // A code that the list does not know yet adds no tax.
    expect(early.lines[0]?.net_total).toBe(100);
    const taxList = [...taxes, { code: "GST_40", label: "GST @ 40% + 12%", rate: 40, cess_rate: 12 }];
    // 40 of tax and 12 of cess come on top of the 100 once the list holds the code.
    expect(applyRules(early, { ...rules, taxList }).lines[0]?.net_total).toBe(152);
  });

  it("passes neither points nor a membership on to another party", () => {
    const fields = { memberPricing: member(10), redemption: { availablePoints: 9, exchangeRate: 1 } };
    const bill = setParty(
      billOf([item(100, { tax_code: "GST_18" })], fields),
      { id: 5, name: "Anil", place_of_supply: 27 },
      rules,
    );
    // The new party's state applies at the same time, so the 18 percent turn into IGST.
    expect(bill).toMatchObject({ memberPricing: null, redemption: null, lines: [{ igst: 18, cgst: 0 }] });
  });
});
