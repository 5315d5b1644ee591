/*
 * Checks the rules and figures of a sale without drawing the form, by running the same functions
 * that its fields call. Small helpers build items, members and price lists, and put carts together
 * through `setPackage` and `setLineItem`. Random sales go through a test backend and back, to
 * compare the stored bill with the form's figures. Worked examples then pin single rules, and a
 * last property enters the same things in different orders and expects one and the same payload.
 */
import * as fc from "fast-check";
import { describe, expect, it } from "vitest";
import { taxes } from "#shared/gst/taxes.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { addDays, today } from "#shared/time/dates.ts";
import { sumMoney, toNumber, toPaise } from "#shared/values/money.ts";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import { inAnyOrder } from "#testing/orders.ts";
import { cases } from "#testing/properties.ts";
import type { PackageItem, PriceListItemEntry } from "#ui/catalogue/index.ts";
import { type BillRules, type LineChange, lineDiscountRefusal } from "#ui/vouchers/index.ts";
import { toItemFields, toItemValues } from "../packages/itemForm.ts";
import type { ItemType } from "../packages/itemKinds.ts";
import { renews } from "./confirmSecond.tsx";
import { addEmptyLine, applyRules, changeLine, setLineItem, setPackage, switchDiscounts } from "./lines.ts";
import { buildSubscriptionPayload, checkCart } from "./payload.ts";
import { joined, memberOf, setGroup, setMember, setParty, setSameAsParty, trainerOf } from "./people.ts";
import { renewalToTell } from "./renewal.ts";
import { hasFutureDiscount, newSale, type Sale, type SaleMember } from "./sale.ts";
import { saleToEdit } from "./storedSale.ts";
import { saleTotals } from "./totals.ts";

const rules: BillRules = { taxList: taxes, isGstEnabled: true, homeState: 33, priceListItems: [] };
/**
 * Stands in for the business settings too, with no group discounts and no limit on members.
 */
const home = { place_of_supply: 33 };
const PACKAGE = 7;

/**
 * The cast lets an item carry just the fields that these tests need. `is_tax_included` is left
 * unset, so a test about prices with GST has to add it.
 */
const item = (id: number, sub_type: ItemType, sale_price: number, tax_code = "GST_NONE") =>
  ({ id, sub_type, sale_price, tax_code, name: sub_type }) as PackageItem;

/**
 * The phone number is derived from the id, so two members with different ids do not match the same
 * party.
 */
const person = (id: number, member_name = `Member ${id}`): SaleMember => ({
  id,
  member_name,
  trainer_id: null,
  mobile: String(9_000_000_000 + id),
  member_id: `M${id}`,
});

/** Puts an item in the plan's row, or in a row of its own. */
function withItem(held: Sale, next: PackageItem, under = rules): Sale {
  // The plan's row already exists from `setPackage`, while an add-on or a setup fee needs an empty
  // row first.
  const sale = next.sub_type === "plan" ? held : addEmptyLine(held, next.sub_type as ItemType);
  // Finds the first row of the type, so a second add-on would overwrite the first and leave its
  // new row empty. A cart built here holds one item of a type.
  const row = sale.lines.find((line) => line.sub_type === next.sub_type);
  return row ? setLineItem(sale, row, next, under) : sale;
}

/**
 * The package has to come first, because `setPackage` replaces the lines.
 */
const saleOf = (items: PackageItem[], under = rules) =>
  items.reduce((sale, next) => withItem(sale, next, under), setPackage(newSale(), PACKAGE));

/**
 * With a month, the list holds from its 1st to its 28th, so the 29th is the first day outside it.
 * Without one, it is undated.
 */
const listed = (discount_rate: number, plan_id: PriceListItemEntry["plan_id"], month?: string): PriceListItemEntry => ({
  package_id: String(PACKAGE),
  plan_id,
  price_list: {
    type: "package",
    discount_rate,
    is_time_based: month ? 1 : 0,
    start_date: month ? `${month}-01` : null,
    end_date: month ? `${month}-28` : null,
  },
});

describe("a sale against the real operation", () => {
  // Drawn as whole paise and then divided, so an amount has at most two decimals, as money does.
  const rupees = (max: number) => fc.integer({ min: 0, max: max * 100 }).map((paise) => paise / 100);
  const anyLine = fc.record({
    terms: fc.record({
      sale_price: rupees(9000),
      tax_code: fc.constantFrom(...taxes.map(({ code }) => code)),
      is_tax_included: fc.constantFrom(0, 1),
    }),
    changes: fc.array(
      fc.oneof(
        fc.record({ item_discount: rupees(100) }),
        fc.record({ item_discount_amount: rupees(300) }),
        fc.record({ item_price: rupees(5000) }),
        fc.record({ cess_rate: fc.integer({ min: 0, max: 300_000 }).map((parts) => parts / 7001) }),
      ),
      { maxLength: 2 },
    ),
  });
  // One line is the plan alone, and two or three add the add-on and the setup fee. A size of 1
  // stands for a single membership.
  const anyCase = fc.record({
    lines: fc.array(anyLine, { minLength: 1, maxLength: 3 }),
    place_of_supply: fc.constantFrom(33, 29, null),
    size: fc.integer({ min: 1, max: 4 }),
    percent: rupees(60),
    isRoundedOff: fc.boolean(),
  });

  it("stores a bill that adds up to what the form showed, and reopens with the same figures", async () => {
    const { api } = await createTestBackend();
    const authors = { created_by: 1, updated_by: 1 };
    const party = dataOf(
      await api.saveParty({ name: "Anil", phone_number: "9840000001", type: "customer", ...authors }),
    );
    const owner = dataOf(await api.createSubscriptionProduct({ subProduct: { name: "Gym" } }));
    const values = { ...toItemValues(undefined, "GST_NONE"), name: "Gold", sale_price: 1, interval: 3 };
    const items: PackageItem[] = [];
    for (const type of ["plan", "addon", "setup_fee"] as const) {
      items.push(dataOf(await api.createSubscriptionProduct({ subProduct: toItemFields(type, values, owner.id) })));
    }
    const members: SaleMember[] = [];
    // The made-up id is dropped. The group and the payload must name the ids that the backend gave
    // out.
    for (const { id, trainer_id, ...member } of [1, 2, 3, 4].map((serial) => person(serial))) {
      members.push(dataOf(await api.createMember({ member: { ...member, created_by: 1 } })));
    }

    const check = fc.asyncProperty(anyCase, async ({ lines, place_of_supply, size, percent, isRoundedOff }) => {
      let sale = setPackage({ ...newSale(), start_date: "2026-12-01", isRoundedOff, notes: "Mornings" }, owner.id);
      for (const [index, { terms, changes }] of lines.entries()) {
        sale = withItem(sale, { ...items[index], ...terms } as PackageItem);
        // Row keys count from 1 in the order in which the rows are added, so `index + 1` is the
        // row just filled.
        for (const change of changes) sale = changeLine(sale, index + 1, change, rules);
      }
      // Skips a draw that the form would refuse, such as 300 off a price of 5.
      fc.pre(!sale.lines.some(lineDiscountRefusal));
      // Party and group come after the lines on purpose: the tax has to follow the place of
      // supply, and quantities and discounts in money have to follow the group, on lines that are
      // already worked out.
      sale = setParty(sale, { ...party, place_of_supply }, rules);
      if (size > 1) sale = setGroup(sale, members.slice(0, size), rules);
      const settings: BusinessSettings = { ...home, [`group_discount_${size}_members`]: String(percent) };
      const member = size > 1 ? null : (members[0] ?? null);
      const subscription = buildSubscriptionPayload(sale, { member, settings, userId: 5 });

      const saved = dataOf(await api.createSubscription({ subscription }));
      const link = saved.subscription_voucher;
      if (!link) throw new Error("The sale has no bill");
      const bill = link.voucher;
      const sum = (figure: keyof (typeof bill.voucher_items)[number]) =>
        sumMoney(bill.voucher_items.map((line) => toNumber(line[figure])));
      expect(bill.voucher_items.map((line) => line.net_total)).toEqual(sale.lines.map((line) => line.net_total));
      expect(bill).toMatchObject({
        grand_total: saleTotals(sale, settings).columns.grand_total,
        taxable_value: sum("taxable_value"),
        tax_total: sum("tax_total"),
        cess_total: sum("cess"),
        cgst_total: sum("cgst"),
        sgst_total: sum("sgst"),
        igst_total: sum("igst"),
        discount_amount: sum("item_discount_amount"),
      });
      // The bill has to close: net totals of the rows, plus the rounding, less the group discount,
      // give the grand total to the paisa.
      expect(sumMoney([sum("net_total"), bill.roundoff, -toNumber(link.group_discount_amount)])).toBe(bill.grand_total);
      // An amount with a fraction of a paisa would not survive the way to paise and back.
      expect(toPaise(link.group_discount_amount) / 100).toBe(link.group_discount_amount);
      // A supply to 29 leaves the home state and bears IGST, so CGST is 0. At 33, or with no place
      // given, IGST is 0 instead.
      expect(place_of_supply === 29 ? bill.cgst_total : bill.igst_total).toBe(0);

      const [stored] = dataOf(await api.getSubscriptionData({ id: saved.id })).data;
      if (!stored) throw new Error("The membership is gone");
      // Whoever edits, and whatever the group discounts are by then.
      const billed = { ...stored, party: stored.party && { ...stored.party, place_of_supply } };
      const reopened = applyRules(saleToEdit(billed, rules), rules);
      // Edited by user 6 under settings without group discounts, the payload must still carry
      // author 5 and the group percentage of the sale. The subscription number is expected as the
      // backend returned it.
      expect(buildSubscriptionPayload(reopened, { member: reopened.member, settings: home, userId: 6 })).toEqual({
        ...subscription,
        subscription_number: saved.subscription_number,
      });
    });
    await fc.assert(check, cases(200));
  });
});

it("bears no GST while that is off, and keeps its tax for the renewals", () => {
  const sale = saleOf([item(1, "plan", 1180, "GST_18")], { ...rules, isGstEnabled: false });
  // `buildSubscriptionPayload` throws without a party and a start date, so the cart gets both.
  const sold = { ...sale, party: { id: 1, name: "Asha", phone_number: null }, start_date: today() };
  expect(buildSubscriptionPayload(sold, { member: null, settings: home, userId: 1 })).toMatchObject({
    tax_total: 0,
    subscription_items: [{ tax_code: "GST_18", tax_rate: 0 }],
  });
});

it("bears the cess that is typed in money", () => {
  const sale = saleOf([item(1, "plan", 17_999, "GST_28")]);
  // The rate is about 2.7779%. Rounded to 2.78 it would make 500.37 of 17,999, so the line has to
  // work with the unrounded rate.
  expect(changeLine(sale, 1, { cess_rate: (500 / 17_999) * 100 }, rules).lines[0]?.cess).toBe(500);
});

it.each([
  [0, 3000, 50, 3710, 2210],
  [0, 1180, 50, 1890, 1300],
  [0, 3000, 0, 3710, 3710],
  [0, 1180, 0, undefined, undefined],
  [1, 3000, 50, undefined, undefined],
])(
  "tells who buys a plan of %i bills at %i less %i% that each renewal costs %s, and after an edit %s",
  (expires_after, price, item_discount, cost, edited) => {
    // The list price is 1180, so a price of 3000 counts as typed, and 1180 as the plan's own. Zero
    // bills means that the plan goes on renewing, one that it ends after its first.
    const plan = {
      ...item(1, "plan", 1180),
      plan: { interval: 1, interval_unit: "month", expires_after },
    } as PackageItem;
    const locker = { ...item(2, "addon", 710), addon: { type: "recurring" } } as PackageItem;
    // The setup fee is not charged again. At 3000 less 50%, a renewal costs 3000 + 710 = 3710
    // after a sale, whose discount is for one bill, and 1500 + 710 = 2210 after an edit, whose
    // discount stays.
    const items = [plan, locker, item(3, "setup_fee", 500)];
    const sale = changeLine(changeLine(saleOf(items), 1, { item_price: price }, rules), 1, { item_discount }, rules);
    const costsOf = (held: Sale) => held.lines.map((line) => renewalToTell(held, line, items, rules, home));
    // The locker stands at its list price without a discount and the setup fee does not recur, so
    // neither row has anything to tell.
    expect(costsOf(sale)).toEqual([cost, undefined, undefined]);
    const sold = { id: 1, created_by: null, groupPercent: 0, renewsOn: null, items: [], soldTerms: {} };
    const edit = { ...sale, discounts: "on" as const, stored: { ...sold, future_discount: false } };
    expect(costsOf(edit)).toEqual([edited, undefined, undefined]);
  },
);

it("tells that a plan's price with GST comes before GST once it is typed again", () => {
  const terms = { is_tax_included: 1, plan: { interval: 1, interval_unit: "month", expires_after: 0 } };
  const plan = { ...item(1, "plan", 1180, "GST_18"), ...terms } as PackageItem;
  const listedSale = saleOf([plan]);
  // The same number typed again is taken as a price before GST: 1180 plus 18% is 1392.40. Left as
  // listed, with GST inside, it tells nothing.
  const typedSale = changeLine(listedSale, 1, { item_price: 1180 }, rules);
  const costs = [listedSale, typedSale].map((sale) =>
    sale.lines.map((line) => renewalToTell(sale, line, [plan], rules, home)),
  );
  expect(costs).toEqual([[undefined], [1392.4]]);
});

it.each([
  ["pending", "2026-01-10", true],
  ["inactive", addDays(today(), 1), true],
  ["inactive", today(), false],
  ["cancelled", addDays(today(), 1), false],
] as const)("takes a member whose %s membership ends a cycle on %s for one who renews: %s", (status, end, isSo) => {
  // Both dates get the same day, so the answer does not hang on which of them is read.
  expect(renews({ status, next_bill_date: end, cycle_end_date: end })).toBe(isSo);
});

describe("price lists", () => {
  // The four cover the forms a plan id may take: null and an empty array hold for all plans, an
  // array of texts or a plain number names some. For plan 1, May gives 10 and the undated list 5.
  // Plan 2 gets 20 and 1.
  const lists = [listed(1, null), listed(5, ["1"]), listed(20, [], "2026-05"), listed(10, 1, "2026-05")];
  const under = { ...rules, priceListItems: lists };
  const discountOn = (sale: Sale, start_date: string, priceListItems = lists) =>
    applyRules({ ...sale, start_date }, { ...rules, priceListItems }).lines[0]?.item_discount;

  it.each([
    [1, "2026-05-28", 10],
    [2, "2026-05-01", 20],
    [1, "2026-05-29", 5],
    [2, "2026-05-29", 1],
  ])("give plan %i from %s a discount of %i, whatever their order", (id, day, discount) => {
    const sale = saleOf([item(id, "plan", 1000)], under);
    // The reversed copy shows that dates and named plans decide, not which list is found first.
    expect([discountOn(sale, day), discountOn(sale, day, lists.toReversed())]).toEqual([discount, discount]);
  });

  it("yield to a typed discount, and give none once the switch was turned off", () => {
    const sale = saleOf([item(1, "plan", 1000)], under);
    // Holds on whatever day the test runs, since plan 1 gets at least the undated 5%, and a line
    // with a discount switches the column on.
    expect(sale.discounts).toBe("on");
    const typed = changeLine(sale, 1, { item_discount: 7 }, under);
    // The list would give 10 on this day, but a typed discount stops the line from following it.
    expect(discountOn(typed, "2026-05-02")).toBe(7);
    const sold = { id: 1, created_by: null, groupPercent: 0, renewsOn: null, items: [], soldTerms: {} };
    const stored = { ...sold, future_discount: false };
    // In an edit, a discount from a price list does not count as one for the renewals, while a
    // typed one does.
    expect([sale, typed].map((edit) => hasFutureDiscount({ ...edit, stored }))).toEqual([false, true]);
    const declined = switchDiscounts({ ...sale, future_discount: true }, false, under);
    expect(hasFutureDiscount(declined)).toBe(false);
    expect(discountOn(declined, "2026-05-02")).toBe(0);
    // The refusal belongs to the sale, not to the line, so a plan put in afterwards gets 0 in
    // place of the list's 20.
    expect(discountOn(withItem(declined, item(2, "plan", 500), under), "2026-05-02")).toBe(0);
  });
});

describe("members", () => {
  const cart = saleOf([item(1, "plan", 1000), item(2, "addon", 200), item(3, "setup_fee", 500)]);
  const three = [person(1), person(2), person(3)];

  it("of a group each get the plan and the add-on, and share one setup fee", () => {
    const group = setGroup(changeLine(cart, 1, { item_discount_amount: 100 }, rules), three, rules);
    // Each member pays 1000 - 100 + 200 = 1100. Three of them and one setup fee of 500 make 3800,
    // of which 10% is 380, and 3420 remains. The 100 off the plan has grown to 300 with the
    // quantity.
    expect(saleTotals(group, { group_discount_3_members: "10" })).toMatchObject({
      perMember: 1100,
      columns: { discount_amount: 300, group_membership_discount: 380, grand_total: 3420 },
    });
    // Without the group, the quantities fall back to 1 and the 300 to 100, so 900 + 200 + 500 =
    // 1600 remains.
    expect(saleTotals(setGroup(group, null, rules), {}).columns.grand_total).toBe(1600);
    expect(joined(three, person(4), { max_members: "3" })).toBeNull();
    expect(joined(three, person(4), { max_members: "" })).toHaveLength(4);
  });

  it("get as many add-ons as were typed, also of another one, and else one each", () => {
    const quantities = (typed: number) => {
      const sale = changeLine(cart, 2, { quantity: typed }, rules);
      const [, row] = sale.lines;
      const corrected = row ? setLineItem(sale, row, item(4, "addon", 300), rules) : sale;
      return setGroup(corrected, three, rules).lines.map(({ quantity }) => quantity);
    };
    // A typed 2 outlasts both the change of add-on and the group. A typed 0 counts as nothing
    // typed, so the add-on follows the three members. The setup fee stays at 1.
    expect([quantities(2), quantities(0)]).toEqual([
      [3, 2, 1],
      [3, 3, 1],
    ]);
  });

  it("follow the party, with their own trainer", () => {
    const asha = { ...person(1, "Asha"), trainer_id: 4 };
    // Another case and a space in front still match the member's name, and the phone number has to
    // be the same.
    const first = setParty(cart, { id: 1, name: " ASHA", phone_number: asha.mobile }, rules);
    expect(memberOf(first, [asha])).toBe(asha);
    // An untouched trainer falls back to the member's own, 4, while null means that the trainer
    // was taken off.
    expect([trainerOf(first, asha), trainerOf({ ...first, trainer_id: null }, asha)]).toEqual([4, null]);
    // Trainer 9 was chosen for the first party with no member set, so a new party drops it.
    // Without a phone number the equal name is not enough to find a member.
    const next = setParty({ ...first, trainer_id: 9 }, { id: 2, name: "Asha", phone_number: null }, rules);
    expect([memberOf(next, [asha]), trainerOf(next, null)]).toEqual([null, null]);
  });

  it.each([
    ["Please Select a Plan", saleOf([item(2, "addon", 200)])],
    ["Group membership should have more than one member", setGroup(cart, [person(1)], rules)],
    ["Please Select quantity", changeLine(cart, 2, { quantity: 0 }, rules)],
    ["A discount cannot be more", changeLine(cart, 1, { item_discount: 101 }, rules)],
  ])("are sold nothing while: %s", (message, sale) => {
    // `toThrow` with a text looks for a part of the message, so the table may hold just its
    // beginning.
    expect(() => checkCart(sale)).toThrow(message);
  });
});

describe("the same entries store the same membership in any order", () => {
  const under = { ...rules, priceListItems: [listed(10, 1, "2026-05")] };
  const [first, second, third] = [person(1), person(2), person(3)];

  interface Entry {
    name: string;
    enter(sale: Sale): Sale;
    /** A later entry takes its place, or it takes itself back, so that it leaves no trace. */
    isDetour?: boolean;
  }
  const entry = (name: string, change: (sale: Sale, rules: BillRules) => Sale): Entry => ({
    name,
    enter: (sale) => change(sale, under),
  });
  const detour = (...terms: Parameters<typeof entry>): Entry => ({ ...entry(...terms), isDetour: true });

  const start = (day: string) => (sale: Sale) => applyRules({ ...sale, start_date: day }, under);
  const sell =
    (...terms: Parameters<typeof item>) =>
    (sale: Sale) =>
      withItem(sale, item(...terms), under);
  // Her state differs from the home state, so lines entered before the party must have their tax
  // worked out anew.
  const asha = { id: 1, name: "Asha", phone_number: null, place_of_supply: 29 };

  // The later start lies outside the May list and takes the plan's 10% away. The real start has to
  // come after it and bring the discount back.
  const header = [
    [entry("party", (sale) => setParty(sale, asha, under))],
    [detour("a later start", start("2026-06-05")), entry("start", start("2026-05-05"))],
  ];
  // The package has to be first, since setting it empties the cart. Both plans go into the same
  // row, so the second replaces the first.
  const plan = [
    entry("package", (sale) => setPackage(sale, PACKAGE)),
    detour("another plan", sell(2, "plan", 900)),
    entry("plan", sell(1, "plan", 1180, "GST_18")),
  ];
  const extras = [entry("add-on", sell(3, "addon", 210, "GST_5")), entry("setup fee", sell(4, "setup_fee", 500))];
  // Reads the switch as it stands at that moment and ends where it began. From on, the plan's 10%
  // drops to 0 with the discounts declined, and switching on again fetches it from the list.
  const switched = detour("the discount switch, twice", (sale) => {
    const isOn = sale.discounts === "on";
    return switchDiscounts(switchDiscounts(sale, !isOn, under), isOn, under);
  });
  const members = (name: string, ...people: SaleMember[]) =>
    [name, (sale: Sale) => setGroup(sale, people, under)] as const;
  // The quantities of plan and add-on go to 3 and then have to come down to 2.
  const group = [
    detour(...members("a group of three", first, second, third)),
    entry(...members("group", first, second)),
  ];
  // The member is last, because leaving the group and unticking "same as party" both clear it.
  const single = [
    detour(...members("a group", first, second)),
    entry("no group", (sale) => setGroup(sale, null, under)),
    entry("not the party", (sale) => setSameAsParty(sale, false)),
    entry("member", (sale) => setMember(sale, first)),
  ];
  // May come before the party and the member: both keep a trainer that was chosen while none was
  // set yet.
  const trainer = [entry("trainer", (sale) => ({ ...sale, trainer_id: 9 }))];
  /** Typed for as many members as the plan is sold to by then. */
  const less = (typed: (members: number) => LineChange) =>
    entry("discount", (sale) => changeLine(sale, 1, typed(sale.group?.length || 1), under));
  // The switch has to precede the typed discount, as switching off would erase it for good. An
  // amount is typed for the members of that moment: 100 for one grows to 200 with a group of two,
  // and 300 for three shrinks to 200.
  const discounted = (typed: Parameters<typeof less>[0]) => [...plan, switched, less(typed), ...extras];

  it.each<[string, ...Entry[][]]>([
    ["by a price list, to a member with a trainer", [...plan, ...extras], [switched], single, trainer],
    ["by a price list, to a group", [...plan, ...extras], [switched], group],
    ["less a percentage", discounted(() => ({ item_discount: 7 })), group],
    ["less an amount", discounted((count) => ({ item_discount_amount: 100 * count })), group],
    ["less more than the price", discounted((count) => ({ item_discount_amount: 1500 * count })), group],
  ])("%s", async (_, ...rows) => {
    function outcome(order: Entry[]) {
      const sale = order.reduce((held, { enter }) => enter(held), newSale());
      const stored = buildSubscriptionPayload(sale, { member: sale.member, settings: home, userId: 1 });
      // The payload is built without `checkCart`, so a discount of 1500 on a plan of 1180 still
      // gives an outcome, and its refusal is compared as well.
      return { refusals: sale.lines.map(lineDiscountRefusal), stored };
    }
    const all = [...header, ...rows];
    // The yardstick is the plain order with the detours left out, so a detour that leaves a trace
    // fails the comparison.
    const expected = outcome(all.flat().filter(({ isDetour }) => !isDetour));
    const property = fc.property(inAnyOrder(all), (order) => {
      expect(outcome(order)).toEqual(expected);
    });
    await fc.assert(property, cases(100));
  });
});
