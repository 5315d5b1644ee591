/*
 * Runs the read operations against one test backend that is filled once before the tests. The
 * expected numbers throughout come from the six vouchers saved there, so a change to that data
 * shifts many of them at once. The tests read the vouchers without altering them; one adds a plan
 * and a subscription for itself. Dates sit close to day and period borders on purpose, to show
 * that days are counted in local time.
 */
import { afterEach, beforeAll, expect, test, vi } from "vitest";
import { unpackRows } from "#shared/bridge/packedRows.ts";
import type { SaleOrderPayload, VoucherListRequest, VoucherListResult } from "#shared/records/index.ts";
import { createTestBackend, dataOf, type TestBackend } from "#testing/backend.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";

let api: TestBackend["api"];
let db: TestBackend["db"];
/**
 * Ids by voucher number, filled while the vouchers are saved.
 */
const ids: Record<string, number> = {};
const december = { startDate: "2026-12-01 00:00:00", endDate: "2026-12-31 23:59:59" };
const numbers = (vouchers: { voucher_number: string }[] = []) => vouchers.map((voucher) => voucher.voucher_number);
/**
 * Light answers carry their rows packed, and `data` is then empty.
 */
const lightRows = ({ rows }: VoucherListResult) => rows && unpackRows(rows);

beforeAll(async () => {
  ({ api, db } = await createTestBackend());
  // With this cost, a voucher of 1000 for one piece has a margin of 400, the profit expected
  // below.
  await db("catalog_product").insert({ id: 5, name: "Rice", cost_price: 600 });
  // The name contains an invisible joiner, so the Hindi search below depends on `match_key` and
  // not on a plain comparison of the texts.
  await db("party").insert({ id: 2, name: "Asha सा\u095c\u200dी" });
  const vouchers: [string, string, Partial<SaleOrderPayload>?][] = [
    ["october", "2026-10-31", { paid_amount: 1000 }],
    // Half past midnight on 1 December in India.
    ["midnight", "2026-11-30T19:00:00.000Z", { paid_amount: 400 }],
    ["return", "2026-12-02", { type: "sales_return" }],
    ["deleted", "2026-12-03"],
    ["purchase", "2026-12-04", { type: "purchase_invoice", party: { id: 2 } }],
    ["service", "2026-12-31T12:00:00.000Z", { party: { id: 2 } }],
  ];
  for (const [voucher_number, voucher_date, changes] of vouchers) {
    const dates = { voucher_date, created_at: voucher_date };
    // `changes` comes last so that it can replace the type, the party and the paid amount.
    // Creation and voucher date are equal, which makes the newest-first order follow the dates in
    // the table.
    const order = saleOrder({ voucher_number, ...dates, items: [orderLine({ product_id: 5 })], ...changes });
    ids[voucher_number] = dataOf(await api.saveSalesOrder({ saleOrder: order })).id;
  }
  // Deleted through the API, so the voucher was really saved first. It must then be absent from
  // the lists and sums below.
  await api.deleteSalesOrder(ids.deleted ?? 0);
  // The service mark is written straight to the row after the save.
  await db("voucher").where("id", ids.service).update({ is_service: 1 });
});

// Puts the real clock back even when a test fails halfway, so a frozen date cannot leak into the
// next one.
afterEach(() => vi.useRealTimers());

// `type` alone does not narrow the list, which is why the quote request returns everything;
// `types` does. An empty `serviceInvoiceIds` drops the service voucher, "%" is searched as a plain
// character, and offset 1 with limit 2 skips the newest row and takes the next two.
test.each<[VoucherListRequest, string[]]>([
  [{ type: "quote" }, ["service", "purchase", "return", "midnight", "october"]],
  [{ ...december, types: ["sales_invoice"] }, ["service", "midnight"]],
  [{ partyId: 2, serviceInvoiceIds: [] }, ["purchase"]],
  [{ search: "ASH" }, ["service", "purchase"]],
  [{ search: "साड़ी" }, ["service", "purchase"]],
  [{ search: "Night", types: ["sales_invoice", "quote"] }, ["midnight"]],
  [{ search: "%" }, []],
  [{ page: { offset: 1, limit: 2 } }, ["purchase", "return"]],
])("the list for %j", async (request, expected) => {
  expect(numbers(dataOf(await api.getSalesOrder(request)).data)).toEqual(expected);
  // The same request in its light form must give the same vouchers in the same order.
  expect(numbers(lightRows(dataOf(await api.getSalesOrder({ ...request, light: true }))))).toEqual(expected);
});

// The page holds one row, yet the count is 5, since counting ignores the limit. The profit is 1000
// - 600 = 400.
test("a page of light rows names the party and counts all pages", async () => {
  const more = { countLines: true, withProfit: true };
  const answer = dataOf(await api.getSalesOrder({ light: true, ...more, page: { offset: 0, limit: 1 } }));
  expect(answer).toMatchObject({ count: 5, data: [] });
  expect(lightRows(answer)).toMatchObject([
    { party: expect.stringContaining("Asha"), grand_total: 1000, line_count: 1, profit: 400 },
  ]);
});

// December has 31 days, so the period before runs from 31 October to 30 November and just includes
// the October voucher.
test("the summary compares local days with as many days before, and counts a service invoice once", async () => {
  // The first invoice is already stored and is sent with a text id, so it must not count again.
  // The second adds 500 with a cost of 2 × 50. The third lies outside both periods.
  const serviceInvoices = [
    { id: String(ids.service), voucher_date: "2026-12-31", grand_total: 1000 },
    { id: 8, voucher_date: "2026-12-05", grand_total: "500", items: [{ quantity: 2, product: { cost_price: 50 } }] },
    { id: 9, voucher_date: "2025-01-01", grand_total: 500 },
  ];
  const request = { ...december, serviceInvoices, serviceInvoiceIds: serviceInvoices.map(({ id }) => id) };
  // Three bills of 1000, 1000 and 500 make 2500, with a profit of 400 each. Against one bill of
  // 1000 before, the ratios are growth in percent: 200 and 150.
  expect(dataOf(await api.getSalesOrder(request)).summary).toEqual({
    current: { bills: 3, total: 2500, profit: 1200, avgOrderValue: 833.33 },
    previous: { bills: 1, total: 1000, profit: 400, avgOrderValue: 1000 },
    ratio: { bills: 200, total: 150 },
  });
  // Without dates both payments count, 1000 + 400, and there is no earlier period to compare with.
  expect(dataOf(await api.getSalesOrder({ type: "payment_in" })).summary).toEqual({
    current: { bills: 2, total: 1400, profit: 1400, avgOrderValue: 700 },
    previous: {},
    ratio: {},
  });
  const purchases = dataOf(await api.getSalesOrder({ type: "purchase_invoice" }));
  expect(purchases.summary?.current).toMatchObject({ total: 1000, profit: 0 });
});

// October is paid in full and so is not offered for a new payment; a return is settled by a
// payment out.
test("a payment is offered the live, open vouchers that its type settles", async () => {
  const offered = async (request: Parameters<typeof api.fetchSalesByParty>[0]) =>
    numbers(dataOf(await api.fetchSalesByParty(request)));
  expect(await offered({ id: 1, name: "Walk-in", payment_type: "payment_in" })).toEqual(["midnight"]);
  expect(await offered({ id: 1, name: "Walk-in", payment_type: "payment_out" })).toEqual(["return"]);
  // For an edit, the paid October voucher stays in, the deleted one drops out, and midnight
  // appears once although it is both settled and open. An unknown id fails the whole request.
  const settled = [ids.midnight, ids.deleted, ids.october].map(Number);
  expect(await offered({ ids: settled, party_id: 1 })).toEqual(["midnight", "october"]);
  expect((await api.fetchSalesByParty({ ids: [42], party_id: 1 })).success).toBe(false);
});

test("totals and the week's dates leave deleted vouchers out", async () => {
  // The return counts among the four sales: 4000 in total less 1400 paid leaves 2600.
  expect((await api.getTotalAmount()).data).toEqual({
    getSalesPaidAmount: 1400,
    getSalesUnPaidAmount: 2600,
    overallSales: 4,
    getPurchasePaidAmount: 0,
    getPurchaseUnPaidAmount: 1000,
    overallPurchase: 1,
  });
  // Only `Date` is faked, so real timers keep working for the awaited calls. The week starts on
  // Sunday, 29 November, and holds midnight, return and purchase; the deleted voucher of 3
  // December is left out.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-02T10:00:00+05:30") });
  expect((await api.getVoucherDate("start-week")).data.count).toBe(3);
  await expect(api.getVoucherDate("month" as "start-week")).rejects.toThrow("Time Interval , should be -  start-week");
});

test("statement entries and the payment list follow the party and the period", async () => {
  // The payment taken with the midnight voucher is an entry of its own, dated by the local day, 1
  // December. The October payment falls outside the period.
  expect(dataOf(await api.getStatementVouchers({ partyId: 1, ...december }))).toMatchObject([
    { voucher_number: "return", party: { id: 1 } },
    { voucher_number: "midnight" },
    { type: "payment_in", voucher_date: "2026-12-01", grand_total: 400, paid_amount: 400 },
  ]);
  expect(dataOf(await api.getPayment())).toMatchObject([
    { amount: 400, voucher_payment: [{ voucher: { voucher_number: "midnight" } }] },
    { amount: 1000 },
  ]);
  // The same period applied to the packed payment rows leaves the one payment, allocated in full.
  expect(unpackRows(dataOf(await api.getPaymentRows(december)))).toMatchObject([{ amount: 400, allocated: 400 }]);
  expect(dataOf(await api.getPayment({ type: "payment_out" }))).toEqual([]);
});

// The start of 1 March plus 30 gives 31 March as the expiry. Late in the evening of the 30th the
// pricing still holds; on the morning of the 31st it is gone.
test("member pricing holds until the day on which the membership expires", async () => {
  await db("plan").insert({
    product_id: 5,
    interval: 1,
    interval_unit: "month",
    pricing_type: "member_pricing",
    discount_rate: 10,
  });
  await db("subscription").insert({
    id: 1,
    party_id: 2,
    status: "active",
    start_date: "2025-03-01",
    expires_after: 30,
  });
  await db("subscription_voucher").insert({ subscription_id: 1, voucher_id: ids.october });

  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2025-03-30T23:00:00+05:30") });
  expect(dataOf(await api.checkPartyHasMemberPricing({ partyId: 2 }))).toMatchObject({
    discount_rate: 10,
    expiry_at: "2025-03-31",
  });
  vi.setSystemTime(new Date("2025-03-31T09:00:00+05:30"));
  expect(await api.checkPartyHasMemberPricing({ partyId: 2 })).toEqual({
    success: false,
    message: "No member pricing found",
    data: null,
  });
});
