/*
 * Checks the booking form's pricing and refusals against a started business. One test runs a table
 * of incomplete or unpaid drafts and compares the exact messages of `refusalsOf`. The other draws
 * random bookings, prices each in the form through `bookingOf`, posts the resulting request, and
 * requires the stored reservation, its voucher and the rows printed from it to carry the form's
 * figures. Both get their parties from `openDesk`, and the random test keeps a single business for
 * all its draws, so each draw sets the GST switch and adds a block of its own.
 */
import * as fc from "fast-check";
import { expect, test } from "vitest";
import { taxes } from "#shared/gst/taxes.ts";
import type { Reservation } from "#shared/records/bookings.ts";
import { addDays, today } from "#shared/time/dates.ts";
import { sumMoney } from "#shared/values/money.ts";
import { dataOf } from "#testing/backend.ts";
import { addBlock, bookingOf, courtFields, readBlock, studioFields } from "#testing/bookings.ts";
import { partyForm } from "#testing/books.ts";
import { cases } from "#testing/properties.ts";
import { saveSettings } from "#testing/server.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";
import { buildInvoice } from "#ui/invoices/model/buildInvoice.ts";
import { adjustmentRows, taxableRows } from "#ui/invoices/model/rows.ts";
import { receiptLines } from "#ui/invoices/receipt/receiptLines.ts";
import { advancedGstAdjustments } from "#ui/invoices/themes/advancedGst/items.tsx";
import { tallyTotalsRows } from "#ui/invoices/themes/tally/items.tsx";
import { choose, type Draft, refusalsOf } from "./draft.ts";

/**
 * Starts a business and saves three parties that differ in what decides the kind of tax: no state
 * given, another place of supply, and a GSTIN.
 */
async function openDesk() {
  const server = await startBusiness();
  const terminal = await connectTerminal(server);
  const add = async (name: string, fields: object) =>
    dataOf(await terminal.api.saveParty({ ...partyForm(name), ...fields }));
  const parties = {
    local: await add("Asha", { phone_number: "9000000001" }),
    distant: await add("Dev", { phone_number: "9000000002", place_of_supply: 29 }),
    registered: await add("Om", { phone_number: "9000000003", gstin: "27BBBBB0000B1Z5" }),
  };
  // The parties are saved through the terminal but booked for by the server's owner, so the desk
  // is handed over only once the terminal has pushed them.
  await terminal.pushed();
  return { owner: server.owner, parties };
}

// Each row gives a block, the choices laid over a booking for the local party, and the messages in
// order. The missing choice comes before the payment. Without a day or a block the price is zero,
// so paid 0 is not less than payable 0 and only the missing choice is reported. A discount of 100%
// or a membership in use passes unpaid for the same reason.
test("a draft is refused for the first choice that it lacks, and for not being paid", async () => {
  const { owner, parties } = await openDesk();
  const [studio, court] = [await addBlock(owner, studioFields), await addBlock(owner, courtFields)];
  const unpaid = expect.stringContaining("Hold the place with a discount of 100%.");
  for (const [block, choices, messages] of [
    [studio, choose.party(null), ["Please select a party!", unpaid]],
    // A membership that is still held goes with its party.
    [studio, { ...choose.party(null), membershipId: 7 }, ["Please select a party!", unpaid]],
    [studio, choose.day(null), ["Please select a date!"]],
    [studio, choose.block(null), ["Please select a block!"]],
    [studio, choose.block(studio.id), ["Please select a slot!"]],
    [studio, choose.slots([2]), ["Please select seats"]],
    [studio, { isPaid: false, membershipId: 7 }, []],
    [studio, { isPaid: false, discount: { type: "rate", value: 100 } }, []],
    [studio, { ...choose.membership(false), membershipId: 7 }, [unpaid]],
    [court, choose.slots([]), ["Please select at least one slot!"]],
    [court, { persons: 0 }, ["Please enter number of persons"]],
    [court, { persons: 2.5 }, ["Please enter number of persons"]],
  ] satisfies [unknown, Partial<Draft> & { membershipId?: number }, string[]][]) {
    // The choices are also given as the assertion's message, so that a failure names its row.
    const { draft, quote } = bookingOf(block, parties.local, choices);
    expect(
      refusalsOf(draft, quote).map(({ message }) => message),
      JSON.stringify(choices),
    ).toEqual(messages);
  }
});

/**
 * Whole paise turned into rupees, so 12345 becomes 123.45. One branch stays within 3 rupees, where
 * a rounding error of one paisa weighs most; the other reaches 5,000.
 */
const rupees = fc.oneof(fc.nat(300), fc.nat(500_000)).map((paise) => paise / 100);

/**
 * The terms of one random booking. Rates run to 105% and amounts may exceed the base, so the cap
 * on discounts is exercised too. GST is off only for 0 out of 0 to 5. Days 2 to 9 ahead cover
 * every weekday, and null persons books the whole block.
 */
const anyBooking = fc.record({
  hasSeats: fc.boolean(),
  price: rupees,
  tax_code: fc.constantFrom(...taxes.map(({ code }) => code)),
  is_tax_included: fc.boolean(),
  isGstEnabled: fc.nat(5).map(Boolean),
  rules: fc.array(
    fc.record({
      rule_type: fc.constantFrom("weekdays", "weekends", "holidays", "custom_days"),
      days_of_week: fc.subarray([1, 2, 3, 4, 5, 6, 7], { minLength: 1 }),
      price: rupees,
      slots: fc.subarray([0, 1, 2]),
    }),
    { maxLength: 3 },
  ),
  daysAhead: fc.integer({ min: 2, max: 9 }),
  count: fc.integer({ min: 1, max: 3 }),
  persons: fc.option(fc.integer({ min: 1, max: 7 }), { freq: 2 }),
  discount: fc.oneof(
    fc.record({ type: fc.constant("rate" as const), value: fc.nat(10_500).map((basis) => basis / 100) }),
    fc.record({ type: fc.constant("amount" as const), value: rupees }),
  ),
  party: fc.constantFrom("local", "distant", "registered"),
});

test("the form, the invoice and its printed rows agree to the paisa", { timeout: 120_000 }, async () => {
  const { owner, parties } = await openDesk();
  // Four days ahead lies within the drawn 2 to 9, so some bookings fall on the holiday. The server
  // learns of it here, and the form's quote through `holidays` below.
  const holiday = addDays(today(), 4);
  await owner.call("POST holiday/", { name: "Festival", date: holiday });

  const property = fc.asyncProperty(anyBooking, async (terms) => {
    const { hasSeats, price, tax_code, is_tax_included, isGstEnabled, count, discount } = terms;
    // The server's switch must match the `isGstEnabled` given to the quote, or the two would tax
    // differently.
    await saveSettings({ owner }, { gst_enable: Number(isGstEnabled) });
    const prices = { seat_price: price, block_price: price, per_person_cost: price || 1, tax_code, is_tax_included };
    // A new block for each draw keeps its slots free of earlier bookings and its prices free of
    // earlier rules.
    const added = await addBlock(owner, {
      ...(hasSeats ? studioFields : courtFields),
      ...prices,
      name: crypto.randomUUID(),
    });
    const slotIds = added.block_slots.map(({ id }) => id);
    // Rules are drawn with slot positions 0 to 2, since the ids exist only once the block is
    // saved.
    for (const rule of terms.rules) {
      await owner.call(`POST blocks/${added.id}/price-rules`, {
        ...rule,
        slot_ids: rule.slots.map((index) => slotIds[index]),
      });
    }
    // The block is read again because `added` was returned before the rules existed. With seats,
    // `count` picks seats in a single slot; without them, it picks slots.
    const { quote, request } = bookingOf(await readBlock(owner, added.id), parties[terms.party], {
      day: addDays(today(), terms.daysAhead),
      slotIds: slotIds.slice(0, hasSeats ? 1 : count),
      seatIds: added.block_seats.slice(0, count).map(({ id }) => id),
      persons: hasSeats ? null : terms.persons,
      discount,
      isGstEnabled,
      holidays: new Set([holiday]),
    });
    const { reservation } = await owner.call<{ reservation: Reservation }>("POST reservation/party", request);
    const { payable, base, discount_amount, tax } = quote.price;
    const voucher = { ...reservation.voucher, items: reservation.voucher?.voucher_items };

    expect(reservation).toMatchObject({ grand_total: payable, paid_amount: payable });
    expect(voucher).toMatchObject({ grand_total: payable, subtotal: base, discount_amount, cess_total: 0 });
    // Only the local party is supplied within the state: it must bear no IGST, and the other two
    // no CGST, both on the server and in the form.
    expect(terms.party === "local" ? [voucher.igst_total, tax.igst] : [voucher.cgst_total, tax.cgst]).toEqual([0, 0]);
    const taxTotals = { tax_total: tax.total, cgst_total: tax.cgst, sgst_total: tax.sgst, igst_total: tax.igst };
    expect(voucher).toMatchObject({ ...taxTotals, roundoff: 0 });

    const invoice = buildInvoice({ voucher, settings: {} });
    const sumOf = (rows: { amount: number }[]) => sumMoney(rows.map(({ amount }) => amount));
    // In both layouts the rows from "taxable" onwards must add up to the payable amount, while
    // those before it only explain the discount.
    for (const rows of [[...taxableRows(invoice, ""), ...adjustmentRows(invoice)], tallyTotalsRows(invoice)]) {
      const taxable = rows.findIndex(({ key }) => key === "taxable");
      expect(sumOf(rows.slice(taxable))).toBe(payable);
      // With a taxable value of 90 and a discount of 10, the leading rows are 100 and -10. Without
      // a discount there are none.
      const leading = discount_amount ? [sumMoney([voucher.taxable_value, discount_amount]), -discount_amount] : [];
      expect(rows.slice(0, taxable).map(({ amount }) => amount)).toEqual(leading);
    }
    // The lines' total must reach the payable amount without the slot discount, so that row is
    // left out of the sum.
    const underAmounts = advancedGstAdjustments(invoice).filter(({ key }) => key !== "slotDiscount");
    expect(sumMoney([invoice.totals.lines, sumOf(underAmounts)])).toBe(payable);

    const receipt = receiptLines(voucher, { settings: {}, paper: "80mm", flavor: "vestramolin" });
    // Takes the last figure of each summary line of the receipt's text. Lines that do not match
    // yield an empty list, which `flatMap` drops.
    const summary = receipt.flatMap(
      ({ text }) => text.match(/^(?:TAXABLE VALUE|TAX TOTAL|ROUND OFF|.*DISCOUNT) +(\S+)$/)?.[1] ?? [],
    );
    expect(sumMoney(summary)).toBe(payable);
  });
  // A failure ends the run without shrinking, as every smaller case would need its own round of
  // server calls.
  await fc.assert(property, { ...cases(80), endOnFailure: true });
});
