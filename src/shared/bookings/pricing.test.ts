/*
 * Checks booking prices in two tables. The first picks the rule that sets the price of slot 1 on a
 * given day; the second follows whole bookings from the gross amount through discount and GST to
 * the sum payable. Each case changes a few fields of a shared block or booking, so its name tells
 * what differs.
 */
import { expect, test } from "vitest";
import { taxes } from "../gst/taxes.ts";
import type { PriceRule, RuleType } from "../records/bookings.ts";
import { type BookingTerms, dayKindOf, type PricedBlock, priceBooking, slotPriceFor } from "./pricing.ts";

/**
 * The price doubles as the id, so a dearer rule is also the newer one, and the price found tells
 * which rule was picked.
 */
const rule = (rule_type: RuleType, price: number, terms: Partial<PriceRule> = {}): PriceRule => ({
  id: price,
  label: "",
  is_active: true,
  slot_ids: null,
  days_of_week: null,
  rule_type,
  price,
  ...terms,
});

const court: PricedBlock = {
  block_seat_type: "no_seats",
  block_price: 600,
  per_person_cost: 150,
  block_seats: [],
  tax_code: "GST_18",
  is_tax_included: 0,
  price_rules: [],
};

/**
 * Weekdays 3, 3 and 7. The holiday is a Wednesday too, so a rule for chosen day 3 would match it
 * if holidays did not come first.
 */
const [wednesday, holiday, sunday] = ["2027-01-06", "2027-01-13", "2027-01-10"];
const on = (day: string) => dayKindOf(day, new Set([holiday]));
const own = { slot_ids: [1] };

// In the last case each rule fails for its own reason: inactive, no days chosen, no holiday,
// another slot. The block's own price of 600 remains.
test.each<[string, PriceRule[], string, number]>([
  ["a slot's weekday rule rests on a Sunday", [rule("weekdays", 1, own), rule("weekends", 2)], sunday, 2],
  ["a slot's rule beats the block's of its type", [rule("weekdays", 1), rule("weekdays", 2, own)], wednesday, 2],
  [
    "a holiday beats a slot's chosen day",
    [rule("custom_days", 1, { ...own, days_of_week: [3] }), rule("holidays", 2)],
    holiday,
    2,
  ],
  [
    "a chosen day beats the weekend",
    [rule("weekends", 1, own), rule("custom_days", 2, { days_of_week: [7] })],
    sunday,
    2,
  ],
  ["a holiday without a rule is a weekday", [rule("weekdays", 1)], holiday, 1],
  ["the newest of two counts", [rule("weekends", 800), rule("weekends", 1000)], sunday, 1000],
  ["a rule may be free", [rule("weekdays", 0)], wednesday, 0],
  [
    "none applies",
    [
      rule("weekdays", 1, { is_active: false }),
      rule("custom_days", 2),
      rule("holidays", 3),
      rule("weekdays", 4, { slot_ids: [2] }),
    ],
    wednesday,
    600,
  ],
])("%s", (_, price_rules, day, price) => {
  expect(slotPriceFor({ ...court, price_rules }, 1, on(day)).price).toBe(price);
});

const tax = { taxList: taxes, isGstEnabled: true, isSameState: true };
/**
 * With fixed seats the price comes from the first seat, 500, and the block price of 600 plays no
 * part.
 */
const studio: PricedBlock = { ...court, block_seat_type: "fixed_seats", block_seats: [{ seat_price: 500 }] };
/**
 * Two seats at 500 make 1000; 10% off leaves 900; 18% GST adds 162, so 1062 is payable.
 */
const twoSeats: BookingTerms = {
  block: studio,
  slotIds: [1],
  day: on(wednesday),
  seatCount: 2,
  persons: null,
  isFree: false,
  tax,
  discount: { type: "rate", value: 10 },
};
/**
 * Slot 1 costs 100 by its rule and other slots the block's 600, so slots 1 to 3 make 1300.
 */
const ruled = { ...court, price_rules: [rule("weekdays", 100, own)] };

// Figures are the base, the total after discount, the tax and the sum payable. With tax inside,
// 900 / 1.18 = 762.71 leaves 137.29 as GST, and 900 stays payable. Four persons at 150 in two
// slots make 1200, although slot 1 has a rule.
test.each<[string, Partial<BookingTerms>, number[]]>([
  ["tax on top", {}, [1000, 900, 162, 1062]],
  ["tax inside", { block: { ...studio, is_tax_included: 1 } }, [1000, 900, 137.29, 900]],
  ["no cess", { block: { ...studio, tax_code: "GST_28_CESS_12" } }, [1000, 900, 252, 1152]],
  ["GST off", { tax: { ...tax, isGstEnabled: false } }, [1000, 900, 0, 900]],
  ["a rate above 100", { discount: { type: "rate", value: 150 } }, [1000, 0, 0, 0]],
  ["an amount above the price", { discount: { type: "amount", value: 1001 } }, [1000, 0, 0, 0]],
  ["a member", { isFree: true }, [1000, 0, 0, 0]],
  ["each slot by its own rule", { block: ruled, slotIds: [1, 2, 3] }, [1300, 1170, 210.6, 1380.6]],
  ["persons, whatever the rules", { block: ruled, slotIds: [1, 2], persons: 4 }, [1200, 1080, 194.4, 1274.4]],
])("the totals with %s", (_, terms, figures) => {
  // A case replaces whole fields, so one that changes the block or the tax spreads the shared
  // object itself.
  const { base, grand_total, tax, payable } = priceBooking({ ...twoSeats, ...terms });
  expect([base, grand_total, tax.total, payable]).toEqual(figures);
});
