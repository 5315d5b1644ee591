/*
 * Tests the writes of vouchers, payments and drafts through the backend's api, each on a test
 * backend of its own. Most tests save something, compare the answer, and then look at the database
 * or the sync queue for effects that the answer does not show. Covered are new bills, conversions,
 * edits, deletions, quick bills and drafts, as well as refusals that must leave nothing stored.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { afterEach, describe, expect, onTestFinished, test, vi } from "vitest";
import type { SaleOrderPayload, SaveSalesOrderRequest } from "#shared/records/index.ts";
import { localDay } from "#shared/time/dates.ts";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import { partyForm } from "#testing/books.ts";
import { orderLine, queuedChanges, saleOrder, tableDump } from "#testing/vouchers.ts";

// Restores the real clock even when a test fails halfway, so that a fixed date does not leak into
// the next one.
afterEach(() => vi.useRealTimers());

describe("saving a voucher", () => {
  test("stores and queues the bill with its new party, product, address, charge and payment", async () => {
    const { api, db } = await createTestBackend();
    // Stored only to be removed: saving the order under this draft's id must leave `voucher_draft`
    // empty, as checked below.
    await api.saveVoucherDraft({ id: "draft", voucherType: "sales_invoice", payload: {} });
    // Several values are awkward on purpose: a name with a quote and a percent sign, a billing
    // address of blanks, an empty tax code and an amount sent as text. The creation time is 01:30
    // on 5 March at +05:30, which is why the payment below is dated a day later than the UTC text.
    const order = saleOrder({
      party: { name: "O'Neil 100%", phone_number: "9000000001" },
      addresses: { billing: { address: "  " }, shipping: { address: "1 Main Road", pincode: 600001 } },
      charges: [{ charge_type: "Freight", charge_value: 12.75, tax_code: "" }],
      custom_attributes: '[{"name":"Van"}]',
      paid_amount: "400.00",
      payment: { mode: "upi", reference_number: "U1" },
      created_at: "2026-03-04T20:00:00.000Z",
    });
    // The empty lists are keys of a voucher as it is read; a payload that carries them along must
    // still pass.
    const sent = { ...order, tax_percentage: 5, address: [], payments: [] };
    const voucher = dataOf(await api.saveSalesOrder({ saleOrder: sent, draftId: "draft", rewardPoints: 4 }));

    // The single address shows that the blank billing one was dropped. The 400 paid does not cover
    // the bill, so `is_paid` stays 0.
    expect(voucher).toMatchObject({
      paid_amount: 400,
      totalPaidAmount: 400,
      is_paid: 0,
      metadata: '{"has_shipping":true}',
      party: { name: "O'Neil 100%", type: "customer" },
      items: [{ warehouse_id: 1, product: { name: "Rice", sale_price: 1000 } }],
      address: [{ type: "shipping", pincode: "600001" }],
      charges: [{ charge_value: 12.75 }],
    });
    expect(voucher.payments[0]?.payment).toMatchObject({
      type: "payment_in",
      payment_number: expect.stringMatching(/^PYI\//),
      mode: "upi",
      reference_number: "U1",
      payment_date: "2026-03-05",
      custom_attributes: '[{"name":"Van"}]',
    });
    // The order matters to the server: the party and the product come before the voucher that
    // refers to them, and the payment comes last. Address and charge have no entries of their own.
    expect(await queuedChanges(db)).toEqual(["party add", "catalog_product add", "voucher add", "payment add"]);
    expect(await db("voucher_draft")).toEqual([]);

    // A later payment without points leaves the sale's points in the queue.
    dataOf(await api.createPayment({ id: voucher.id, paid_amount: 1, rewardPoints: 0 }));
    // The payment changed the voucher again, yet its entry must still hold the 4 points of the
    // sale, not the 0 that came later.
    const { extra_payload } = await db("sync_queue").where("resource_id", voucher.id).first();
    expect(JSON.parse(extra_payload)).toEqual({
      reward_points: 4,
      redeem_points: 0,
      is_invoice_preview: 0,
      changed_fields: {},
    });
  });

  test.each([
    ["proforma_invoice", "payment_in"],
    ["sales_return", "payment_out"],
    ["purchase_order", "payment_out"],
    ["debit_note", "payment_in"],
  ] as const)("the money of a %s is a %s", async (type, paymentType) => {
    // The payment names no mode, so the expected "cash" is the default. Paying the full 1000 sets
    // `is_paid`.
    const { api } = await createTestBackend();
    const voucher = dataOf(await api.saveSalesOrder({ saleOrder: saleOrder({ type, paid_amount: 1000 }) }));
    expect(voucher).toMatchObject({ is_paid: 1, payments: [{ payment: { type: paymentType, mode: "cash" } }] });
  });

  test("converts a quote that is sent back with its stored rows, and closes it for good", async () => {
    const { api } = await createTestBackend();
    const charges = [{ charge_type: "Packing", charge_value: 20 }];
    const quote = dataOf(await api.saveSalesOrder({ saleOrder: saleOrder({ type: "quote", charges }) }));
    // Reading adds the product to each line; it is taken off here, and the rest of the stored
    // line, its id included, goes back.
    const items = quote.items.map(({ product, ...line }) => orderLine(line));
    const order = saleOrder({ items, charges: quote.charges, party: quote.party ?? {} });
    // The source id is sent as text, which must work like a number.
    const conversion = { saleOrder: order, conversionSourceId: String(quote.id) };
    const invoice = dataOf(await api.saveSalesOrder(conversion));

    expect(invoice.items[0]?.product_id).toBe(quote.items[0]?.product_id);
    // Ids are drawn in rising order, so one above the invoice's own id proves that the charge got
    // a new id and did not keep that of the quote's row.
    expect(invoice.charges[0]?.id).toBeGreaterThan(invoice.id);
    // The quote is closed but keeps its charges: they were copied, not moved.
    expect(dataOf(await api.getSalesOrder({ id: quote.id })).data).toMatchObject([{ is_closed: 1, charges }]);
    expect(await api.saveSalesOrder(conversion)).toMatchObject({ data: "This voucher cannot be converted" });
    // Two vouchers, the quote and the invoice, show that the refused second conversion stored
    // nothing.
    expect(dataOf(await api.getSalesOrder({})).data).toHaveLength(2);
  });

  test("makes one product of an item that is typed on two lines, or on two bills", async () => {
    const { api } = await createTestBackend();
    // The empty product id marks an item that was typed and not picked from the catalogue.
    const typed = (product_name: string, hsn: string) => ({ ...orderLine({ product_name, hsn }), product_id: "" });
    // The third name differs from the first by a leading space, a no-break space and its case, and
    // must still count as the same product. Its hsn fills the one that the first line left empty,
    // so both show 4819.
    const order = saleOrder({ items: [typed("Gift wrap", ""), typed("Ribbon", ""), typed(" gift\u00a0WRAP", "4819")] });
    const { items } = dataOf(await api.saveSalesOrder({ saleOrder: order }));
    expect(items.map(({ product }) => [product?.name, product?.hsn])).toEqual([
      ["Gift wrap", 4819],
      ["Ribbon", null],
      ["Gift wrap", 4819],
    ]);
    // The same holds across bills: "Ribbon " with a trailing space finds the product that the
    // earlier bill made.
    const { items: later } = dataOf(
      await api.saveSalesOrder({ saleOrder: saleOrder({ items: [typed("Ribbon ", "")] }) }),
    );
    expect(later[0]?.product_id).toBe(items[1]?.product_id);
  });

  test.each([
    ["purchase_invoice", "service", 1000, 1],
    ["sales_invoice", "service", 0, 0],
    ["sales_invoice", "goods", 1000, 0],
  ] as const)("an item typed on a %s as %s costs %d, with its tax or without", async (...row) => {
    // The expected cost and tax flag depend on both the voucher type and the item type: a service
    // typed on a sale costs 0, while goods on a sale and a service on a purchase take the price of
    // 1000.
    const [type, productType, cost_price, is_tax_included] = row;
    const { api } = await createTestBackend();
    const items = [{ ...orderLine({ is_tax_included }), type: productType }];
    expect(dataOf(await api.saveSalesOrder({ saleOrder: saleOrder({ type, items }) })).items).toMatchObject([
      { product: { cost_price, sale_price: 1000, is_tax_included, is_tax_included_for_purchase: is_tax_included } },
    ]);
  });

  test("takes a party whole, as it was read", async () => {
    const { api } = await createTestBackend();
    const authors = { created_by: 1, updated_by: 1 };
    const { id: category_id } = dataOf(await api.createCategory({ category: { name: "Dealers", type: "party" } }));
    // Name and phone number are blank on purpose, since the address has to pass the order's
    // validator again after it was read.
    const party_address = [{ name: "", phone_number: "", address: "1 Main Road", ...authors }];
    const party = dataOf(await api.saveParty({ ...partyForm("Asha"), category_id, party_address }));
    expect(party).toMatchObject({ category: { name: "Dealers" }, party_addresses: [{ address: "1 Main Road" }] });
    // The same party id shows that the stored party was used and no second one made.
    expect(dataOf(await api.saveSalesOrder({ saleOrder: saleOrder({ party }) })).party_id).toBe(party.id);
  });

  test("lists every fault of an invalid order", async () => {
    const { api } = await createTestBackend();
    // An undefined `discount` counts as missing, and `is_service` is a key that the schema does
    // not list.
    const faulty = { voucher_number: "", discount: undefined, voucher_date: "4 March", is_service: 1 };
    const order = { ...saleOrder({ party: { id: 1, phone_number: "123" }, items: [{ quantity: "two" }] }), ...faulty };
    const answer = await api.saveSalesOrder({ saleOrder: order as unknown as SaleOrderPayload });
    // The messages come in the order of the schema's keys, with the unknown key last, whatever the
    // order of the payload. The arrays must be equally long, so a further fault would fail the
    // test too.
    expect(answer).toMatchObject({
      message: "Error while saving order to db!",
      data: [
        '"voucher_number" is not allowed to be empty',
        "Voucher date must be in ISO format",
        "discount is required",
        "Quantity must be a number",
        "Phone number must be a valid 10 digit number",
        '"is_service" is not allowed',
      ].map((message) => ({ message })),
    });
  });

  test("a failure at any step leaves nothing behind", async () => {
    const { api, db } = await createTestBackend();
    // The whole content of the tables serves as the yardstick, so a leftover in a table that no
    // case mentions would show as well.
    const before = await tableDump(db);
    // The cases fail at different points: at the source, the party, the child rows and the
    // payment. The later the failure, the more rows were already written and have to be rolled
    // back. The cast gets "cheque" past the type checker, so that it is refused at run time.
    const cases: [Partial<SaveSalesOrderRequest>, string][] = [
      [{ conversionSourceId: 2.5 }, "Invalid conversion source voucher id"],
      [{ conversionSourceId: 42 }, "Conversion source voucher 42 was not found"],
      [{ saleOrder: saleOrder({ party: {} }) }, "Error! Unable to process Party for order !"],
      [
        { saleOrder: saleOrder({ charges: [{ charge_type: "" }] }) },
        "Error processing voucher items: please enter the additional charges name",
      ],
      [
        { saleOrder: saleOrder({ paid_amount: 5, payment: { mode: "cheque" as "cash" } }) },
        "Error! Unable to process payment for order !",
      ],
    ];
    // The cases run one after another on the same database, and a single comparison at the end
    // covers them together.
    for (const [request, data] of cases) {
      expect(await api.saveSalesOrder({ saleOrder: saleOrder(), ...request })).toMatchObject({ success: false, data });
    }
    expect(await tableDump(db)).toEqual(before);
  });
});

test("an edit replaces the rows, adds the money taken now and keeps who made the voucher when", async () => {
  // Only Date is faked, so asynchronous work goes on while the day of the edit stays fixed.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-02T10:00:00+05:30") });
  const { api } = await createTestBackend();
  const created_at = "2026-03-04T10:00:00.000Z";
  const first = saleOrder({ paid_amount: 300, created_at, charges: [{ charge_type: "Freight" }] });
  const { id } = dataOf(await api.saveSalesOrder({ saleOrder: first }));

  // The author and creation time sent with the edit must be ignored. The 200 is money taken now,
  // not a new total: 300 + 200 = 500.
  const changes = { paid_amount: 200, created_by: 9, created_at: new Date().toISOString() };
  const order = saleOrder({ ...changes, items: [orderLine({ product_name: "Dal", item_price: 600 })] });
  const edited = dataOf(await api.editSalesOrder({ ...order, id }));
  expect(edited).toMatchObject({ created_at, created_by: 1, paid_amount: 500, is_paid: 0, charges: [] });
  // The first payment is dated by the voucher's creation, the second by the day of the edit.
  expect(edited.payments.map((part) => part.payment?.payment_date)).toEqual(["2026-03-04", "2026-12-02"]);

  // Without `items` the stored lines stay as they are. Another 100 brings the paid amount to 600,
  // which settles the bill.
  const paidOff = dataOf(await api.editSalesOrder({ ...order, id, items: undefined, paid_amount: 100 }));
  expect(paidOff).toMatchObject({ paid_amount: 600, is_paid: 1, items: [{ product_name: "Dal" }] });

  vi.setSystemTime(new Date("2026-12-05T10:00:00+05:30"));
  const product_id = Number(paidOff.items[0]?.product_id);
  // Rice was on the first bill but had been removed by the edit, so it counts as entered today.
  // Dal keeps 2 December although it has moved to second place.
  const items = [orderLine({ product_name: "Rice" }), orderLine({ product_id, quantity: 2 })];
  const longer = dataOf(await api.editSalesOrder({ ...order, id, items }));
  expect(longer.items.map((line) => localDay(line.created_at))).toEqual(["2026-12-05", "2026-12-02"]);
});

test("a deleted product stays on its order and its bills, and out of the catalogue", async () => {
  const { api, db } = await createTestBackend();
  const order = dataOf(await api.saveSalesOrder({ saleOrder: saleOrder({ type: "purchase_order" }) }));
  const product_id = Number(order.items[0]?.product_id);
  // So it is once the server has confirmed the deletion.
  await db("catalog_product").delete();
  // The line still names the product by its id, although the catalogue no longer has it.
  const items = [orderLine({ product_id, quantity: 2 })];
  const invoice = saleOrder({ type: "purchase_invoice", items });
  // The purchase order is named as the source, so its lines are what lets the deleted product onto
  // the bill.
  const bill = dataOf(await api.saveSalesOrder({ saleOrder: invoice, conversionSourceId: order.id }));
  // The product now stands on two lines, and both must keep its id.
  const edited = dataOf(await api.editSalesOrder({ ...invoice, items: [...items, ...items], id: bill.id }));
  // This one was being entered, or on hold, when the product was deleted.
  const late = dataOf(await api.saveSalesOrder({ saleOrder: saleOrder({ items }) }));
  // A null product beside a kept id means that the reference survives without its row. This
  // includes the late bill, which has no earlier voucher to vouch for the product.
  for (const line of [...bill.items, ...edited.items, ...late.items])
    expect(line).toMatchObject({ product_id, product: null });
  // The saves must not bring the product back under its old id or a new one.
  expect(await db("catalog_product")).toEqual([]);
});

test("nothing that follows a deletion takes it out of the queue", async () => {
  const { api, db } = await createTestBackend();
  // Deleting an unknown voucher succeeds with a count of 0, and must not queue a deletion that the
  // server could not match.
  expect(dataOf(await api.deleteSalesOrder(42))).toBe(0);
  expect(await queuedChanges(db)).toEqual([]);

  const { id, payments } = dataOf(await api.saveSalesOrder({ saleOrder: saleOrder({ paid_amount: 100 }) }));
  expect(dataOf(await api.deleteSalesOrder(id))).toBe(1);
  // If the edit or the payment went through, the voucher would be queued as changed and the server
  // might not learn of its deletion.
  expect((await api.editSalesOrder({ ...saleOrder(), id })).success).toBe(false);
  expect((await api.createPayment({ id, paid_amount: 1 })).success).toBe(false);
  // Deleting the payment has to succeed and get its own entry, while that of the voucher stays a
  // deletion.
  dataOf(await api.deletePayment(payments[0]?.payment_id ?? 0));
  expect(await queuedChanges(db)).toEqual(["catalog_product add", "voucher delete", "payment delete"]);
});

test("saves are answered while the server hangs", async () => {
  // No request handler is attached, so connections are accepted but not answered. Port 0 lets the
  // system choose a free port.
  const silent = createServer().listen(0, "127.0.0.1");
  await once(silent, "listening");
  const apiUrl = `http://127.0.0.1:${(silent.address() as AddressInfo).port}`;
  const { api, db } = await createTestBackend({ config: { apiUrl } });
  // `close()` alone would wait for the hanging requests, so their connections are ended as well.
  onTestFinished(() => silent.close().closeAllConnections());

  // The listener is attached before the save; otherwise the request could arrive unnoticed and the
  // wait below would not end.
  const pushStarted = once(silent, "request");
  const { id } = dataOf(await api.saveSalesOrder({ saleOrder: saleOrder() }));
  // From here on a push is known to hang, so the payment is saved while one is under way.
  await pushStarted;
  expect(dataOf(await api.createPayment({ id, paid_amount: 1000 })).is_paid).toBe(1);
  // Without an answer from the server nothing counts as sent, and the entries stay in the queue.
  expect(await queuedChanges(db)).toEqual(["catalog_product add", "voucher add", "payment add"]);
});

test("a quick bill is numbered by its id, drops the screen's own fields and knows its customer by the number", async () => {
  const { api, db } = await createTestBackend();
  // The quick bill has its own shape: `charges` is a single object, the number and due date are
  // empty, `is_tnc` belongs to the screen, and the money comes as a text inside `payment`.
  const posOrder = {
    type: "sales_invoice",
    voucher_number: "",
    due_date: "",
    grand_total: 1000,
    is_tnc: false,
    party: { name: "Asha", phone_number: "9000000002" },
    items: [{ ...orderLine({ sub_type: "combo" }), product_id: 5 }],
    charges: { charge_type: "Additional charges", charge_value: 0 },
    payment: { amount: "1000.00", mode: "card" },
  } as const;
  // `as const` makes the list read-only, so a copy is passed where the request wants one that can
  // be changed.
  dataOf(await api.savePosOrder({ posOrder: { ...posOrder, items: [...posOrder.items] } }));

  const [voucher] = dataOf(await api.getSalesOrder()).data;
  expect(voucher).toMatchObject({
    voucher_number: String(voucher?.id),
    is_paid: 1,
    items: [{ product_id: 5 }],
    charges: [{ charge_value: 0 }],
    payments: [{ payment: { mode: "card", amount: 1000 } }],
  });
  // No product is queued: the line names product 5 by its id, and nothing is made for it.
  expect(await queuedChanges(db)).toEqual(["party add", "voucher add", "payment add"]);

  // Same number, other name: the customer is recognised and keeps the name first stored, so both
  // bills show "Asha".
  const party = { ...posOrder.party, name: "Asha R" };
  dataOf(await api.savePosOrder({ posOrder: { ...posOrder, party, items: [...posOrder.items] } }));
  const parties = dataOf(await api.getSalesOrder()).data.map((bill) => [bill.party_id, bill.party?.name]);
  expect(parties).toEqual([1, 2].map(() => [voucher?.party_id, "Asha"]));
});

test("a draft is found by its own user only, and holds the outcome of its payment", async () => {
  const { api } = await createTestBackend();
  const scope = { userId: 5, terminalId: 7, voucherType: "quote" };
  const draft = { ...scope, id: "a", payload: { notes: "first" }, paymentIntent: { reference_number: "R1" } };
  // A draft without an id is refused, and the reason stands in `error`, not in `message`.
  expect(await api.saveVoucherDraft({ ...draft, id: "" })).toEqual({ success: false, error: "Invalid voucher draft" });
  await api.saveVoucherDraft(draft);
  // The outcome is added to the stored payment intent, whose reference number must survive.
  expect(await api.resolveVoucherDraftPayment({ id: "a", outcome: "confirmed_not_charged" })).toMatchObject({
    paymentIntent: { reference_number: "R1", reconciliation_status: "confirmed_not_charged" },
  });

  // Saving again under the same id replaces the draft, and a null intent clears the one stored
  // before.
  await api.saveVoucherDraft({ ...draft, payload: { notes: "second" }, paymentIntent: null });
  expect(dataOf(await api.getVoucherDraft(scope))).toMatchObject({
    payload: { notes: "second" },
    payment_intent: null,
  });
  // A search without a user finds nothing, rather than a draft of somebody else.
  expect(dataOf(await api.getVoucherDraft({ ...scope, userId: undefined }))).toBeNull();

  await api.discardVoucherDraft({ id: "a" });
  expect(await api.resolveVoucherDraftPayment({ id: "a", outcome: "" })).toMatchObject({
    error: "Voucher draft not found",
  });
});

test("a draft is not offered once its bill is there, but is if its number is another bill's", async () => {
  const { api } = await createTestBackend();
  const scope = { userId: 1, terminalId: 7, voucherType: "purchase_invoice" };
  // The draft's number has a trailing space that the bill's lacks, so the match must not depend on
  // it.
  const draft = async (id: string, party: object) => {
    await api.saveVoucherDraft({ ...scope, id, payload: { voucherOrder: { voucher_number: "7 ", party } } });
    return dataOf(await api.getVoucherDraft(scope))?.id;
  };
  const bill = (party: object) =>
    api.saveSalesOrder({ saleOrder: saleOrder({ type: "purchase_invoice", voucher_number: "7", party }) });
  // With only Date faked the clock stands still between the explicit steps, which gives drafts and
  // bills times in a known order.
  vi.useFakeTimers({ toFake: ["Date"] });
  // The supplier is named once by id and once by name only, as a draft may hold a party that is
  // not stored yet.
  for (const [index, party] of [{ id: 1 }, { name: "Ravi Traders", type: "supplier" }].entries()) {
    vi.setSystemTime(Date.now() + 1000);
    expect(await draft(`billed ${index}`, party)).toBe(`billed ${index}`);
    dataOf(await bill(party));
    expect(dataOf(await api.getVoucherDraft(scope))).toBeNull();
  }
  vi.setSystemTime(Date.now() + 1000);
  // A bill with this number and supplier exists from the first round, but it is older than the
  // draft and so does not hide it.
  expect(await draft("entered again", { id: 1 })).toBe("entered again");
  // The same number from another supplier is a different bill, so the draft is still offered.
  dataOf(await bill({ name: "Uma Mills", type: "supplier" }));
  expect(dataOf(await api.getVoucherDraft(scope))?.id).toBe("entered again");

  // A sale's number is its user's own, whichever customer the bill was given in the end.
  const sale = saleOrder({ voucher_number: "SI/1", party: { id: 1 } });
  await api.saveVoucherDraft({ ...scope, id: "sale", voucherType: "sales_invoice", payload: { voucherOrder: sale } });
  const offered = async () => dataOf(await api.getVoucherDraft({ ...scope, voucherType: "sales_invoice" }))?.id;
  // A bill with this number by user 2 says nothing about the draft of user 1.
  dataOf(await api.saveSalesOrder({ saleOrder: { ...sale, created_by: 2 } }));
  expect(await offered()).toBe("sale");
  // Here the customer differs from the draft's, but the number and the user agree, and for a sale
  // that is enough to hide the draft.
  dataOf(await api.saveSalesOrder({ saleOrder: { ...sale, party: { name: "Asha", type: "customer" } } }));
  expect(await offered()).toBeUndefined();
});

test("a payment above the balance, a charge that is no number and an order that is no record are refused", async () => {
  const { api, db } = await createTestBackend();
  const order = saleOrder({ items: [orderLine({ item_price: 100, quantity: 1 })] });
  const { id, grand_total } = dataOf(await api.saveSalesOrder({ saleOrder: order }));
  // The cast lets an object stand where a number belongs, as an unchecked caller might send it.
  const charges = [{ charge_type: "Delivery", charge_value: { amount: 5 } as never }];

  // The first amount is only 0.01 above the balance. The second is finite, but turned into
  // hundredths it would overflow to Infinity, so it must be refused rather than slip through the
  // comparison.
  const answers = [
    await api.createPayment({ id, paid_amount: Number(grand_total) + 0.01 }),
    await api.createPayment({ id, paid_amount: 1e308 }),
    await api.saveSalesOrder({ saleOrder: { ...order, charges } }),
  ];
  expect(answers.map(({ success }) => success)).toEqual([false, false, false]);
  // A very long text in place of the order ends in one ordinary fault, `object.base`, which is
  // Joi's code for a value that is no object.
  expect(await api.editSalesOrder("x".repeat(2_000_000) as never)).toMatchObject({ data: [{ type: "object.base" }] });
  // Only the first voucher is left, without a payment: none of the refused calls stored anything.
  expect([await db("payment"), await db("voucher").pluck("id")]).toEqual([[], [id]]);
});
