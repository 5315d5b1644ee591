/*
 * Starts a server with two installed terminals for each test, pushes records from one or both, and
 * checks what comes back through the pull endpoints, the histories and the socket. The server, the
 * terminals and a faked clock are shared module state that is replaced before each test. The small
 * builders make records that refer to one another by fixed ids, so a test can send a payment, a
 * voucher or a product in whatever order it wants. Pulls go through terminal b, which shows what
 * another terminal would receive. Many assertions pull from the stamp that an earlier push
 * returned, and so prove that a record was sent out again.
 */
import { randomUUID } from "node:crypto";
import { on, once } from "node:events";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { WebSocket } from "ws";
import { recordsIn } from "#shared/values/json.ts";
import { saveSettings, startTestServer, type TestClient, type TestServer, type TestTerminal } from "#testing/server.ts";
import type { Row } from "../frame/database.ts";

/**
 * A stamp can be shared by many records, so the cursor needs the id as well to say where a page
 * ended.
 */
interface Page {
  data: Row[];
  has_more: boolean;
  next_cursor: { syncstamp: number; id: number } | null;
}

let server: TestServer;
let a: TestTerminal;
let b: TestTerminal;
beforeEach(async () => {
  // setTimeout stays real, since network traffic between the server and its clients has to go on
  // by itself. The chosen moment is half past midnight in India but 19:00 on 4 March in UTC, so a
  // day reckoned in UTC would come out one too early.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval", "Date"], now: new Date("2026-03-05T00:30:00+05:30") });
  server = await startTestServer();
  a = await server.installTerminal();
  b = await server.installTerminal();
});
afterEach(async () => {
  // The server closes while the fake timers are in place, because an interval made by the fake
  // setInterval has to be cleared by its fake counterpart.
  await server.close();
  vi.useRealTimers();
});

/**
 * These ids need more than 32 bits but stay below 2 ** 53, so JavaScript and JSON still carry them
 * exactly.
 */
const PRODUCT = 2 ** 52 + 1;
const INVOICE = 2 ** 52 + 2;
const PAYMENT = 2 ** 52 + 3;

/**
 * The given fields come last and may replace any default, the id included.
 */
const product = (fields?: Row) => ({
  id: PRODUCT,
  type: "goods",
  name: "Tea",
  unit: "PAC",
  sale_price: 50,
  created_by: 1,
  ...fields,
});
/**
 * Both terminals send this entry under the same id 1. 04:00 UTC is 09:30 in India, so it falls on
 * 1 January in either zone.
 */
const opening = { id: 1, quantity: 10, remarks: "Opening stock", created_at: "2026-01-01T04:00:00.000Z" };
const invoice = (quantity: number, fields?: Row) => ({
  id: INVOICE,
  type: "sales_invoice",
  voucher_number: "SI/1",
  party_id: 7,
  grand_total: 100,
  voucher_items: [{ id: 1, product_id: PRODUCT, type: "goods", quantity }],
  voucher_payments: [],
  ...fields,
});
/**
 * The payment names no voucher. What ties it to the invoice is the link, which carries an amount
 * of its own.
 */
const payment = (amount: number) => ({ id: PAYMENT, type: "payment_in", mode: "cash", amount });
const link = (amount: number) => ({ id: 5, voucher_id: INVOICE, payment_id: PAYMENT, amount });

/**
 * A fresh key makes each push a new request, even with an identical body. Tests of replays pass
 * the key themselves.
 */
const push = (client: TestClient, address: string, body: Row = {}, key: string = randomUUID()) =>
  client.call<{ data: Row }>(address, body, { "X-Idempotency-Key": key });
const page = (path: string, query = "") => b.call<Page>(`GET sync/${path}?${query}`);
/**
 * Returns the first page and ignores has_more, which is enough for the few records that most tests
 * make. Records stamped exactly at the cursor are left out, as no cursor_id is given.
 */
const pull = async (path: string, after: unknown = 0) => (await page(path, `cursor_syncstamp=${after}`)).data;
const stock = async () => recordsIn((await pull("products"))[0]?.inventories)[0]?.quantity;

/**
 * Uploads the items as one JSON file, then asks for the outcome by the batch id. A refused item
 * shows up in that answer and does not make the call throw.
 */
async function pushBatch(client: TestClient, items: [type: string, data: Row][]) {
  const form = new FormData();
  const file = items.map(([type, data]) => ({ resource_id: data.id, type, operation: "add", data }));
  form.set("file", new File([JSON.stringify(file)], "sync_data.json"));
  const { batch_id } = await client.call("POST sync", form);
  return (await client.call<{ data: Row }>(`GET sync-batch/${batch_id}`)).data;
}

describe("stock", () => {
  // The id of an adjustment counts per terminal. Terminal a's opening 10 is sent twice and counted
  // once, then -0.3 gives 9.7. Terminal b's entry has the same id 1 but is another adjustment, so
  // the stock ends at 9.7 + 10 = 19.7.
  test("an adjustment counts once per terminal, however often and with whatever else it is sent", async () => {
    await push(a, "POST catalog/products", product({ inventories_log: [opening] }));
    await push(a, "POST catalog/products", product({ inventories_log: [opening, { id: 2, quantity: -0.3 }] }));
    await push(b, "POST catalog/products", product({ inventories_log: [opening] }));
    expect(await stock()).toBe(19.7);
    // Nothing else tells the owner who has written goods off.
    expect((await a.call(`GET products/edit-party-history/${PRODUCT}`)).data).toMatchObject([
      { old_data: '{"stock":10}', new_data: '{"stock":9.7}', created_by_name: "Meena Raman" },
      { old_data: '{"stock":9.7}', new_data: '{"stock":19.7}' },
    ]);
  });

  // The sign follows the direction of the goods: out for sales and for what goes back to a
  // supplier, in for purchases and for what customers return. Quotes and orders move nothing, yet
  // the product must still show a stock of 0.
  test.each([
    ["sales_invoice", -2],
    ["sales_return", 2],
    ["credit_note", 2],
    ["purchase_invoice", 2],
    ["purchase_return", -2],
    ["debit_note", -2],
    ["quote", 0],
    ["purchase_order", 0],
  ])("a %s that arrives before its product moves it by %d", async (type, moved) => {
    // When the voucher is stored there is no product to move, so its quantity has to be made up
    // for once the product arrives.
    await push(a, "POST voucher", invoice(2, { type }));
    await push(a, "POST catalog/products", product());
    expect(await stock()).toBe(moved);
  });

  // The stock runs 10, 8, 5, 10, 5: opening, invoice of 2, edit to 5, deletion, restore. The
  // voucher is dated 1 January but entered on the 2nd, which lets the log tell the two dates
  // apart.
  test("follows a voucher through edit, deletion and restore, and reaches terminals by the stock pull", async () => {
    await push(a, "POST catalog/products", product({ inventories_log: [opening] }));
    await push(a, "POST voucher", invoice(2, { voucher_date: "2026-01-01", created_at: "2026-01-02T04:00:00.000Z" }));
    await push(a, "POST voucher", invoice(5));
    const first = await b.call("GET stock-sync");
    expect(first.products).toMatchObject([{ id: PRODUCT, inventories: [{ quantity: 5 }] }]);
    // Asking again from the returned time must give nothing, or terminals would fetch the same
    // products on each pull.
    expect((await b.call(`GET stock-sync?last_pulled_at=${first.last_pulled_at}`)).products).toEqual([]);

    // The body already carries queued_for_delete, as a terminal marks its own copy. The restore
    // has to reset that mark as well as take the voucher off the list of deletions.
    await push(a, `DELETE voucher/${INVOICE}`, invoice(5, { queued_for_delete: 1 }));
    expect(await stock()).toBe(10);
    await a.call(`POST restore/vouchers/${INVOICE}`);
    expect(await pull("vouchers")).toMatchObject([{ queued_for_delete: 0, voucher_items: [{ quantity: 5 }] }]);
    expect(await pull("deleted-resources")).toEqual([]);

    const log = async (period = "") =>
      recordsIn((await a.call(`GET catalog/stocklog?product_id=${PRODUCT}${period}`)).data);
    // An edit logs the difference and not the new quantity: going from 2 to 5 sold adds -3. The
    // entries sum to 10 - 2 - 3 + 5 - 5 = 5, which is the current stock.
    expect((await log()).map(({ quantity }) => quantity)).toEqual([10, -2, -3, 5, -5]);
    expect(await log("&start_date=2026-01-01&end_date=2026-01-01")).toMatchObject([{ quantity: 10, unit: "PAC" }]);
    // A bill moves stock on the day of its entry, and what is done to it later on a day of its own.
    expect(await log("&start_date=2026-01-02&end_date=2026-01-02")).toMatchObject([{ quantity: -2 }]);
    // The edit, the deletion and the restore. They happen at 00:30 in India, so this also fails if
    // the log takes its days from UTC.
    expect(await log("&start_date=2026-03-05")).toHaveLength(3);
  });
});

describe("payments", () => {
  // The payment sits inside its link, and the link inside the voucher.
  const paidInvoice = () => invoice(1, { voucher_payments: [{ ...link(100), payment: payment(100) }] });

  test("a payment inside a voucher is unpacked, and stale copies of the voucher cannot change it", async () => {
    await push(a, "POST voucher", paidInvoice());
    expect(await pull("payments")).toMatchObject([{ amount: 100, voucher_payment: [link(100)] }]);

    // The copy from b says that nothing was paid and lists no payment. Neither may win, since
    // paid_amount is worked out from the stored payments.
    await push(b, "POST voucher", invoice(1, { paid_amount: 0, notes: "Edited without knowing of the payment" }));
    expect(await pull("vouchers")).toMatchObject([{ paid_amount: 100, is_paid: 1 }]);

    // Sent on its own, a payment may change. With 60 of 100 paid the invoice is no longer settled,
    // and it must go out again with a stamp no lower than the payment's. Pulling from one below
    // that stamp includes a voucher that shares it.
    const { data } = await push(b, "POST payment", { ...payment(60), voucher_payment: [link(60)] });
    expect(await pull("vouchers", Number(data.syncstamp) - 1)).toMatchObject([{ paid_amount: 60, is_paid: 0 }]);

    await push(b, `DELETE payment/${PAYMENT}`);
    // This copy still holds the payment that b has deleted. Unpacking it must not bring the
    // payment back.
    await push(a, "POST voucher", { ...paidInvoice(), notes: "Edited without knowing of the deletion" });
    expect(await pull("vouchers")).toMatchObject([{ paid_amount: 0, voucher_payments: [] }]);
    expect(await pull("deleted-resources")).toMatchObject([{ resource_type: "payment", resource_id: PAYMENT }]);
  });

  // The link names a voucher that the server does not have yet, and must take effect when the
  // voucher comes. Deleting the voucher later empties the link list and sends the payment out
  // again, while the payment itself stays.
  test("a payment may come first, and lets go of a voucher that is deleted", async () => {
    await push(a, "POST payment", { ...payment(100), voucher_payment: [link(100)] });
    const { data } = await push(a, "POST voucher", paidInvoice());
    expect(await pull("vouchers")).toMatchObject([{ paid_amount: 100 }]);

    await push(b, `DELETE voucher/${INVOICE}`);
    expect(await pull("payments", data.syncstamp)).toMatchObject([{ voucher_payment: [] }]);
  });

  // With a rate of 10, an invoice earns at most a tenth of its total. The second push asks for 900
  // points on a total of 100 and gets 10. The points redeemed stay at the 4 of the first push,
  // although the second one says 1.
  test("an invoice earns and redeems points once, no more than its total gives, and none while open or deleted", async () => {
    await saveSettings({ owner: a }, { rp_enabled: "1", rp_rate: 10 });
    const notes = async () => (await a.call("GET party/7/reward-notes")).notes;
    const paid = { ...payment(1000), voucher_payment: [link(1000)] };
    await push(a, "POST payment", paid);
    await push(a, "POST voucher", invoice(1, { reward_points: 100, redeem_points: 4, grand_total: 1000 }));
    await push(a, "POST voucher", invoice(1, { reward_points: 900, redeem_points: 1 }));
    expect(await notes()).toMatchObject([
      { type: "debit", points: 4 },
      { type: "credit", points: 10 },
    ]);
    // 54 / 10 is 5.4, which earns 5 whole points.
    await push(a, "POST voucher", invoice(1, { grand_total: 54 }));
    expect(await notes()).toMatchObject([{ points: 4 }, { points: 5 }]);
    // Without its payment the invoice is open again, so the earned points go, but the redeemed
    // ones have been spent and stay.
    await push(b, `DELETE payment/${PAYMENT}`);
    expect(await notes()).toMatchObject([{ points: 4 }]);
    // A deleted payment does come back when it is sent by itself, unlike a copy inside a voucher.
    await push(b, "POST payment", paid);
    expect(await notes()).toMatchObject([{ points: 4 }, { points: 5 }]);
    await push(a, `DELETE voucher/${INVOICE}`);
    expect(await notes()).toEqual([]);
  });
});

describe("repeated deliveries", () => {
  // The third push repeats the first under another key, so the key cannot give it away and the
  // content must. The price stays at 55 and the creator at 1, although b's edit claimed 9. The
  // record is stamped anew all the same, so that the sender of the old copy receives the current
  // one.
  test("a replay under a new key does not undo another terminal's edit, but sends the record out again", async () => {
    await push(a, "POST catalog/products", product());
    const edit = await push(b, "POST catalog/products", product({ sale_price: 55, created_by: 9 }));
    await push(a, "POST catalog/products", product());
    const pulled = await pull("products", edit.data.syncstamp);
    expect(pulled).toMatchObject([{ sale_price: 55, created_by: 1, terminal_number: "1" }]);

    // One edit gives one entry. The replay must leave no trace here or in the price history.
    const history = await a.call(`GET products/edit-party-history/${PRODUCT}`);
    expect(history.data).toMatchObject([{ old_data: expect.stringContaining('"sale_price":50') }]);
    const prices = await a.call(`GET products/${PRODUCT}/price-history`);
    expect(prices.data).toMatchObject([{ sale_price: 50 }, { sale_price: 55 }]);
  });

  // The same key with the same body is taken as the request already served, so the name stays
  // "Green tea". The same key with another body is a conflict, as the stored answer would not fit
  // it.
  test("a late copy of an old request changes nothing, and its key serves no other content", async () => {
    await push(a, "POST catalog/products", product(), "first");
    await push(a, "POST catalog/products", product({ name: "Green tea" }));
    await push(a, "POST catalog/products", product(), "first");
    await expect(push(a, "POST catalog/products", product({ name: "Coffee" }), "first")).rejects.toThrow("409");
    expect(await pull("products")).toMatchObject([{ name: "Green tea" }]);
  });
});

test("a batch answers for each item, and its records of one stamp page without loss", async () => {
  // The ids run down from 1000 to 551, and all 450 are sent in one batch so that they share a
  // stamp.
  const parties = Array.from({ length: 450 }, (_, index): [string, Row] => ["party", { id: 1000 - index }]);
  // The voucher itself is in order, but the payment inside it has an invalid mode. The item must
  // fail as a whole and leave no voucher without its payment.
  const halfValid = invoice(1, { voucher_payments: [{ ...link(1), payment: { ...payment(1), mode: "barter" } }] });
  const batch = await pushBatch(a, [["voucher", halfValid], ...parties]);
  expect(batch).toMatchObject({ status: true, synced: 450, errored: 1 });
  expect(recordsIn(batch.batch_items)[0]).toMatchObject({ resource_id: INVOICE, status: "validation_failed" });
  expect(await pull("vouchers")).toEqual([]);

  let current = await page("parties");
  const pulled = [...current.data];
  while (current.has_more) {
    // Both parts of the cursor go back. With the stamp alone, the rest of the records that share
    // it would be skipped.
    current = await page(
      "parties",
      `cursor_syncstamp=${current.next_cursor?.syncstamp}&cursor_id=${current.next_cursor?.id}`,
    );
    pulled.push(...current.data);
  }
  // An exact comparison, which catches a record that comes twice or out of order as well as one
  // that is lost.
  expect(pulled.map(({ id }) => id)).toEqual(parties.map(([, { id }]) => id));
  expect(await pull("parties", current.next_cursor?.syncstamp)).toEqual([]);
});

// A push without the right is refused with 403, while the same record in a batch fails as an item
// of an answered batch.
test("rights hold for pushes and for the recycle bin", async () => {
  const clerk = await server.installTerminal(await server.addUser(["catalog"]));
  await expect(push(clerk, "POST voucher", invoice(1))).rejects.toThrow("403");
  expect((await pushBatch(clerk, [["voucher", invoice(1)]])).batch_items).toMatchObject([{ status: "errored" }]);

  const added = await push(clerk, "POST catalog/products", product());
  // The refused deletion is answered with a status and not with an error. The product then goes
  // out again, so that a terminal that has already removed its copy gets it back.
  expect((await push(clerk, `DELETE catalog/products/${PRODUCT}`)).data.status).toBe("validation_failed");
  expect(await pull("products", added.data.syncstamp)).toHaveLength(1);
  expect((await clerk.request("GET catalog/deleted/products")).status).toBe(403);
});

// A deletion that carries the record lets the bin show something the server never stored live.
// Party 9 is deleted without a body, so the bin has nothing to show for it, though terminals still
// hear of its deletion.
test("the recycle bin holds a record that was deleted before it was ever sent, until it is purged", async () => {
  await push(a, "DELETE parties/7", { id: 7, name: "Anand", type: "customer" });
  await push(a, "POST parties/7/notes", { id: 8, party_id: 7, notes: "Pays on Fridays" });
  await push(a, `DELETE voucher/${INVOICE}`, invoice(1));
  await push(a, "DELETE parties/9");
  expect((await a.call("GET deleted/parties")).data).toMatchObject([{ id: 7, deleted_at: expect.any(String) }]);
  expect((await a.call("GET deleted/vouchers")).data).toMatchObject([{ party: { name: "Anand" }, paid_amount: 0 }]);

  await a.call(`DELETE permanent-delete/vouchers/${INVOICE}`);
  await a.call("DELETE permanent-delete/parties/7");
  expect((await a.request("POST restore/parties/7")).status).toBe(404);
  // Purging moves a record to the end of the deletions: 9 keeps its place, then come the invoice,
  // party 7 and its note 8, which was never deleted by itself.
  expect((await pull("deleted-resources")).map(({ resource_id }) => resource_id)).toEqual([9, INVOICE, 7, 8]);
});

// A subscription is pushed with its voucher, items and members as separate fields, and pulled with
// the items inside the voucher and the voucher inside its link.
test("club records are pulled in the shape that terminals store", async () => {
  const member = { id: 3, member_name: "Ravi", mobile: "9000000001", member_id: "MBR/1", training_plan_ids: [4] };
  await push(a, "POST subscriptions", {
    id: 2,
    membership_member: null,
    member,
    members: [{ membership_id: 2, member_id: 3 }],
    subscription_voucher: { subscription_id: 2, voucher_id: INVOICE },
    voucher: { id: INVOICE, type: "sales_invoice", grand_total: 900 },
    voucher_items: [{ id: 1, type: "service" }],
  });
  const [subscription] = await pull("subscriptions");
  expect(subscription).toMatchObject({
    membership_member: [{ member_id: 3 }],
    subscription_vouchers: [{ voucher: { id: INVOICE, voucher_items: [{ id: 1 }] } }],
  });
  expect(subscription).not.toHaveProperty("members");
  // Plan 4 has not been sent yet, so the member's list must be built from the ids alone.
  expect(await pull("members")).toMatchObject([{ training_plans: [{ id: 4 }] }]);

  const form = new FormData();
  // Form values are strings, yet the pull below has to give numbers for id and is_dynamic.
  for (const [name, value] of Object.entries({ id: "4", is_dynamic: "0", plan_days: "[]" })) form.set(name, value);
  form.set("pdf", new File(["%PDF-1.7 diet"], "diet.pdf"));
  const { data } = await a.call<{ data: { pdf_path: string } }>("POST training-plans", form);
  expect(await (await fetch(data.pdf_path)).text()).toBe("%PDF-1.7 diet");
  expect(await pull("training-plans")).toMatchObject([{ id: 4, is_dynamic: 0, pdf_path: data.pdf_path }]);
});

test("the socket carries hints, notices and sign-out orders, to authorised channels only", async () => {
  const { key, host, port } = await b.call("GET sync/reverb-config");
  const socket = new WebSocket(`ws://${host}:${port}/app/${key}?protocol=7`);
  // The iterator queues messages from here on, so none is lost between two calls of next, which
  // also keeps the order of arrival.
  const messages = on(socket, "message");
  const next = async () => {
    // The data field is itself a JSON string inside the JSON message, hence the second parse.
    const { event, data } = JSON.parse(String((await messages.next()).value?.[0]));
    return { event, ...JSON.parse(data) };
  };
  const { socket_id } = await next();
  const authorise = (channel_name: string) => b.request("POST broadcasting/auth", { socket_id, channel_name });
  const subscribe = (channel: string, auth: unknown) => {
    socket.send(JSON.stringify({ event: "pusher:subscribe", data: { channel, auth } }));
    return next();
  };

  const business = `private-tenant.${server.tenantId}`;
  expect((await authorise("private-tenant.1")).status).toBe(403);
  // A signature is bound to its channel. The one issued for the terminal's own business must not
  // open another's.
  expect(await subscribe("private-tenant.1", (await authorise(business)).body.auth)).toMatchObject({ code: 4009 });
  for (const channel of [business, `${business}.user.${b.user.id}`]) {
    await subscribe(channel, (await authorise(channel)).body.auth);
  }

  // Three products share the code K1 once spaces and case are ignored. Coffee is reported as a
  // double of Tea, while the subscribable plan is not reported at all.
  await push(a, "POST catalog/products", product({ code: "K1", low_stock_limit: 3, inventories_log: [opening] }));
  const plan = { id: 20, name: "Plan", code: "K1", is_subscribable: 1, low_stock_limit: 0 };
  for (const fields of [plan, { id: 21, name: "Coffee", code: " k1" }])
    await push(b, "POST catalog/products", product({ ...fields, inventories_log: [opening] }));
  await a.call("PUT update-business-setting", { businessData: [{ key: "is_order_notify", value: 1 }] });
  // Selling 8 of 10 leaves 2 of each. That is within Tea's limit of 3, and Coffee is reported
  // without a limit of its own, but the plan's limit of 0 keeps it quiet.
  const voucher_items = [PRODUCT, 20, 21].map((product_id) => ({ id: product_id, product_id, quantity: 8 }));
  await push(a, "POST voucher", invoice(8, { voucher_date: new Date().toISOString(), voucher_items }));
  // 130 against a total of 100 is more than is due. The payment is dated 4 March, so the summary
  // of 5 March counts none.
  const settled = { ...payment(130), voucher_payment: [link(130)], payment_date: "2026-03-04" };
  await push(a, "POST payment", settled);
  // Each terminal closes the bill under a different change id, which marks two separate closings
  // and not one that was repeated.
  for (const client of [a, b])
    await push(client, "POST voucher", { ...invoice(8), is_closed: 1, changed_fields: { is_closed: randomUUID() } });
  vi.setSystemTime("2026-03-06T09:00:00+05:30");
  // The clock moves one ping at a time, so that the server can read each answer before its next
  // interval fires. The ping arrives over the network after the clock call has returned, so
  // listening for it afterwards is early enough.
  for (let pings = 0; pings < 6; pings++) {
    vi.advanceTimersByTime(30_000);
    await once(socket, "ping");
    // The server has read the answer to its own ping once it answers this one.
    socket.ping();
    await once(socket, "pong");
  }
  await a.call("POST auth/logout-device", [{ id: b.terminalId }]);
  const heard = [await next()];
  // The sign-out order is the last thing caused, so it marks the end. The comparison below covers
  // the whole list, and an extra, missing or misplaced message fails it.
  while (heard.at(-1)?.event !== "auth.logout") heard.push(await next());
  expect(heard).toMatchObject([
    { event: "sync.changed", resources: ["catalog_product"], origin_terminal: a.terminalId },
    { event: "sync.changed" },
    { event: "sync.changed" },
    { event: "product.doubled", id: 21, message: "Coffee • Tea • k1" },
    { event: "settings.changed" },
    { event: "sync.changed", resources: ["voucher"] },
    { event: "low_stock", message: "Tea • 2 PAC left", target_user_id: b.user.id },
    { event: "low_stock", message: "Coffee • 2 PAC left" },
    { event: "voucher.created", id: INVOICE, details: { resource_type: "sales_invoice" } },
    { event: "sync.changed", resources: ["payment", "voucher"] },
    { event: "voucher.doubled", id: INVOICE, title: "More paid than due" },
    { event: "sync.changed" },
    { event: "sync.changed" },
    { event: "voucher.doubled", id: INVOICE, title: "Billed at two terminals" },
    { event: "sales.summary", details: { date: "2026-03-05", total: 100, payments: 0 } },
    { event: "auth.logout", target_terminal: b.terminalId },
  ]);
});
