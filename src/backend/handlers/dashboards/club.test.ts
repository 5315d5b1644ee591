/*
 * Runs the club dashboard's operations against a test backend with a frozen clock. The rows are
 * inserted once and shared by the tests, which only read them, so a changed amount can alter
 * several expected figures. They sit on either side of local midnight, of a deletion mark and of
 * the line between customers and suppliers, so that a wrong filter shows up in a total.
 */
import { beforeAll, expect, test, vi } from "vitest";
import { createTestBackend, dataOf, type TestBackend } from "#testing/backend.ts";

let api: TestBackend["api"];

// Half past midnight on 10 December, when the UTC date is still the 9th.
const now = "2026-12-09T19:00:00.000Z";

beforeAll(async () => {
  // Only Date is faked, so timers keep running for asynchronous work. The clock is set before the
  // backend is created.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(now) });
  const terminal = await createTestBackend();
  const { db } = terminal;
  api = terminal.api;
  const joined = { status: "active", is_active: 1, grand_total: 1000 };
  // Both rows were created on 9 December in UTC, but the first falls on the 10th in local time.
  // That puts one signup in the range and one before it.
  await db("subscription").insert([
    { ...joined, id: 1, member_id: 1, party_id: 1, created_at: now },
    { ...joined, id: 2, member_id: 2, party_id: 2, created_at: "2026-12-09 10:00:00" },
  ]);
  const bill = { type: "sales_invoice", is_subscription: 1, grand_total: 1000, due_date: "2026-12-10" };
  // The third bill is queued for deletion, so its 70 must not appear in any figure.
  await db("voucher").insert([
    { ...bill, id: 1, paid_amount: 250, voucher_date: "2026-12-10", created_at: now, queued_for_delete: 0 },
    { ...bill, id: 2, paid_amount: 1000, voucher_date: "2026-12-09", created_at: "2026-11-30", queued_for_delete: 0 },
    { ...bill, id: 3, paid_amount: 70, voucher_date: "2026-12-10", created_at: now, queued_for_delete: 1 },
  ]);
  await db("party").insert({ id: 9, type: "supplier" });
  const paid = { payment_date: "2026-12-10", type: "payment_in", party_id: 1 };
  await db("payment").insert([
    { ...paid, id: 1, amount: 300 },
    { ...paid, id: 2, amount: 50, type: "payment_out" },
    { ...paid, id: 3, amount: 900, type: "payment_out", party_id: 9 },
    { ...paid, id: 4, amount: 70, payment_date: "2026-12-09" },
  ]);
  // The first pair is repeated on purpose: a plain join over the links would count that bill twice
  // and make 1500 of the 750 due.
  const links = [
    [1, 1],
    [1, 1],
    [2, 2],
    [2, 3],
  ];
  await db("subscription_voucher").insert(
    links.map(([subscription_id, voucher_id]) => ({ subscription_id, voucher_id })),
  );
  await db("bill_queue").insert({ subscription_id: 2, next_bill_date: "2026-12-10" });
});

test("a range is compared with the days before it", async () => {
  const answer = await api.dashboardSubscriptionSummaryChart({
    startDate: "2026-12-10 09:00:00",
    endDate: "2026-12-10",
  });
  // The month expects 2000 from the two live bills and has 1250, which leaves 750 pending and a
  // share of 1250 / 2000 = 0.625.
  expect(dataOf(answer)).toMatchObject({
    revenueOfSubscription: 250,
    previousRevenue: 1000,
    newMembers: 1,
    totalActivationForPreviousPeriod: 1,
    renewalsWorth: 750,
    dueToday: 1,
    totalActivationForcurrentMonth: 2,
    pendingAmount: 750,
    paidPercentage: 0.625,
    subscriptionSummary: [{ group_day: "2026-12-10", totalCount: 1, totalSignups: 1 }],
  });
  expect(dataOf(await api.dashboardSubscriptionSummaryChart())).toMatchObject({ newMembers: 2, previousRevenue: 0 });
});

// The cases cover a missing end, a format that is not ISO, a day that does not exist, and two
// valid days in the wrong order.
test.each([
  ["2026-12-10", undefined, "A valid dashboard startDate and endDate are required"],
  ["10/12/2026", "2026-12-10", "A valid dashboard startDate and endDate are required"],
  ["2026-02-30", "2026-12-10", "A valid dashboard startDate and endDate are required"],
  ["2026-12-10", "2026-12-09", "Dashboard startDate cannot be after endDate"],
])("refuses %s to %s", async (startDate, endDate, message) => {
  expect(await api.dashboardSubscriptionSummaryChart({ startDate, endDate })).toEqual({
    success: false,
    message,
    data: null,
  });
});

test("today is the local day, with what customers paid less their refunds, and the unpaid bills", async () => {
  // Signups are 300 paid less 50 refunded. The 900 went to a supplier and the 70 came in the day
  // before, so neither counts.
  expect(dataOf(await api.getTodayDasboardSubscriptionDetails())).toEqual({
    total_signups_today: 250,
    total_renewals_today: 1000,
    total_activation: 1,
    total_bills_due_today: 750,
    member_count_with_due: 1,
    total_check_ins_today: 0,
  });
});

test("a bill that is linked twice is due once", async () => {
  expect(dataOf(await api.getMetrics({ scope: "subscription" }))).toMatchObject({
    current: { members: 2, total: 2000, collected: 250, renewalsDueCount: 1, renewalsDueAmount: 750 },
    previous: { collected: 1000 },
  });
});

test("the month's block is the calendar month under All Time too", async () => {
  vi.setSystemTime("2027-01-15T06:00:00Z");
  const summary = dataOf(await api.dashboardSubscriptionSummaryChart());
  // The clock goes back before the assertion, so that a failure here does not leave a later test
  // in January.
  vi.setSystemTime(now);
  expect(summary).toMatchObject({ newMembers: 2, totalActivationForcurrentMonth: 0, totalAmountForCurrentMonth: 0 });
});
