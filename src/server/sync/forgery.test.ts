/*
 * Posts made-up or altered records to a running test server and expects the books to keep the
 * figures that the server worked out. The tests start from a desk terminal with honest sales,
 * which `reconcile` must bring to the server before a staff member posts anything about them. The
 * staff member's posts go straight to the routes, past whatever a terminal would check first. What
 * counts afterwards is read back through the sync pulls or from a terminal's own books, since a
 * forged push may well be answered as a success and still change nothing.
 */
import { expect, test, vi } from "vitest";
import { permissions } from "#shared/permissions.ts";
import type { BooksMark } from "#shared/sync/booksMark.ts";
import { recordsIn } from "#shared/values/json.ts";
import { dataOf } from "#testing/backend.ts";
import { partyForm, productForm, readBooks } from "#testing/books.ts";
import { openClub, saleOf, sell } from "#testing/club.ts";
import { openClubWithServer } from "#testing/clubServer.ts";
import { pulled, type TestServer } from "#testing/server.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";
import { serverSeries } from "../documents/series.ts";
import type { Row } from "../frame/database.ts";

/** An hour ago, the server was put back from a backup. */
async function goBack(server: TestServer) {
  const { api, reconcile } = await connectTerminal(server);
  // The backup has to come before the party is saved, because only what is written after it gets
  // lost by the restore.
  const restore = server.backUp();
  dataOf(await api.saveParty(partyForm("Asha")));
  // The order matters: the first `reconcile` brings the party to the server, `restore` takes it
  // away again, and the second lets the terminal meet books that hold less than it has seen.
  for (const step of [reconcile, restore, reconcile]) await step();
  vi.setSystemTime(Date.now() + 3_600_000);
}

/**
 * The desk connects only after the restore, so it has seen nothing of the lost history itself. The
 * staff member gets every right but two, so a push that fails here does not fail for want of some
 * ordinary right.
 */
async function setUp(hasGoneBack = false) {
  const server = await startBusiness();
  if (hasGoneBack) await goBack(server);
  const desk = await connectTerminal(server);
  const staff = await server.addUser(permissions.filter((right) => right !== "setting" && right !== "reports"));
  // Reads through the owner's pull without a cursor, so it sees the first page of live records,
  // 200 at most. A record that is deleted or was never taken gives undefined. Each call asks the
  // server anew.
  const stored = async (path: string, id: number) =>
    recordsIn((await server.owner.call(`GET sync/${path}`)).data).find((record) => record.id === id);
  return { server, desk, staff, stored };
}

test("a push or a batch that only claims to be sent back changes no membership's bill", async () => {
  const { server, desk, staff, stored } = await setUp();
  const { id, billId } = await sell(desk, saleOf(await openClub(desk), {}));
  await desk.reconcile();
  // Any sync answer carries the mark of the books. It is taken after `reconcile`, so its stamp
  // covers the bill.
  const { books_mark: mark } = await staff.call<{ books_mark: BooksMark }>("GET sync/parties");
  const stamp = mark.stamp + 1e6;
  for (const forged of [{ stamp }, { epoch: "lost" }]) {
    // Both claims differ from what the server holds. With a true stamp of 40, the first names
    // 1,000,040 in a known epoch, of which `heldPartOf` finds 40; the second names an epoch that
    // is not listed, so nothing is found. Either way the route goes through `noteLostMark`, which
    // is what a later `lost_stamp` might build on.
    await staff.call("POST sync/shared-mark", { tenant_id: server.tenantId, marks: [{ ...mark, ...forged }] });
  }

  for (const lost_stamp of [stamp, mark.stamp]) {
    // The bill is read again in each round, so the copy differs from the stored one in its total
    // and the claimed stamp only.
    const data = { ...(await stored("vouchers", billId)), grand_total: 1, lost_stamp };
    await staff.call("POST voucher", data);
    const batch = new FormData();
    // The total is 2 here and 1 in the single push, so that the batch cannot pass for a repeat of
    // content that was already answered.
    const item = { resource_id: billId, type: "voucher", operation: "add", data: { ...data, grand_total: 2 } };
    batch.set("file", new Blob([JSON.stringify([item])]));
    await staff.call("POST sync", batch);
    expect(await stored("vouchers", billId)).toMatchObject({ grand_total: 1180 });
  }

  const bill = await stored("vouchers", billId);
  // Without a `lost_stamp` this takes the road of an ordinary edit, with the due date as its one
  // named field.
  await staff.call("POST voucher", { ...bill, due_date: "2099-01-01", changed_fields: { due_date: 1 } });
  expect(await stored("vouchers", billId)).toMatchObject({ due_date: bill?.due_date });

  // The cancellation sets the bill off against a credit note, which would be refundable without that.
  await server.owner.call(`DELETE subscriptions/subscription-cancell/${id}`);
  const [setOff] = (await server.owner.call<{ data: Row[] }>("GET sync/payments")).data;
  // With an empty list the set-off would no longer count for the bill, and its paid amount would
  // drop below 1180.
  await staff.call("POST payment", { ...setOff, voucher_payment: [] });
  expect(await stored("vouchers", billId)).toMatchObject({ paid_amount: 1180 });
});

// Both rows run the same body. The flag runs it on books that went back, where a `lost_stamp` may
// turn a push into a copy that is sent back, which `applyPush` handles on a road of its own.
test.each([
  ["", false],
  [", also after a restore", true],
])("no payment settles more than its amount, and one of 0 settles nothing%s", async (_, hasGoneBack) => {
  const { desk, staff, stored } = await setUp(hasGoneBack);
  const sale = (paid_amount: number) => desk.api.saveSalesOrder({ saleOrder: saleOrder({ paid_amount }) });
  const [open, other, paid] = [dataOf(await sale(0)).id, dataOf(await sale(0)).id, dataOf(await sale(1000))];
  await desk.reconcile();
  // Every link claims 1000, whatever the payment's own amount is. Link ids count up from the
  // payment's id, so payments whose ids lie well apart never share one by accident.
  const payment = (id: number, amount: number, ...bills: number[]) => ({
    id,
    type: "payment_in",
    party_id: 1,
    amount,
    mode: "cash",
    voucher_payment: bills.map((voucher_id, at) => ({ id: id + at, payment_id: id, voucher_id, amount: 1000 })),
  });
  // Two links claim 2000 of a payment of 5, so no more than 5 may be settled in all. The two
  // payments of 0 after it claim as much and may add nothing.
  await staff.call("POST payment", payment(10, 5, open, other));
  await staff.call("POST payment", payment(20, 0, open));
  await staff.call("POST payment", payment(30, 0, open, other));
  // Nor does money that goes out pay an invoice, also if that arrives later.
  await staff.call("POST payment", { ...payment(60, 2000, open, 70), type: "payment_out" });
  await staff.call("POST voucher", { id: 70, type: "sales_invoice", party_id: 1, grand_total: 1000 });
  expect(await stored("vouchers", 70)).toMatchObject({ paid_amount: 0 });
  // Earlier versions refunded a return with a payment in. Unpaid again, it would be refunded twice.
  await staff.call("POST payment", payment(90, 1000, 71));
  // The return arrives after the payment that names it, so the link has to count once its document
  // turns up.
  await staff.call("POST voucher", { id: 71, type: "sales_return", party_id: 1, grand_total: 1000 });
  expect(await stored("vouchers", 71)).toMatchObject({ paid_amount: 1000 });
  // Only the server sets a credit note off against its invoice.
  const reference = (await stored("vouchers", open))?.voucher_number;
  await staff.call("POST voucher", { id: 72, type: "credit_note", party_id: 1, grand_total: 1000, reference });
  // The same claim comes as a plain push, as a copy sent back and as an edit. The edit names only
  // the list in `changed_fields`, not the amount of 500 that it also carries.
  await staff.call("POST payment", payment(95, 0, open, 72));
  await staff.call("POST payment", { ...payment(97, 0, open, 72), lost_stamp: 1 });
  await staff.call("POST payment", { ...payment(95, 500, open, 72), changed_fields: { voucher_payment: 1 } });
  const embedded = payment(40, 2, open);
  const voucher_payments = embedded.voucher_payment.map((link) => ({ ...link, payment: embedded }));
  // Empty `changed_fields` say that no field of the invoice was edited. The payment inside the
  // links still counts, as something that happened along with the record.
  await staff.call("POST voucher", { ...(await stored("vouchers", open)), changed_fields: {}, voucher_payments });
  // The 7 is the 5 of payment 10 plus the 2 of the embedded payment 40. Any other payment that
  // counted would show here.
  expect(await stored("vouchers", open)).toMatchObject({ paid_amount: 7, is_paid: 0 });
  // Nor does a terminal's invoice pass for a booking's.
  const later = { id: other + 2 ** 20, type: "sales_invoice", is_slot: 1 };
  await staff.call("POST voucher", { ...later, lost_stamp: 1 });
  expect(await stored("vouchers", later.id)).toMatchObject({ is_slot: 0 });

  const taken = await stored("payments", Number(paid.payments[0]?.payment_id));
  const [link] = recordsIn(taken?.voucher_payment);
  // Reuses the id of the link that settles the paid invoice. If the link moved to payment 50 with
  // its amount of 1, the invoice would lose its 1000.
  await staff.call("POST payment", { ...payment(50, 1), voucher_payment: [{ ...link, payment_id: 50, amount: 1 }] });
  expect(await stored("vouchers", paid.id)).toMatchObject({ paid_amount: 1000 });
  // The payment's history would show neither a list nor what replaces it.
  expect((await staff.request("POST payment", { ...payment(80, 1), amount: [1000] })).status).toBe(422);
  const lowered = { id: taken?.id, type: "payment_in", changed_fields: { amount: 1 } };
  expect((await staff.request("POST payment", { ...lowered, amount: [1] })).status).toBe(422);
  expect((await staff.request("POST payment", { ...taken, type: "payment_out" })).status).toBe(403);
  // This edit is allowed and does take effect. The link still claims 1000, but the payment is now
  // worth 1, so the invoice falls from 1000 to 1 and is unpaid again.
  await staff.call("POST payment", { ...lowered, amount: 1 });
  expect(await stored("vouchers", paid.id)).toMatchObject({ paid_amount: 1, is_paid: 0 });
});

test("a membership does not turn active by naming a paid invoice that is not its bill", async () => {
  const { server, desk, staff, stored } = await setUp();
  const { id } = dataOf(await desk.api.saveSalesOrder({ saleOrder: saleOrder({ paid_amount: 1000 }) }));
  await desk.reconcile();
  const invoice = await stored("vouchers", id);
  const sale = { status: null, start_date: "2026-01-01", subscription_voucher: { voucher_id: id } };

  // The party is the invoice's own, so a mismatch of customers cannot be what keeps the membership
  // pending.
  await staff.call("POST subscriptions", { ...sale, id: 7, party_id: invoice?.party_id });
  expect(await stored("subscriptions", 7)).toMatchObject({ status: "pending" });
  // Nor does its cancellation take that invoice back.
  await staff.call("DELETE subscriptions/subscription-cancell/7");
  // A cancellation that took the invoice for the membership's bill would add a credit note, and
  // there would be two vouchers.
  expect((await server.owner.call<{ data: Row[] }>("GET sync/vouchers")).data).toHaveLength(1);
});

test("a made-up invoice takes no cycle from the membership's next renewal", async () => {
  const { server, desk, club, on } = await openClubWithServer();
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  await desk.reconcile();
  const staff = await server.addUser(["subscription"]);
  const metadata = { membership_id: id, cycle_start: "2026-02-10" };
  const forged = { type: "sales_invoice", is_subscription: 1, party_id: club.party.id, grand_total: 1, metadata };
  // Takes an id from the server's own series, so that a forged invoice looks by its id like one
  // that the server issued.
  const ownId = () => server.withBooks(server.tenantId, ({ db }) => serverSeries(db).nextId());
  // Tries a small id and one of the server's own. The `id` of the loop hides the membership's,
  // which `metadata` has already taken up.
  for (const id of [8, ownId()]) await staff.call("POST voucher", { ...forged, id });
  const { bills } = await on("02-10", id);
  // The sale and the February renewal both stand at 1180. Had an invoice of 1 passed for the
  // cycle's bill, the second would be missing or show 1.
  expect(bills).toMatchObject([{ grand_total: 1180 }, { grand_total: 1180 }]);
  // The number of an invoice that a customer holds stays, also if an older one seems to have it.
  const voucher_number = bills[1]?.voucher_number;
  // The id lies 2 ** 30 below the next one, so the forged invoice seems to be the older holder of
  // the number.
  await staff.call("POST voucher", { ...forged, id: ownId() - 2 ** 30, voucher_number });
  expect((await on("02-11", id)).bills[1]).toMatchObject({ voucher_number });
  // Nor does one from far ahead move the series on.
  await staff.call("POST voucher", { ...forged, id: ownId(), voucher_number: `${voucher_number}9999` });

  // Once the server has lost some renewals, terminals may return these, but no later ones.
  const restore = server.backUp();
  // The March renewal is made after the backup, so the restore takes it away. Its number also
  // shows that the series did not follow the one ending in 9999.
  expect((await on("03-10", id)).bills[2]).toMatchObject({ voucher_number: "SI/CS2603103" });
  await restore();
  await on("03-11", id);
  await staff.call("POST voucher", { ...forged, id: ownId(), metadata: { ...metadata, cycle_start: "2026-05-10" } });
  // Claims the April cycle under a small id, where the line before claims May under one of the
  // server's own.
  await staff.call("POST voucher", { ...forged, id: 9, metadata: { ...metadata, cycle_start: "2026-04-10" } });
  const bill = (await pulled(server, "vouchers")).find(({ is_subscription }) => is_subscription);
  await staff.call("POST voucher", { ...bill, grand_total: 1, lost_stamp: bill?.syncstamp });
  // Uses `request` because the answer does not matter here, only that no second party appears in
  // the pull.
  await staff.request("POST parties", { id: 1, place_of_supply: 29, lost_stamp: 1 });
  expect(await pulled(server, "parties")).toMatchObject([{ id: club.party.id }]);
  // Five bills at full price: the sale and the renewals of 10 February, March, April and May. The
  // cycles that were claimed in advance are billed all the same.
  expect((await on("05-10", id)).bills.map((bill) => bill.grand_total)).toEqual([1180, 1180, 1180, 1180, 1180]);
});

/** A shop with an invoice for tea. `expectSameBooks` looks for its lines and the stock, also on a new terminal. */
async function sellTea() {
  const shop = await setUp();
  const { server, desk, stored } = shop;
  const product_id = dataOf(await desk.api.createProduct({ products: productForm("Tea", 100) })).id;
  const order = saleOrder({ items: [orderLine({ product_id })] });
  const { id } = dataOf(await desk.api.saveSalesOrder({ saleOrder: order }));
  await desk.reconcile();
  // Read after `reconcile`, so the baseline is what desk and server agree on.
  const { lines, stock } = await readBooks(desk.db);

  async function expectSameBooks() {
    await desk.reconcile();
    // The desk shows what the pushes did to a terminal that already had the books, while the new
    // one builds its own from the server alone. A change could show in one and not in the other.
    for (const { db } of [desk, await connectTerminal(server)]) {
      const books = await readBooks(db);
      expect([books.lines.filter((line) => line.voucher_id === id).length, books.stock]).toEqual([lines.length, stock]);
    }
  }
  return { ...shop, product_id, order, id, invoice: await stored("vouchers", id), expectSameBooks };
}

test("staff, who may not delete an invoice, cannot get rid of it or ruin its figures by a detour", async () => {
  const { server, desk, staff, order, id, invoice, expectSameBooks } = await sellTea();
  // As the later of two bills of one cycle.
  const cycle_start = "2026-01-01";
  await staff.call("POST subscriptions", { id: 7, start_date: cycle_start, subscription_voucher: { voucher_id: id } });
  const metadata = { membership_id: 7, cycle_start };
  // Invoice 8 names the same membership and cycle as the tea invoice, so one of the two would be
  // surplus if both passed for its bills.
  await staff.call("POST voucher", { id: 8, type: "sales_invoice", is_subscription: 1, metadata });

  // The quote brings the invoice's own items along. Were they to move to it, the invoice would be
  // left without lines.
  await staff.call("POST voucher", { id: 9, type: "quote", voucher_items: invoice?.voucher_items });
  expect((await staff.request("POST voucher", { ...invoice, type: "quote", updated_at: "2027-01-01" })).status).toBe(
    403,
  );
  const quote = { ...order, id, type: "quote" as const, updated_by: 1 };
  // The same change is tried through the terminal's own edit, which has to turn it down as well.
  expect(await desk.api.editSalesOrder(quote)).toMatchObject({ success: false });

  expect((await staff.request("POST parties", { id: 1, place_of_supply: 29 })).status).toBe(403);
  expect((await server.owner.request("DELETE parties/1")).status).toBe(403);
  await expectSameBooks();
});

test("a push cannot mark a record as generated, nor write goods off without a trace", async () => {
  const { staff, stored, product_id, id, invoice, expectSameBooks } = await sellTea();
  // Nobody could correct or delete it any more as a job's, a booking's or a membership's.
  const marks = { is_sample_data: 1, is_service: 1, is_slot: 1, is_subscription: 1 };
  // The empty date goes with the marks in one push, and the check below wants the old date kept.
  await staff.call("POST voucher", { ...invoice, ...marks, voucher_date: null, updated_at: "2026-01-01T00:00:00Z" });
  const unmarked = { is_sample_data: 0, is_service: 0, is_slot: 0, is_subscription: 0 };
  expect(await stored("vouchers", id)).toMatchObject({ ...unmarked, voucher_date: invoice?.voucher_date });
  await staff.call("POST voucher", { id: 12, type: "sales_invoice", is_slot: 1 });
  expect(await stored("vouchers", 12)).toMatchObject({ is_slot: 0 });
  // And no list of products shows a slot's.
  await staff.call("POST catalog/products", { id: product_id, is_slot: 1 });
  expect(await stored("products", product_id)).toMatchObject({ is_slot: 0 });

  // Goods that are written off leave a trace, which those that only come back after a loss do not.
  const stock_adjustments = [{ key: "made up", stamp: 1, quantity: -3, remarks: "Broken" }];
  // `applyPush` splits `stock_adjustments` from the other fields and handles them separately.
  // Taken at its word, this one would lower the stock by 3.
  await staff.call("POST catalog/products", { id: product_id, stock_adjustments });
  await expectSameBooks();
});

// A figure of 1e308 is still finite, but two of them add up to Infinity, so one such record could
// spoil a whole total.
test("what no total could count, or no list could show, is refused or does no harm", async () => {
  const { server, staff, product_id, expectSameBooks } = await sellTea();
  for (const [address, record] of [
    ["POST voucher", { type: "sales_invoice", voucher_items: [{ product_id, quantity: 1e308 }] }],
    ["POST voucher", { type: "sales_invoice", grand_total: 1e308 }],
    ["POST payment", { type: "payment_in", amount: -500 }],
    // The lists would show them, but no total or period would count them.
    ["POST payment", { type: "payment_in", amount: "0x3E8" }],
    ["POST payment", { type: "payment_in", amount: 500, payment_date: "Wed Dec 16 2026" }],
    ["POST payment", { type: "payment_in", amount: 500, payment_date: "2026-12-16T23:30:00+20:00" }],
    ["POST payment", { type: "payment_in", amount: 500, payment_date: "", created_at: "" }],
    ["POST voucher", { type: "sales_invoice", voucher_date: "2026/12/16" }],
    // Nobody else's payments could be read.
    ["POST payment", { type: "payment_in", amount: 1, notes: JSON.parse("[".repeat(1100) + "]".repeat(1100)) }],
    // In place of a list, it would have every later edit of the product refused, such as one that puts its price right.
    ["POST catalog/products", { product_images: 0 }],
  ] as const) {
    // The records can share id 10 because none of them may be stored.
    expect((await staff.request(address, { id: 10, ...record })).status).toBe(422);
  }

  // One lead must not take the list of all from everybody.
  await staff.call("POST enquiry", { id: 11, name: "Uma", status: 1, lead_status: "new", product_id: {} });
  // `toString` is a number here and not a function, so turning the object into text would throw
  // while the list is built.
  const unreadable = { id: 12, name: "Uma", status: 1, lead_status: "new", product_id: [{ toString: 1 }] };
  expect((await staff.request("POST enquiry", unreadable)).status).toBe(422);
  // The lead whose product is an empty object is kept and listed without a product name; the
  // refused one is absent.
  expect(await server.owner.call("GET enquiry")).toMatchObject({ data: [{ id: 11, product_name: null }] });
  // Nor one party the recycle bin, whose page draws texts and figures only.
  await staff.call("POST parties", { id: 13, name: { first: "Uma" } });
  await server.owner.call("DELETE parties/13", {});
  // `expect.anything()` matches all but null and undefined, so the party's entry may not carry its
  // object as a name.
  expect((await server.owner.call("GET deleted/parties")).data).not.toMatchObject([{ name: expect.anything() }]);

  await expectSameBooks();
});
