/*
 * Drives the membership handlers through the backend's API against a test database and checks both
 * the answers and the stored rows. Each test calls `setUp`, which opens a club with products and
 * members and empties the sync queue, then sells memberships and goes on to pay, activate, cancel
 * or report on them. The clock is pinned because cycles, due dates and reports depend on the
 * current day, and some tests move it forward partway. Expected amounts mostly come from a plan
 * that costs 1180 with 18% tax included in that figure.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import { openClub, saleOf, sell } from "#testing/club.ts";

// At this moment it is already 31 January at +05:30 but still 30 January in UTC, so a day taken
// from UTC would fail the expectations. The 31st also makes a one-month cycle end on a shorter
// month's last day.
beforeEach(() => {
  // Fake timers aren't switched on, so this mocks the date alone and real timers keep running.
  vi.setSystemTime("2026-01-31T01:30:00+05:30");
});

afterEach(() => {
  vi.useRealTimers();
});

async function setUp(planTerms = {}) {
  const terminal = await createTestBackend();
  const club = await openClub(terminal, planTerms);
  // Opening the club may queue rows of its own; clearing them leaves `queued` to show what the
  // test itself causes.
  await terminal.db("sync_queue").delete();
  const membership = async (id: number) => dataOf(await terminal.api.getSubscriptionData({ id })).data[0];
  const queued = () => terminal.db("sync_queue").orderBy("id").pluck("resource_type");
  return { ...terminal, terminal, club, membership, queued };
}

test("a group's sale stores its bill, link and cycle, and queues only the membership", async () => {
  // The sale names no `expires_after`, so the 30 expected on the membership comes from one month
  // counted as 30 days, not from this 3, which belongs to the plan.
  const { api, club, queued } = await setUp({ expires_after: 3 });
  const subscription = saleOf(club, {
    products: [club.plan, club.fee],
    line: { quantity: 2, cess_rate: 1, item_discount: 3.33 },
    member_id: null,
    group_members: [club.ravi.id, { member_id: club.uma.id }, null],
    groupPercent: 10,
    isRounded: true,
    dueDays: "5",
    place_of_supply: 29,
    notes: "Mornings",
  });
  const sold = dataOf(await api.createSubscription({ subscription }));
  // With 5 due days the next bill falls on 23 February, five days before the cycle ends on the
  // 28th. The discount of 445 is 99.9 on the lines plus 345.1 for the group.
  expect(sold).toMatchObject({
    status: "pending",
    is_active: 0,
    expires_after: 30,
    notes: "Mornings",
    discount_amount: 445,
    member_objects: [{ member_name: "Ravi" }, { member_name: "Uma" }],
    subscription_items: [
      { product: { parent_product: { name: "Gym" }, plan: { interval: 1 } } },
      { type: "setup_fee" },
    ],
    bill_queue: { cycle_end_date: "2026-02-28", next_bill_date: "2026-02-23", last_bill_date: "2026-03-28" },
    subscription_voucher: { group_discount_amount: 345.1, bill_date: "2026-01-31" },
  });
  // Tax of 18% on 2900.1 is 522.02 and cess of 1% is 29, which makes 3451.12. Rounding takes off
  // 0.12, and the group's 10% of 3451 is 345.1, leaving 3105.9.
  expect(sold.subscription_voucher?.voucher).toMatchObject({
    taxable_value: 2900.1,
    igst_total: 522.02,
    cess_total: 29,
    roundoff: -0.12,
    subtotal: 3451,
    grand_total: 3105.9,
    due_date: "2026-02-05",
    terminal_number: "WEB001",
    is_subscription: 1,
    supply_type: "INTRB2C",
    voucher_items: [{ hsn: 999723, cess: 19.33, net_total: 2300.75, type: "service" }, { net_total: 1150.37 }],
  });
  // The bill, the link and the cycle are stored with the sale but get no queue entries of their
  // own.
  expect(await queued()).toEqual(["subscription"]);
  // Uma is only in the group and the sale has no `member_id`, so this finds the membership through
  // its group rows.
  expect(await api.getSubscriptionByMemberId(club.uma.id)).toMatchObject([{ id: sold.id }]);
});

test("a discount stops at the price, a free membership starts active, and a sale changes the trainer", async () => {
  const { api, db, club, queued } = await setUp();
  const line = { type: "plan", product_id: club.plan.id, price: 118, quantity: 1, tax_rate: 18 } as const;
  // The discount of 150 exceeds the price of 118 and is cut to 118, so the line nets 0.
  const subscription_items = [{ ...line, is_tax_included: 1, item_discount_amount: 150 }];
  const start_date = "2025-12-31";
  // A total of 0 leaves nothing to pay, which is why the membership is active at once. The trainer
  // comes as text and must be stored as the number 7.
  const subscription = { ...saleOf(club, { start_date }), subscription_items, grand_total: 0, trainer_id: "7" };
  expect(dataOf(await api.createSubscription({ subscription }))).toMatchObject({
    status: "active",
    member: { trainer_id: 7 },
    bill_queue: { cycle_start_date: start_date },
    subscription_voucher: {
      voucher: {
        is_paid: 1,
        voucher_date: "2026-01-31",
        due_date: "2026-01-31",
        voucher_items: [{ net_total: 0, item_discount_amount: 118 }],
      },
    },
  });
  // This sale names the trainer whom the member already has, so the queue below holds one "member"
  // entry rather than two.
  await api.createSubscription({ subscription: saleOf(club, { paid_amount: 180, trainer_id: 7 }) });
  expect(await db("payment").pluck("amount")).toEqual([180]);
  expect(await queued()).toEqual(["member", "subscription", "subscription", "payment"]);
});

test("malformed sales write nothing", async () => {
  const { api, db, club, queued } = await setUp();
  // Each sale here also names a new trainer, so the empty queue at the end shows that no change to
  // the member was left behind either.
  const refuse = async (choices: Parameters<typeof saleOf>[1], reason: string) =>
    expect(await api.createSubscription({ subscription: saleOf(club, { trainer_id: 7, ...choices }) })).toMatchObject({
      message: "Error while saving subscription to DB",
      data: expect.stringContaining(reason),
    });
  await refuse({ products: [club.locker] }, "No plan item found for subscription");
  // The first date doesn't exist, and the second is one day before the earliest start that the
  // test above has accepted.
  for (const start_date of ["2026-02-30", "2025-12-30"]) await refuse({ start_date }, "valid date");
  await refuse({ party_id: 404 }, "Party 404");
  await refuse({ group_members: [404] }, "Member 404");
  await refuse({ products: [club.plan, { ...club.fee, id: 404 }] }, "Product 404");
  await refuse({ line: { quantity: 0.5 } }, "whole quantity");
  // One paisa over the total of 1180 is enough to be refused.
  await refuse({ paid_amount: 1180.01 }, "exceed");
  // This changes the plan that later sales would use, so it has to stay the last case.
  await db("plan").update({ interval: 1.5 });
  await refuse({}, "Error in next bill date");
  expect([await db("subscription"), await db("voucher"), await queued()]).toEqual([[], [], []]);
});

test("a membership follows its bill's payments, however they are made, corrected or deleted", async () => {
  const { api, db, terminal, club, membership } = await setUp();
  const { id, billId } = await sell(terminal, saleOf(club));
  const pay = (amount: number) =>
    api.createPaymentSubscription({ voucher_id: billId, amount, payment_number: `P${amount}` });
  const first = dataOf(await pay(400));
  expect(first.payment).toMatchObject({ payment_number: "P400", payment_date: "2026-01-31", party_id: club.party.id });
  expect(await membership(id)).toMatchObject({
    status: "pending",
    paid_amount: 400,
    last_paid_date: expect.any(String),
  });
  // The voucher id is deliberately a wrong one: the correction must find its bill through the
  // payment's own link.
  const correct = (amount: number) =>
    api.editPaymentSubscription({ id: first.voucher_payment.id, voucher_id: 404, amount });
  // With 400 already paid, 780.01 would bring the bill to 1180.01. The correction replaces the 400
  // by an amount that is too high by itself.
  for (const refused of [pay(780.01), correct(1180.01)]) {
    expect(await refused).toMatchObject({ message: "Paid amount cannot exceed total." });
  }
  for (const refused of [pay(0), correct(-1)]) expect(await refused).toMatchObject({ success: false });

  // A payment made through the general payment call counts too: 400 + 780 = 1180 pays the bill off
  // and activates the membership.
  await api.createPayment({ id: billId, paid_amount: 780, mode: "upi" });
  expect(await membership(id)).toMatchObject({ status: "active", is_active: 1, paid_amount: 1180 });
  // Correcting 400 to 300 leaves 300 + 780 = 1080, so the bill is no longer paid.
  expect(dataOf(await correct(300))).toEqual({ total_paid: 1080 });
  expect(await api.getSubVoucher({ id: billId })).toMatchObject([
    {
      is_paid: 0,
      voucher_payments: [{ payment: { amount: 300 } }, {}],
      voucher_subscription: { subscription: { id } },
    },
  ]);
  // Deleting the payments takes the paid amount back to 0, yet the membership stays active: once
  // reached, that status isn't undone by a missing payment.
  for (const paymentId of await db("payment").pluck("id")) await api.deletePayment(paymentId);
  expect(await membership(id)).toMatchObject({ status: "active", paid_amount: 0, last_paid_date: null });

  // Cancelled before the bill is paid again, so the full 1180 at the end must not make the
  // membership active or bring back its cycle.
  await api.subscriptionCancellation(id);
  await pay(1000);
  // Another terminal's ids may run ahead of this one's.
  await db("voucher_payment").update({ id: Number.MAX_SAFE_INTEGER });
  // The answer must hold the payment just made, not the one whose link has the highest id.
  expect(dataOf(await pay(180)).payment).toMatchObject({ payment_number: "P180", amount: 180 });
  expect(await membership(id)).toMatchObject({ status: "cancelled", bill_queue: null, paid_amount: 1180 });
});

test("activation opens one cycle without a bill, and neither it nor a cancellation is queued", async () => {
  const { api, db, terminal, club, membership, queued } = await setUp();
  const { id, billId } = await sell(terminal, saleOf(club));
  // Drops the entry that the sale itself queued, so that the final check sees only activation and
  // cancellation.
  await db("sync_queue").delete();
  const activate = () => api.subscriptionActivation({ subscriptionId: id, dueDays: 5 });
  await activate();
  // Activating twice must not move the cycle on twice: it still starts on 28 February, and its
  // next bill is due five days before 28 March.
  await activate();
  expect((await membership(id))?.bill_queue).toMatchObject({
    cycle_start_date: "2026-02-28",
    next_bill_date: "2026-03-23",
  });
  await api.subscriptionCancellation(id);
  // Still 9 June in UTC. After a cancellation the new cycle counts from the local day, 10 June,
  // and so ends on 10 July instead of continuing the old one.
  vi.setSystemTime("2026-06-10T00:30:00+05:30");
  await activate();
  expect(await membership(id)).toMatchObject({ cancelled_at: null, bill_queue: { cycle_end_date: "2026-07-10" } });
  expect(await api.getSubVoucherCount({ id: billId })).toEqual({ subscription_voucher_count: 1 });
  expect(await api.subscriptionCancellation(404)).toMatchObject({ message: "Subscription not found" });
  expect(await queued()).toEqual([]);
});

test("the summary and the reports count the latest cycle, the plan line and live invoices", async () => {
  const { api, db, terminal, club } = await setUp({ expires_after: 12 });
  // The fee comes before the plan, so reports that took the first line as the plan would show the
  // wrong name.
  const products = [club.fee, club.plan, club.locker, club.kit];
  const group = await sell(
    terminal,
    saleOf(club, { products, member_id: null, group_members: [club.ravi.id, club.uma.id] }),
  );
  await sell(terminal, saleOf(club, { paid_amount: 1180, dueDays: 5 }));
  const cancelled = await sell(terminal, saleOf(club, { member_id: club.uma.id }));
  await api.subscriptionActivation({ subscriptionId: group.id });
  await api.subscriptionCancellation(cancelled.id);
  // The membership stays in the tables but its bill stops being an invoice, which tells the
  // reports that count bills from those that count memberships.
  await db("voucher").where("id", cancelled.billId).update({ type: "quote" });
  // One day after the group's cycle ends on 28 March, which gives the single overdue day below.
  vi.setSystemTime("2026-03-29T02:00:00+05:30");

  const { summary } = dataOf(
    await api.getSubscriptionData({ startDate: "2026-01-31 00:00:00", endDate: "2026-01-31 23:59:59" }),
  );
  // The three sales make 2360 + 1180 + 1180 = 4720. `members` is 1 because the group has no
  // `member_id` and the cancelled sale isn't active. Two renewals are due, but Ravi's own bill is
  // paid, so just the group's 2360 is owed.
  expect(summary).toMatchObject({
    current: {
      members: 1,
      bills: 3,
      total: 4720,
      collected: 1180,
      totalActiveMembers: 2,
      renewalsDueCount: 2,
      renewalsDueAmount: 2360,
    },
    previous: { bills: 0 },
    ratio: { bills: 100 },
  });
  const { grouped_members } = dataOf(await api.getActiveMembersSummary({ active_status: "active" }));
  expect(
    grouped_members.Gym?.map((line) => [line.member_name, line.plan_name, line.expiry_date, line.last_paid_status]),
  ).toEqual([
    ["Ravi", "Monthly", "2026-03-28", "post due"],
    ["Ravi", "Monthly", "2026-02-28", "paid"],
    ["Uma", "Monthly", "2026-03-28", "post due"],
  ]);
  // The group's plan of 1180 and locker of 236 are halved between its two members, while the fee
  // and the kit aren't charged again. Ravi's own membership was due in February, before the start
  // date.
  const upcoming = dataOf(await api.getUpcomingBillsReport({ start_date: "2026-03-01" }));
  expect(upcoming.map((row) => `${row.member_name} ${row.plan_name} ${row.amount_due} ${row.overdue_days}`)).toEqual([
    "Ravi Monthly 590 1",
    "Ravi Locker 118 1",
    "Uma Monthly 590 1",
    "Uma Locker 118 1",
  ]);
  await expect(api.getUpcomingBillsReport({ plan_name: 5 as never })).rejects.toThrow("Failed to fetch upcoming bills");

  // One cancellation against two activations gives 50. The revenue of 2360 is two plan lines of
  // 1180 without the quote's, while the package total below takes in the three memberships.
  const figures = { totalSubscriptions: 3, totalActivations: 2, totalCancellations: 1, churnRate: 50, revenue: 2360 };
  expect(dataOf(await api.getPlanSummary(undefined))).toMatchObject([{ ...figures, voucherItem: [{}, {}] }]);
  expect(dataOf(await api.getPackageSummary({ light: true }))).toMatchObject([
    { total_subscriptions: 3, total_revenue: 4720 },
  ]);
});

test("codes are checked within their kind, and what has been sold cannot be deleted", async () => {
  const { api, terminal, club, queued } = await setUp();
  const plan = { interval: 2, interval_unit: "week" } as const;
  // "Locker" is also the code of a product of another kind, which doesn't stand in the way,
  // whereas "Monthly" below belongs to another plan.
  const subProduct = { name: "Fortnight", code: "Locker", sub_type: "plan", parent_product: club.gym.id, plan };
  const { id } = dataOf(await api.createSubscriptionProduct({ subProduct }));
  const edit = (change: object) => api.editSubscriptionProduct({ id, subProduct: { ...subProduct, ...change } });
  expect(dataOf(await edit({ plan: { ...plan, interval: 3 } })).plan).toMatchObject({ interval: 3 });
  expect(await edit({ code: "Monthly" })).toMatchObject({ message: "The product code already exists." });
  expect(await edit({ plan: { ...plan, interval: 1.5 } })).toMatchObject({ success: false });
  await api.deleteSubscriptionProduct({ id });
  // A deleted product still holds its code, so the same code can't be used again.
  expect((await api.createSubscriptionProduct({ subProduct })).message).toContain("This code is in trash");

  await sell(terminal, saleOf(club));
  expect((await api.deleteSubscriptionProduct({ id: club.gym.id })).message).toContain("an active subscription");
  expect((await api.deleteSubscriptionProduct({ id: club.plan.id })).message).toContain("a subscription item");
  // Creating, editing and deleting the one product leave a single entry.
  expect(await queued()).toEqual(["catalog_product", "subscription"]);
});
