/*
 * Plays random trading on a newly opened shop and checks that the books still agree with
 * themselves. `tradeOn` ties random terms to a function that plays them, and `trade` mixes six
 * such kinds, in which three parts of nine are vouchers and two are payments. The steps run
 * strictly one after another on the same shop, since a payment finds open only what earlier steps
 * have left. Some steps act at the terminal and others at the server, so the two are reconciled
 * before the books are compared. Afterwards whatever is open gets settled and the comparison is
 * made again.
 */
import * as fc from "fast-check";
import { expect, test } from "vitest";
import { type PaymentType, voucherRules, voucherTypes } from "#shared/documents/voucherTypes.ts";
import { taxes } from "#shared/gst/taxes.ts";
import type { Combo } from "#shared/records/combos.ts";
import type { PartyRow } from "#shared/records/index.ts";
import { addDays, today } from "#shared/time/dates.ts";
import { subtractMoney, sumMoney } from "#shared/values/money.ts";
import { dataOf } from "#testing/backend.ts";
import { addBlock, book, courtFields } from "#testing/bookings.ts";
import { partyForm, productForm } from "#testing/books.ts";
import { openClub, saleOf, sell } from "#testing/club.ts";
import { expectBooksToAgree } from "#testing/identities.ts";
import { jobRequests } from "#testing/jobs.ts";
import { cases, rupeesUpTo } from "#testing/properties.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";
import { settlementPayload, settlementRows, toggleSettlement } from "#ui/parties/payments/settlement.ts";
import { newBill } from "#ui/vouchers/sale/bill.ts";
import { cartItemFromProduct } from "#ui/vouchers/sale/cartItems.ts";
import { finishSale } from "#ui/vouchers/sale/finishSale.ts";
import { setParty } from "#ui/vouchers/sale/header.ts";
import { addItem, changeLine } from "#ui/vouchers/sale/lines.ts";

/**
 * The same state is given to `finishSale` here and to the functions that edit the bill as
 * `homeState` below, so the two have to change together.
 */
const settings = { place_of_supply: 33 };
const rules = { taxList: taxes, homeState: 33, priceListItems: [] };

/** A price that includes tax, on the sales and on the purchase side. */
const withTax = { is_tax_included: 1, is_tax_included_for_purchase: 1 } as const;

/**
 * Mixes prices with and without tax, a cess, an exempt product and one without an HSN code. One
 * loom with tax comes to 156,800 and two to 313,600, so sales fall on both sides of the 250,000
 * from which consumers' bills are filed singly.
 */
const catalogue = [
  { name: "Milk powder", hsn: 402, sale_price: 104.5, tax_code: "GST_5", ...withTax, unit: "KGS" },
  { name: "Cola", hsn: 2202, sale_price: 49.99, tax_code: "GST_28_CESS_12", is_tax_included: 0, unit: "PCS" },
  { name: "Rice", hsn: 1006, sale_price: 60, tax_code: "GST_EXEMPT", is_tax_included: 0, unit: "KGS" },
  { name: "Loom", hsn: 8446, sale_price: 140_000, tax_code: "GST_12", is_tax_included: 0, unit: "PCS" },
  { name: "Without a code", sale_price: 333.33, tax_code: "GST_18", ...withTax, unit: "PCS" },
] as const;

/**
 * Two parties have a GSTIN and two have none, and in each pair one is in the home state 33 and one
 * in 29, so the four combinations that decide a bill's place in the returns all occur.
 */
const directory = [
  { name: "Asha", phone_number: "9000000001", gstin: "33AAAAA0000A1Z5", place_of_supply: 33 },
  { name: "Bala", phone_number: "9000000002", place_of_supply: 33 },
  { name: "Chitra", phone_number: "9000000003", place_of_supply: 29 },
  { name: "Dev", phone_number: "9000000004", gstin: "29BBBBB0000B1Z5", place_of_supply: 29 },
];

/**
 * `openings` is matched to the directory by position and needs one balance for each party.
 */
async function openShop(openings: number[]) {
  const server = await startBusiness();
  const terminal = await connectTerminal(server);
  const { api } = terminal;
  const products = [];
  // Awaited one at a time, so that `products` has the order of `catalogue`. `priceChange` uses one
  // index for both lists and would otherwise write one product's form over another.
  for (const product of catalogue) {
    products.push(dataOf(await api.createProduct({ products: { ...productForm(product.name, 50), ...product } })));
  }
  // Kept out of `products`, so random vouchers do not sell it; it is what the service jobs are
  // for.
  const service = { type: "service", hsn: 9987, sale_price: 449.99, tax_code: "GST_18", unit: "NOS" } as const;
  const repair = dataOf(await api.createProduct({ products: { ...productForm("Repair", 0), ...service } }));
  const parties = [];
  for (const [index, party] of directory.entries()) {
    parties.push(dataOf(await api.saveParty({ ...partyForm(party.name), ...party, opening_balance: openings[index] })));
  }
  // The products were created at the terminal, while the combo is created at the server and refers
  // to them by id, so the server has to know them first.
  await terminal.reconcile();
  const { data: hamper } = await server.owner.call<{ data: Combo }>("POST catalog/combos", {
    name: "Hamper",
    code: "HAMPER",
    sale_price: 499,
    is_tax_included: 1,
    tax_code: "GST_18",
    combo_items: products.slice(0, 2).map(({ id }) => ({ component_product_id: id, quantity: 2 })),
  });
  // Adds what the cart needs in order to treat the combo like a product.
  const combo = { ...hamper, hsn: 402, unit: "UNT", sub_type: "combo" };
  return { server, terminal, api, products, combo, repair, parties, club: await openClub(terminal) };
}

type Shop = Awaited<ReturnType<typeof openShop>>;

/** A kind of trade on random terms, by which a failure names it. */
const tradeOn = <Terms>(anyTerms: fc.Arbitrary<Terms>, play: (shop: Shop, terms: Terms) => Promise<unknown>) =>
  anyTerms.map((terms) => ({
    play: (shop: Shop) => play(shop, terms),
    // The mapped value is a function, which tells nothing when printed. This makes a failed run
    // list the terms of its trades.
    [fc.toStringMethod]: () => fc.stringify(terms),
  }));

/**
 * The remainder lets any natural number choose an item: 7 picks index 2 of five products. The list
 * must not be empty, or the result is undefined in spite of its type.
 */
const nth = <Item>(items: readonly Item[], index: number) => items[index % items.length] as Item;
const rupees = (most: number) => rupeesUpTo(most, 1);
/**
 * From today to 40 days back, both included, and never in the future.
 */
const anyDay = fc.nat(40).map((back) => addDays(today(), -back));

/** Enters a payment as its form does, ticking the open vouchers as far as the money goes if it `settles`. */
async function pay({ api }: Shop, party: PartyRow, type: PaymentType, amount: number, day: string, settles: boolean) {
  const open = dataOf(await api.fetchSalesByParty({ party_id: party.id, payment_type: type, ids: [] }));
  // Nothing is ticked at first, and without `settles` the payment is sent that way, with no
  // voucher chosen.
  let rows = settlementRows(type, open, [], []);
  // The loop goes through the rows as they were at the start, though `rows` is replaced inside it.
  // The current `rows` are passed on with each tick, so the earlier ticks count.
  for (const row of settles ? rows : []) {
    const ticked = toggleSettlement(amount, rows, row);
    // A refused tick gives nothing back, and then the earlier ticks stay as they are.
    if (ticked) rows = settlementRows(type, open, [], ticked);
  }
  const fields = { type, party_id: party.id, mode: "cash", payment_date: day, created_by: 1, updated_by: 1 } as const;
  dataOf(await api.createPaymentParty({ ...fields, ...settlementPayload(amount, rows) }));
}

/**
 * Sales invoices are one of the two choices outright and can also come from the list of types, so
 * they make up more than half of the vouchers. The quantity 0.125 brings in fractions that do not
 * divide evenly into paise.
 */
const voucher = tradeOn(
  fc.record({
    type: fc.oneof(fc.constant("sales_invoice" as const), fc.constantFrom(...voucherTypes)),
    party: fc.nat(),
    lines: fc.array(fc.tuple(fc.nat(), fc.constantFrom(1, 2, 0.125, 7), fc.nat(30)), { minLength: 1, maxLength: 3 }),
    voucher_date: anyDay,
    orderDiscount: fc.option(fc.record({ type: fc.constant("rate" as const), value: fc.nat(20) })),
    charges: fc.array(fc.record({ charge_type: fc.constant("Freight"), charge_value: rupees(90) }), { maxLength: 1 }),
    isRoundedOff: fc.boolean(),
    markAsPaid: fc.boolean(),
    isGstEnabled: fc.integer({ max: 4 }).map((chance) => chance > 0),
  }),
  async ({ api, parties, products, combo }, { type, party, lines, isGstEnabled, ...fields }) => {
    // Whether GST applies is drawn for each bill, and the same rules must be given to every step
    // that edits it.
    const ownRules = { ...rules, isGstEnabled };
    let bill = setParty(newBill(type), nth(parties, party), ownRules);
    // Combos go only on documents of the sales side.
    const sellables = voucherRules[type].side === "sales" ? [...products, combo] : products;
    for (const [product, quantity, item_discount] of lines) {
      bill = addItem(bill, cartItemFromProduct(nth(sellables, product), type), ownRules);
      // The quantity and then the discount are set on the bill's last line, by its key.
      const key = bill.lines.at(-1)?.key ?? 0;
      bill = changeLine(changeLine(bill, key, { quantity }, ownRules), key, { item_discount }, ownRules);
    }
    // Asked for directly before saving. As the trades run in turn, no other bill can take the
    // number in between.
    const voucher_number = dataOf(await api.getDocNumber({ resource: type }));
    // The drawn fields come after the bill's own and replace them: the date, the discount, the
    // charges, the rounding and whether it is paid.
    dataOf(await api.saveSalesOrder(finishSale({ ...bill, ...fields, voucher_number }, { settings, userId: 1 })));
  },
);

/** A new price of something that is sold alone and in the combo. */
const priceChange = tradeOn(fc.tuple(fc.nat(), rupees(90)), async ({ server, api, products }, [index, cost_price]) => {
  // The catalogue's entry overwrites the blank form, so the cost is the one thing that is random.
  // Index 0 or 1 is also a component of the combo.
  const form = { ...productForm("", 0), ...nth(catalogue, index), cost_price, stock: [] };
  dataOf(await api.updateProduct({ id: nth(products, index).id, singleProduct: form }));
  server.priceCombos(server.tenantId);
});

/**
 * The amount has nothing to do with what the party owes, so it may cover a part of it, exceed it
 * or meet no open voucher at all.
 */
const payment = tradeOn(
  fc.tuple(fc.nat(), fc.constantFrom<PaymentType>("payment_in", "payment_out"), rupees(3000), anyDay, fc.boolean()),
  (shop, [party, ...terms]) => pay(shop, nth(shop.parties, party), ...terms),
);

/** A membership sold in the past, and the renewals that the server then catches up on. */
const membership = tradeOn(
  fc.record({
    party: fc.nat(),
    start_date: fc.constantFrom(31, 30, 9, 0).map((back) => addDays(today(), -back)),
    item_discount: fc.nat(30),
    groupPercent: fc.nat(15),
    isRounded: fc.boolean(),
  }),
  async ({ server, terminal, parties, club }, { party, item_discount, ...terms }) => {
    const { id: party_id, place_of_supply } = nth(parties, party);
    const sale = saleOf(club, {
      ...terms,
      party_id,
      place_of_supply,
      products: [club.plan, club.fee],
      line: { item_discount },
    });
    await sell(terminal, { ...sale, paid_amount: sale.grand_total });
    // The membership is sold at the terminal, and the billing run below works at the server, so
    // the sale must have arrived there first.
    await terminal.pushed();
    server.runBilling(server.tenantId);
  },
);

const serviceJob = tradeOn(
  fc.tuple(
    fc.nat(),
    fc.array(fc.tuple(fc.nat(), fc.constantFrom(1, 2.5, 7)), { maxLength: 3 }),
    fc.option(rupees(400)),
  ),
  async ({ server, terminal, parties, products, repair }, [party, parts, paid]) => {
    // Jobs are entered at the server, which must first hold the stock and parties as the terminal
    // left them.
    await terminal.reconcile();
    const jobs = jobRequests(server.owner);
    const { id } = await jobs.create({ party_id: nth(parties, party).id, product_id: repair.id });
    for (const [product, quantity] of parts) await jobs.use(id, nth(products, product).id, quantity);
    // Completing the job is what yields the voucher, so the parts have to be used before this and
    // the payment can only follow it.
    const { voucher_id } = await jobs.setStatus(id, "completed");
    // `fc.option` gives null in some runs, and then the bill stays unpaid. The cap of 400 lies
    // below the repair's own price of 449.99.
    if (paid) expect((await jobs.pay(voucher_id, paid)).status).toBe(200);
    // Brings the server's voucher and payment to the terminal, where the later steps and the final
    // check read them.
    await terminal.reconcile();
  },
);

const booking = tradeOn(
  fc.record({
    party: fc.nat(),
    price: rupees(900),
    isIncluded: fc.boolean(),
    percent: fc.nat(100),
    isCancelled: fc.boolean(),
  }),
  async ({ server: { owner }, terminal, parties }, { party, price, isIncluded, percent, isCancelled }) => {
    await terminal.reconcile();
    // A random name, since one run may add several blocks to the same shop.
    const fields = { ...courtFields, name: crypto.randomUUID(), block_price: price, is_tax_included: isIncluded };
    const block = await addBlock(owner, fields);
    // Books the whole block. The discount may reach 100 percent, so bookings that cost nothing
    // occur too.
    const slotIds = block.block_slots.map(({ id }) => id);
    const { id } = await book(owner, block, nth(parties, party), {
      slotIds,
      discount: { type: "rate", value: percent },
    });
    if (isCancelled) await owner.call(`DELETE reservation/cancel/${id}`);
    await terminal.reconcile();
  },
);

/** Everything that writes a voucher or a payment has its line here. */
const trade = fc.oneof(
  { arbitrary: voucher, weight: 3 },
  { arbitrary: payment, weight: 2 },
  { arbitrary: priceChange, weight: 1 },
  { arbitrary: membership, weight: 1 },
  { arbitrary: serviceJob, weight: 1 },
  { arbitrary: booking, weight: 1 },
);

/** Pays and refunds whatever is open. */
async function settleAll(shop: Shop): Promise<void> {
  // One payment after another, as `pay` asks anew for what is open and must see what the one
  // before it settled.
  for (const party of shop.parties) {
    for (const type of ["payment_in", "payment_out"] as const) {
      const open = dataOf(await shop.api.fetchSalesByParty({ party_id: party.id, payment_type: type, ids: [] }));
      // Leaves out types that by their rule have no balance to settle.
      const owed = open.filter((row) => voucherRules[row.type].balance !== 0);
      // The exact sum of what remains on these vouchers, so that the money lasts for ticking them
      // to the end.
      const amount = sumMoney(owed.map((row) => subtractMoney(row.grand_total, row.paid_amount)));
      if (amount > 0) await pay(shop, party, type, amount, today(), true);
    }
  }
}

test("the books agree with themselves after any trading, and again once all is settled", { timeout: 600_000 }, () => {
  // One opening balance for each of the four parties, of either sign or zero.
  const openings = fc.array(fc.constantFrom(0, 5000, -1234.56), { minLength: 4, maxLength: 4 });
  const property = fc.asyncProperty(
    openings,
    fc.array(trade, { minLength: 25, maxLength: 40 }),
    async (opened, trades) => {
      // A new shop for each run, so that nothing is left over from the trades of the run before.
      const shop = await openShop(opened);
      for (const step of trades) await step.play(shop);
      await shop.terminal.reconcile();
      await expectBooksToAgree(shop.terminal);

      await settleAll(shop);
      // With everything settled nobody may be left in the ageing report, not even with a remainder
      // of a paisa.
      expect(dataOf(await shop.api.getReceivableAgeingReport(undefined))).toEqual([]);
      await expectBooksToAgree(shop.terminal);
    },
  );
  // Returned so that the test waits for it. `endOnFailure` stops at the first failure without
  // shrinking, which would replay long runs of trades many times over.
  return fc.assert(property, { ...cases(4), endOnFailure: true });
});
