/*
 * Runs memberships through their whole life on a moved clock: sale, renewal, suspension,
 * cancellation, credit notes, edits, deletion and a server that is put back from a backup. Most
 * tests sell at a desk, go to a day with `on`, which gives the membership with its bills, and
 * compare status, cycle and amounts. Calls by the owner reach the server directly, so the desk
 * reconciles before them to hand over its sales, and after them to hear of the outcome. Within a
 * test the days only move forward. A month costs 1000 and 18% tax, 1180 in all.
 */
import { afterEach, expect, test, vi } from "vitest";
import { closingTermsOf } from "#shared/memberships/bills.ts";
import { sumMoney } from "#shared/values/money.ts";
import { dataOf } from "#testing/backend.ts";
import { saleOf, sell } from "#testing/club.ts";
import { goTo, openClubWithServer } from "#testing/clubServer.ts";
import { expectBooksToAgree } from "#testing/identities.ts";
import { listenAs } from "#testing/listening.ts";
import { offline, undisturbed } from "#testing/network.ts";
import { saveSettings } from "#testing/server.ts";
import { type ConnectedTerminal, connectTerminal } from "#testing/terminal.ts";
import { orderLine, partyPayment, saleOrder } from "#testing/vouchers.ts";
import { writeVoucher } from "../documents/vouchers.ts";

// The moved clock and the silenced console outlast a test unless they are put back, and the next
// one would start on the wrong day.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** The note that a desk makes by hand for a bill of the club's one party. */
async function creditNoteFor({ db }: ConnectedTerminal, party_id: number, billId: number, credited: number) {
  // The note is tied to its bill by the bill's number alone, so that is looked up first.
  const { voucher_number } = await db("voucher").where("id", billId).first();
  const items = [orderLine({ item_price: credited, type: "service", product_name: "Month" })];
  const party = { id: party_id, name: "Ravi Kumar" };
  // The number is written in small letters, with a space before it and a line break after it. The
  // server still has to find the bill by it, as a person may type it like that.
  const reference = ` ${voucher_number.toLowerCase()}\n`;
  // The number of the note is made from its amount, so two notes within one test need different
  // amounts.
  return saleOrder({ type: "credit_note", voucher_number: `CN/${credited}`, reference, party, items });
}

/** Gives the club's one party a state. */
const moveParty = async ({ api }: ConnectedTerminal, id: number, place_of_supply: number) =>
  dataOf(await api.editParty({ id, name: "Ravi Kumar", type: "customer", place_of_supply }));

test("a renewal holds what recurs, on the first bill's terms, and extends member pricing", async () => {
  const { desk, club, on } = await openClubWithServer({ due_days: "5" });
  // The customer is moved to the state that the sale names, and the renewal then bears integrated
  // tax (igst_total) instead of the two halves.
  await moveParty(desk, club.party.id, 29);
  const sale = saleOf(club, {
    products: [club.plan, club.locker, club.kit, club.fee],
    line: { quantity: 2, item_discount: 7 },
    member_id: null,
    group_members: [club.ravi.id, club.uma.id],
    groupPercent: 10,
    isRounded: true,
    place_of_supply: 29,
    dueDays: 5,
  });
  const plain = await sell(desk, { ...sale, paid_amount: sale.grand_total });
  const discounted = await sell(desk, { ...sale, paid_amount: sale.grand_total, future_discount: true });
  // With five due days the renewal for 02-10 is raised on 02-05, and not a day sooner.
  expect((await on("02-04", plain.id)).bills).toHaveLength(1);

  const renewed = await on("02-05", plain.id);
  // expires_after counts from the start of the membership, not of the cycle: 01-10 to 03-10 is 59
  // days. The next bill date is five days before that end.
  expect(renewed).toMatchObject({
    status: "active",
    expires_after: 59,
    bill_queue: { cycle_start_date: "2026-02-10", next_bill_date: "2026-03-05" },
  });
  // Two months at 1000 and two lockers at 200 make 2400, with 18% tax of 432 a subtotal of 2832.
  // The group's 10% takes off 283.2 and leaves 2548.8. The kit and the joining fee do not recur,
  // and the 7% was for the first bill only.
  expect(renewed.bills[1]).toMatchObject({
    voucher_date: "2026-02-05",
    due_date: "2026-02-10",
    is_subscription: 1,
    supply_type: "INTRB2C",
    igst_total: 432,
    subtotal: 2832,
    group_discount_amount: 283.2,
    grand_total: 2548.8,
    paid_amount: 0,
    voucher_items: [{ product_name: "Monthly", quantity: 2, hsn: 999723 }, { product_name: "Locker" }],
  });
  // Here the 7% goes on: 2400 - 168 = 2232, with tax 2633.76, and 0.24 rounds it up to 2634. On
  // 03-01 the third bill is still four days off.
  expect((await on("03-01", discounted.id)).bills).toMatchObject([
    {},
    { discount_amount: 168, roundoff: 0.24, subtotal: 2634 },
  ]);
  expect(await desk.api.checkPartyHasMemberPricing({ partyId: club.party.id })).toMatchObject({
    data: { expiry_at: "2026-03-10" },
  });
});

test("a group whose first bill was free keeps its percentage and its rounding", async () => {
  const { desk, club, on } = await openClubWithServer();
  const group = { member_id: null, group_members: [club.ravi.id, club.uma.id], groupPercent: 10, isRounded: true };
  // A discount of 100% makes the first bill zero, so the group's percentage cannot be worked out
  // from its amounts, nor can the rounding be seen in them.
  const { id } = await sell(desk, saleOf(club, { ...group, line: { price: 999, quantity: 2, item_discount: 100 } }));
  const [first, renewal] = (await on("02-10", id)).bills;
  // 1998 and 18% tax make 2357.64, rounded by 0.36 to 2358. The 10% comes off after the rounding,
  // which leaves 2122.2.
  expect(renewal).toMatchObject({ roundoff: 0.36, subtotal: 2358, grand_total: 2122.2 });
  expect(first && closingTermsOf(first, 0)).toEqual({ isRounded: true, groupPercent: 10 });
});

test("a renewal follows the home state or the customer's, whichever it was sold to, once that is corrected", async () => {
  const { server, desk, club, on } = await openClubWithServer();
  const ids = [];
  // One is sold to 33 and one to 27. The first must renew within the business's own state after
  // that has become 29, the second must go where the customer is.
  for (const place_of_supply of [33, 27])
    ids.push((await sell(desk, saleOf(club, { place_of_supply, paid_amount: 1180 }))).id);
  await saveSettings(server, { place_of_supply: 29 });
  await moveParty(desk, club.party.id, 27);
  const renewals = [];
  for (const id of ids) renewals.push((await on("02-10", id)).bills[1]);
  // Only the customer moves this time. The second membership, taxed across states in February, is
  // taxed within the state in March.
  await moveParty(desk, club.party.id, 29);
  renewals.push((await on("03-10", Number(ids[1]))).bills[2]);
  // The tax is 180 in either case. Within the state half of it stands in cgst_total; between
  // states all of it stands in igst_total.
  const within = { place_of_supply: 29, supply_type: "INTRAB2C", cgst_total: 90, igst_total: 0 };
  const between = { place_of_supply: 27, supply_type: "INTRB2C", cgst_total: 0, igst_total: 180 };
  expect(renewals).toMatchObject([within, between, within]);
});

test("days that were billed ahead are not billed again after a cancellation and an activation", async () => {
  const { owner, desk, club, on } = await openClubWithServer();
  const { id } = await sell(desk, saleOf(club, { start_date: "2026-03-01", paid_amount: 1180 }));
  await desk.reconcile();
  await owner.call(`DELETE subscriptions/subscription-cancell/${id}`);
  await owner.call(`PUT subscriptions/subscription-activation/${id}`);
  // The paid month runs from 03-01 to 04-01, which is 31 days. Had the activation opened a cycle
  // of its own in January, there would be another bill by now.
  expect(await on("03-31", id)).toMatchObject({
    status: "active",
    expires_after: 31,
    // Its GST is of the month in which it was made.
    bills: [{ voucher_date: "2026-01-10", due_date: "2026-03-01" }],
  });
  expect((await on("04-01", id)).bills).toHaveLength(2);
});

test("a cancellation that is undone on its day gives no days away, at the terminal neither", async () => {
  const { owner, desk, club, on } = await openClubWithServer();
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  // The dates are noted before the cancellation. An activation that opened a new month on 01-25
  // would end it on 02-25 instead of 02-10.
  const { cycle_end_date, next_bill_date } = (await on("01-25", id)).bill_queue ?? {};
  await owner.call(`DELETE subscriptions/subscription-cancell/${id}`);
  // The desk cancels and activates by its own code as well, which has to come to the same cycle as
  // the server.
  await desk.api.subscriptionCancellation(id);
  await owner.call(`PUT subscriptions/subscription-activation/${id}`);
  await desk.api.subscriptionActivation({ subscriptionId: id });
  const running = { status: "active", bill_queue: { cycle_end_date, next_bill_date } };
  expect(dataOf(await desk.api.getSubscriptionData({ id })).data).toMatchObject([running]);
  expect(await on("01-25", id)).toMatchObject(running);
});

test("cycles that the server missed are caught up, and a plan of fixed length ends by itself", async () => {
  const { server, desk, club, on, payOff } = await openClubWithServer({}, { expires_after: 4 });
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  await desk.reconcile();
  // The server is down on 02-10 and 03-10, so both renewals are due at once when it returns.
  await server.stop();
  goTo("03-15");
  await server.resume();
  // The hour that billing waits after so long a closure has passed.
  server.runBilling(server.tenantId);
  await desk.reconcile();
  // Both missed renewals bear the day on which they were made, not the day on which their cycles
  // began.
  expect(await desk.db("voucher").pluck("voucher_date")).toEqual(["2026-01-10", "2026-03-15", "2026-03-15"]);
  // The fourth and last cycle ends on 05-10. No next bill date is set, so nothing renews it.
  expect(await on("05-09", id)).toMatchObject({
    status: "active",
    bill_queue: { next_bill_date: null },
    bills: { length: 4 },
  });
  const ended = await on("05-10", id);
  // The last bill is paid only after the end. As the cycle has no next bill date, comingBack does
  // not draw it out, and the membership stays over.
  await payOff(ended.bills[3]);
  expect(await on("08-01", id)).toMatchObject({
    status: "inactive",
    is_active: 0,
    paid_amount: 1180,
    bills: { length: 4 },
  });
});

test("an unpaid bill suspends a membership after the grace period, and the cycles that pass meanwhile are skipped", async () => {
  const { owner, desk, club, on, payOff } = await openClubWithServer({ grace_period: "3" });
  const { id, billId } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  await on("02-10", id);
  // The bill falls due on 02-10, so 02-13 is the last of the three days of grace.
  expect((await on("02-13", id)).status).toBe("active");
  expect((await on("02-14", id)).status).toBe("inactive");
  const payment = await desk.db("payment").first("id");
  // Only the way of paying changes. An edit of the payment for the first bill must not count as
  // money for the second one, nor let the member back in.
  const byCard = { ...partyPayment(club.party.id, 1180, [[billId, 1180]]), mode: "card" as const };
  dataOf(await desk.api.editPayment({ ...byCard, ...payment }));
  expect(await desk.db("subscription").pluck("status")).toEqual(["inactive"]);
  const { bills } = await on("05-20", id);
  await payOff(bills[1]);
  // The cycle that ran out on 03-10 is drawn out to the day of the payment, and the third bill
  // follows on from there. The months between get none.
  expect(await on("05-20", id)).toMatchObject({
    status: "active",
    bill_queue: { cycle_start_date: "2026-05-20" },
    bills: { length: 3 },
  });

  // Taken at a terminal whose clock is a year ahead.
  const allocation = { id: 6, payment_id: 5, voucher_id: (await on("05-24", id)).bills[2]?.id, amount: 1180 };
  const voucher_payment = [{ ...allocation, created_at: "2027-05-24T05:00:00Z" }];
  await owner.call("POST payment", {
    id: 5,
    type: "payment_in",
    party_id: club.party.id,
    amount: 1180,
    voucher_payment,
  });
  // The false date moves no cycle. The renewal comes on 06-20, a month after the last one, as if
  // the payment bore the right day.
  expect(await on("06-20", id)).toMatchObject({ status: "active", bill_queue: { cycle_start_date: "2026-06-20" } });

  // Who is cancelled later was not active in between.
  expect((await on("06-24", id)).status).toBe("inactive");
  goTo("08-10");
  await owner.call(`DELETE subscriptions/subscription-cancell/${id}`);
  await desk.reconcile();
  // The chart counts whoever was active at some time from startDate to the end of July. The
  // suspension, not the cancellation on 08-10, has to end the count.
  const activeSince = async (startDate: string) =>
    dataOf(await desk.api.dashboardSubscriptionSummaryChart({ startDate, endDate: "2026-07-31" }))?.activeMembers;
  // The server suspended it in the first minute of the 24th.
  expect([await activeSince("2026-06-23"), await activeSince("2026-06-24")]).toEqual([1, 0]);
});

test("a cancellation outlasts payments and repeated pushes; an activation opens a cycle without a bill", async () => {
  const { owner, desk, club, on, payOff } = await openClubWithServer({ grace_period: "3" });
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  // The second request is sent once the first has been answered. Repeating it must change nothing.
  const twice = async (address: string) => [await owner.call(`${address}/${id}`), await owner.call(`${address}/${id}`)];
  const [first, renewal] = (await on("02-10", id)).bills;
  expect(await owner.call("GET subscription-count")).toEqual({
    subscription_counts: [{ product_id: club.gym.id, count: 1 }],
  });
  // On the day after the renewal it is no longer taken back, so both bills stay with the
  // membership.
  goTo("02-11");
  await twice("DELETE subscriptions/subscription-cancell");
  // The desk lowers the bill to 100 in its own records and queues the membership again as if it
  // were new. Neither may reach the books: the bill stays at 1180, and the membership stays
  // cancelled.
  await desk.write(async (tx) => {
    await tx.db("voucher").where("id", renewal?.id).update({ grand_total: 100, updated_at: "2026-02-11" });
    await tx.queue("subscription", id, "add");
  });
  await payOff({ id: Number(renewal?.id), grand_total: 100 });
  expect(await on("03-03", id)).toMatchObject({
    status: "cancelled",
    bill_queue: null,
    paid_amount: 100,
    bills: [{ id: first?.id }, { grand_total: 1180 }],
  });
  expect(await owner.call("GET subscription-count")).toEqual({ subscription_counts: [] });

  await twice("PUT subscriptions/subscription-activation");
  // The activation on 03-03 gives a month until 04-03. The renewal still lacks 1080, and its grace
  // now runs from the activation: active on 03-06, suspended on 03-07.
  expect(await on("03-06", id)).toMatchObject({
    status: "active",
    bill_queue: { cycle_end_date: "2026-04-03" },
    bills: { length: 2 },
  });
  expect((await on("03-07", id)).status).toBe("inactive");

  // The bill of a membership cannot be deleted; followBill puts it back. Deleting the membership
  // afterwards leaves both bills and their payments in the books.
  await owner.call(`DELETE voucher/${renewal?.id}`);
  await owner.call(`DELETE subscriptions/${id}`);
  await desk.reconcile();
  expect([await desk.db("subscription"), await desk.db("voucher").orderBy("id").pluck("paid_amount")]).toEqual([
    [],
    [1180, 100],
  ]);
});

test("the bill of a membership that nobody used is taken back, and refunds no more than was paid on it", async () => {
  const { owner, desk, club, on } = await openClubWithServer();
  // One was never paid and its month has passed; the other has 400 of 1180 paid and has not begun.
  // Neither was ever active, so cancelling takes back the first bill.
  const [wrong, partPaid] = [
    await sell(desk, saleOf(club)),
    await sell(desk, saleOf(club, { start_date: "2026-03-01" })),
  ];
  await desk.api.createPaymentSubscription({ voucher_id: partPaid.billId, amount: 400 });
  await on("02-20", wrong.id);
  for (const { id } of [wrong, partPaid]) {
    await owner.call(`DELETE subscriptions/subscription-cancell/${id}`);
    // With its bill taken back, the membership has nothing left to run on, so the activation is
    // refused as a conflict.
    expect((await owner.request(`PUT subscriptions/subscription-activation/${id}`)).status).toBe(409);
  }
  const vouchers = async () => {
    await desk.reconcile();
    return desk.db("voucher").orderBy("id").select("type", "voucher_date", "grand_total", "paid_amount");
  };
  const [bill, note] = [{ type: "sales_invoice" }, { type: "credit_note" }];
  const settled = [
    { ...bill, paid_amount: 1180 },
    { ...bill, paid_amount: 1180 },
    { ...note, paid_amount: 1180 },
  ];
  // Each note is set off against its bill. The first uses up its 1180; the second closes the 780
  // that were open and keeps 400, the money that can be refunded.
  expect(await vouchers()).toMatchObject([...settled, { ...note, paid_amount: 780 }]);
  // The bill counts as paid in full, but the membership shows only the 400 that came in as money.
  expect(await on("02-21", partPaid.id)).toMatchObject({ status: "cancelled", paid_amount: 400, bills: { length: 1 } });
  expect((await on("02-21", wrong.id)).last_paid_date).toBeNull();

  // A set-off is kept as a payment of 0. Deleting it would open the bill again while its credit
  // note stood, so the desk refuses.
  const setOff = await desk.db("payment").where("amount", 0).first("id");
  expect((await desk.api.deletePayment(setOff.id)).message).toMatch(/^This entry sets a credit note off/);

  const month = { startDate: "2026-01-01", endDate: "2026-02-28" };
  const dayBook = dataOf(await desk.api.getDayBookReport({ ...month, reportType: "" }));
  const sums = (field: "moneyIn" | "moneyOut") => dayBook.map((row) => row[field]).filter(Boolean);
  // Only the 400 appear as money. The set-offs of 1180 and 780 moved none, and must not show as
  // received or paid out.
  expect([sums("moneyIn"), sums("moneyOut")]).toEqual([[400, 400], []]);
  const summary = dataOf(await desk.api.dashboardSubscriptionSummaryChart(month));
  expect(summary).toMatchObject({ revenueOfSubscription: 400, totalAmount: 400 });
  expect((await desk.api.profitBlock(month)).data).toMatchObject({ salesAmount: 400, unpaidBills: 0, profit: 0 });
  // Both bills are credited in full, so nothing counts as billed, although 400 were received.
  expect(dataOf(await desk.api.getPackageSummary({ light: true }))).toMatchObject([{ total_revenue: 0 }]);
  expect(dataOf(await desk.api.getPlanSummary({ light: true }))).toMatchObject([{ revenue: 0 }]);
  await expectBooksToAgree(desk);

  // Earlier versions dated a bill ahead.
  desk.network.interfere = offline;
  // The sale is made offline so that the bill can be given its later date before the server first
  // sees it.
  const ahead = await sell(desk, saleOf(club, { start_date: "2026-04-01" }));
  await desk.pushed();
  await desk.db("voucher").where("id", ahead.billId).update({ voucher_date: "2026-04-01" });
  desk.network.interfere = undisturbed;
  await desk.reconcile();
  await owner.call(`DELETE subscriptions/subscription-cancell/${ahead.id}`);
  // The credit note takes the bill's date, 04-01, although it is made in February, so it does not
  // stand before the bill that it credits.
  expect((await vouchers()).at(-1)).toMatchObject({ ...note, voucher_date: "2026-04-01" });
});

test("a sale whose payment was deleted on its day is taken back too, but not by staff", async () => {
  const { server, owner, desk, club } = await openClubWithServer();
  const staff = await server.addUser(["subscription"]);
  // Each round ends with an unpaid bill whose payment was deleted. Cancelled by staff, the bill
  // stays open at 0 paid; cancelled by the owner, a credit note closes it with 1180.
  for (const [user, paid_amount] of [
    [staff, 0],
    [owner, 1180],
  ] as const) {
    const { id, billId } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
    await desk.reconcile();
    const { payment_id } = await desk.db("voucher_payment").where("voucher_id", billId).first("payment_id");
    await desk.api.deletePayment(payment_id);
    await desk.reconcile();
    await user.call(`DELETE subscriptions/subscription-cancell/${id}`);
    await desk.reconcile();
    expect(await desk.db("voucher").where("id", billId).first()).toMatchObject({ paid_amount });
  }
});

// With 10% cess the bill is 1000 + 180 + 100 = 1280. A note of 1280 leaves nothing to credit; one
// of 500 leaves 780 for the cancellation.
test.each([1280, 500])(
  "a cancellation credits only what a credit note of %i made by hand has left",
  async (credited) => {
    const { owner, desk, club } = await openClubWithServer();
    const { id, billId } = await sell(desk, saleOf(club, { start_date: "2026-02-01", line: { cess_rate: 10 } }));
    dataOf(await desk.api.createPaymentSubscription({ voucher_id: billId, amount: 300 }));
    dataOf(await desk.api.saveSalesOrder({ saleOrder: await creditNoteFor(desk, club.party.id, billId, credited) }));
    await desk.reconcile();
    await owner.call(`DELETE subscriptions/subscription-cancell/${id}`);
    await desk.reconcile();
    const notes = await desk.db("voucher").where("type", "credit_note");
    // However the credit is split, the notes add up to the bill. Of these 1280 only 980 close it,
    // as 300 were paid in money, and those 300 stay free for a refund.
    expect([sumMoney(notes.map((note) => note.grand_total)), sumMoney(notes.map((note) => note.paid_amount))]).toEqual([
      1280, 980,
    ]);
    // The parts of a note must add up to its total exactly. If 780 were split like the bill and
    // each part rounded by itself, 609.38 + 109.69 + 60.94 would give 780.01.
    for (const { taxable_value, tax_total, cess_total, grand_total } of notes) {
      expect(sumMoney([taxable_value, tax_total, cess_total])).toBe(grand_total);
    }
    expect(await desk.db("voucher").where("id", billId).first("is_paid")).toEqual({ is_paid: 1 });
    expect(dataOf(await desk.api.getPartyBalance(club.party.id))).toBe(-300);
    expect((await owner.request(`PUT subscriptions/subscription-activation/${id}`)).status).toBe(409);
    await expectBooksToAgree(desk);
  },
);

// A credit lowers what has to be paid: 1180 - 180 = 1000, so 1000 is enough and 999 is not. It
// starts nothing without money, nor once the month is over, and a refunded note no longer counts.
// `rest` is paid after the notes, `refunded` is paid out on them.
test.each([
  { paid: 1000, credited: [100, 80], day: "01-20", outcome: { status: "active", start_date: "2026-01-10" } },
  { paid: 999, credited: [180], day: "01-20", outcome: { status: "pending" } },
  { paid: 1000, credited: [180], day: "03-20", outcome: { status: "pending" } },
  { paid: 999, credited: [180], day: "03-20", rest: 1, outcome: { start_date: "2026-01-10", bills: { length: 2 } } },
  { paid: 0, credited: [1180], day: "01-20", outcome: { status: "pending" } },
  { paid: 100, credited: [590], day: "01-20", rest: 490, outcome: { status: "active" } },
  { paid: 590, credited: [590], day: "01-20", refunded: 590, outcome: { status: "pending" } },
  { paid: 500, credited: [1180], day: "01-20", refunded: 500, outcome: { status: "pending" } },
])("a first bill with $paid paid is credited $credited on $day", async (given) => {
  const { paid, credited, day, rest = 0, refunded = 0, outcome } = given;
  const { desk, club, on } = await openClubWithServer();
  const { id, billId } = await sell(desk, saleOf(club));
  // A payment of 0 is left out, so a case without money makes no payment at all.
  const pay = async (amount: number) =>
    amount && dataOf(await desk.api.createPaymentSubscription({ voucher_id: billId, amount }));
  await pay(paid);
  await on(day, id);
  for (const amount of credited) {
    const saleOrder = await creditNoteFor(desk, club.party.id, billId, amount);
    const note = dataOf(await desk.api.saveSalesOrder({ saleOrder }));
    // The server must have the note before the next step, so that each note is weighed against
    // what the earlier ones have left.
    await desk.reconcile();
    const refund = partyPayment(club.party.id, refunded, [[note.id, refunded]]);
    if (refunded) dataOf(await desk.api.createPaymentParty({ ...refund, type: "payment_out" }));
  }
  // The last payment gets a later time than the notes, so their order in time is plain.
  vi.setSystemTime(Date.now() + 1000);
  await pay(rest);
  // paid_amount counts money only, never the credits. The outcome is spread last, so its two bills
  // override the one that is expected otherwise.
  expect(await on(day, id)).toMatchObject({ paid_amount: paid + rest, bills: { length: 1 }, ...outcome });
});

test("a credit note lowers the bill that it names, for as long as it is neither refunded nor deleted", async () => {
  const { owner, desk, club, on } = await openClubWithServer({ grace_period: "3" });
  // Both bills lack 180 after their payments, so one note of 180 can settle either of them, but
  // not both.
  const sales = [await sell(desk, saleOf(club)), await sell(desk, saleOf(club))] as const;
  for (const { billId } of sales)
    dataOf(await desk.api.createPaymentSubscription({ voucher_id: billId, amount: 1000 }));
  const statuses = async (day: string) => [(await on(day, sales[0].id)).status, (await on(day, sales[1].id)).status];

  const order = await creditNoteFor(desk, club.party.id, sales[0].billId, 180);
  const { id } = dataOf(await desk.api.saveSalesOrder({ saleOrder: order }));
  expect(await statuses("01-20")).toEqual(["active", "pending"]);
  const { reference } = await creditNoteFor(desk, club.party.id, sales[1].billId, 180);
  // Pointing the note at the other bill takes it from the first, which falls back to 180 owed,
  // long after its days of grace.
  dataOf(await desk.api.editSalesOrder({ ...order, id, reference }));
  expect(await statuses("01-21")).toEqual(["inactive", "active"]);

  // The next look is four days later, when the three days of grace have passed for the bill that
  // lost its credit.
  dataOf(await desk.api.deleteSalesOrder(id));
  expect(await statuses("01-25")).toEqual(["inactive", "inactive"]);
  await owner.call(`POST restore/vouchers/${id}`);
  expect(await statuses("01-26")).toEqual(["inactive", "active"]);
  // Once the 180 are paid out, the note has nothing left to lower the bill with, just as if it
  // were deleted.
  const refund = partyPayment(club.party.id, 180, [[id, 180]]);
  dataOf(await desk.api.createPaymentParty({ ...refund, type: "payment_out" }));
  expect(await statuses("01-30")).toEqual(["inactive", "inactive"]);
});

test("a member whose renewal is waived by a credit note for all of it is not shut out", async () => {
  const { desk, club, on } = await openClubWithServer({ grace_period: "3" });
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  const { bills } = await on("02-10", id);
  const order = await creditNoteFor(desk, club.party.id, Number(bills[1]?.id), 1180);
  dataOf(await desk.api.saveSalesOrder({ saleOrder: order }));
  // The waived renewal counts as settled, so the next cycle is billed as usual. That third bill is
  // not waived and suspends the member after its own grace.
  expect(await on("03-10", id)).toMatchObject({ status: "active", bills: { length: 3 } });
  expect((await on("03-14", id)).status).toBe("inactive");
});

test("a renewal that an offline desk credits while another takes it back is announced as credited twice", async () => {
  const { owner, desk, club, on } = await openClubWithServer();
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  const [, renewal] = (await on("02-10", id)).bills;
  // Listening starts before the two credits, since only what is announced from here on is heard.
  const heard = await listenAs(owner);
  desk.network.interfere = offline;
  const saleOrder = await creditNoteFor(desk, club.party.id, Number(renewal?.id), 1180);
  dataOf(await desk.api.saveSalesOrder({ saleOrder }));
  // The server has not heard of the desk's note, so on the day of the renewal it takes the bill
  // back with a note of its own. The two meet when the desk reconciles.
  await owner.call(`DELETE subscriptions/subscription-cancell/${id}`);
  desk.network.interfere = undisturbed;
  await desk.reconcile();
  const doubled = { type: "voucher.doubled", id: renewal?.id, title: "Credited twice" };
  expect((await heard()).filter(({ title }) => title)).toMatchObject([doubled]);
});

test("money that was taken before the desk heard of a cancellation can be refunded", async () => {
  const { owner, desk, club } = await openClubWithServer();
  const { id, billId } = await sell(desk, saleOf(club));
  await desk.reconcile();
  desk.network.interfere = offline;
  await desk.api.createPaymentSubscription({ voucher_id: billId, amount: 1180 });
  await owner.call(`DELETE subscriptions/subscription-cancell/${id}`);
  desk.network.interfere = undisturbed;
  await desk.reconcile();
  await desk.reconcile();
  // Sorted by type, the credit note comes before the invoice. The late money pays the bill, so
  // none of the note is used, and all 1180 of it can be paid out.
  expect(await desk.db("voucher").orderBy("type").pluck("paid_amount")).toEqual([0, 1180]);
  expect(await desk.db("subscription").pluck("status")).toEqual(["cancelled"]);
});

test.each([
  "payment voucher note subscription",
  "voucher subscription payment note",
  "note subscription payment voucher",
])("a membership turns active when its records arrive as %s", async (order) => {
  const { server, desk, club, on, payOff } = await openClubWithServer();
  await desk.reconcile();
  await server.stop();
  const { id, billId } = await sell(desk, saleOf(club));
  // 1000 in money and a note of 180 settle the bill only together, so the membership can turn
  // active only after the last of the four records is in.
  const { payment } = await payOff({ id: billId, grand_total: 1000 });
  const saleOrder = await creditNoteFor(desk, club.party.id, billId, 180);
  const note = dataOf(await desk.api.saveSalesOrder({ saleOrder }));
  await desk.pushed();
  // The queue is emptied so that nothing goes out by itself in another order, and the desk's own
  // status is reset so that an active one can only come from the server.
  await desk.db("sync_queue").delete();
  await desk.db("subscription").update({ status: "pending", is_active: 0, paid_amount: 0 });
  await server.resume();
  const ids = { subscription: id, voucher: billId, payment: payment.id, note: note.id };
  // Each record is queued in a write of its own, in the order of the case. A note is a voucher too
  // and goes under that type.
  for (const name of order.split(" ") as (keyof typeof ids)[])
    await desk.write((tx) => tx.queue(name === "note" ? "voucher" : name, ids[name], "add"));
  expect(await on("01-11", id)).toMatchObject({
    status: "active",
    paid_amount: 1000,
    bills: [{ sync_status: "synced" }],
  });
});

test("a sale that arrives late is caught up, but only once it is paid and for a year at most", async () => {
  const { server, desk, club, on } = await openClubWithServer();
  await desk.reconcile();
  await server.stop();
  const honest = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  const unpaid = await sell(desk, saleOf(club));
  const backdated = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  await desk.pushed();
  // The third sale claims to have begun in 2000, with a cycle and a payment to match. All three
  // then claim to be active, which must not help the unpaid one.
  await desk.db("subscription").where("id", backdated.id).update({ start_date: "2000-01-10" });
  const cycle = { cycle_start_date: "2000-01-10", cycle_end_date: "2000-02-10", next_bill_date: "2000-02-10" };
  await desk.db("bill_queue").where("subscription_id", backdated.id).update(cycle);
  await desk.db("subscription").update({ status: "active", is_active: 1 });
  const entered = { created_at: "2000-01-10", updated_at: "2000-01-10" };
  await desk.db("voucher_payment").where("voucher_id", backdated.billId).update(entered);
  goTo("06-15");
  await server.resume();

  expect(await on("06-15", honest.id)).toMatchObject({ status: "active", bills: { length: 6 } });
  expect(await on("06-15", unpaid.id)).toMatchObject({ status: "pending", is_active: 0, bills: { length: 1 } });
  // More than 300 months have passed since the claimed start, but only 13 renewals join the first
  // bill.
  expect((await on("06-15", backdated.id)).bills).toHaveLength(14);
});

test("a membership begins when it was paid off, also if another desk took money before it heard of that", async () => {
  const { owner, desk, club, on } = await openClubWithServer();
  await desk.reconcile();
  // Vouchers and payments get no answer while the rest passes, so the server has the membership
  // without its bill and its money.
  desk.network.interfere = ({ address }, forward) => (/voucher|payment/.test(address) ? null : forward());
  const { id, billId } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  await desk.pushed();
  // This allocation names a bill that the server does not have yet. It is dated 03-14 and must not
  // become the day on which the membership began.
  const link = { id: 6, payment_id: 5, voucher_id: billId, amount: 100, created_at: "2026-03-14T05:00:00Z" };
  const payment = { id: 5, type: "payment_in", party_id: club.party.id, amount: 100, voucher_payment: [link] };
  goTo("03-14");
  await owner.call("POST payment", payment);
  desk.network.interfere = undisturbed;
  expect(await on("03-15", id)).toMatchObject({ status: "active", start_date: "2026-01-10", bills: { length: 3 } });
});

test("a plan of fixed length is billed for its own cycles, however late", async () => {
  const { server, desk, club } = await openClubWithServer({}, { expires_after: 3 });
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  await desk.reconcile();
  // This is 19 months after the sale. The plan's three cycles, from 01-10 to 04-10 of 2026, are
  // billed all the same, and none after them.
  vi.setSystemTime("2027-08-15T02:00:00+05:30");
  server.runBilling(server.tenantId);
  await desk.reconcile();
  expect(dataOf(await desk.api.getSubscriptionData({ id })).data).toMatchObject([
    { status: "inactive", subscription_voucher: { length: 3 }, bill_queue: { cycle_end_date: "2026-04-10" } },
  ]);
});

test("an edit counts from the next renewal on, and moves the start only before the first", async () => {
  const { server, owner, desk, club, on } = await openClubWithServer();
  const trainer_id = (await server.addUser([])).user.id;
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  await desk.reconcile();
  const edit = (choices: Parameters<typeof saleOf>[1]) =>
    owner.request(`PUT subscriptions/${id}`, saleOf(club, choices));
  const changes = { products: [club.plan, club.locker], notes: "Evenings", subscription_number: "M/7" };
  // The total of 1 that is sent along is ignored. The server works it out from the lines: 1000 +
  // 200 and 18% tax make 1416.
  await edit({ ...changes, start_date: "2026-01-20", trainer_id, grand_total: 1 });
  // From a terminal that has not heard of the first edit.
  const stale = { ...saleOf(club, { notes: "Mornings" }), changed_fields: ["notes"] };
  await owner.call(`PUT subscriptions/${id}`, stale);
  expect(await on("02-19", id)).toMatchObject({
    notes: "Mornings",
    subscription_number: "M/7",
    grand_total: 1416,
    member: { trainer_id },
    bills: [{ grand_total: 1180, voucher_date: "2026-01-10" }],
  });
  // The moved start makes 02-20 the end of the first cycle. The first bill keeps its 1180, and the
  // new terms apply from here on.
  expect((await on("02-20", id)).bills[1]?.grand_total).toBe(1416);
  const refusals: [Parameters<typeof edit>[0], number][] = [
    [{ start_date: "2026-01-25" }, 422],
    [{ products: [club.locker] }, 422],
    [{ products: [{ ...club.fee, sub_type: "plan" }] }, 404],
    [{ line: { tax_code: "MADE_UP" } }, 404],
    [{ line: { price: 1e9, quantity: 1e9 } }, 422],
    [{ line: { quantity: 0.5 } }, 422],
    [{ products: [club.plan, club.plan] }, 422],
    [{ trainer_id: 9 }, 404],
  ];
  for (const [choices, status] of refusals) {
    // The start sent with each try is the present one and the trainer is a valid new one, so only
    // the choice under test, spread last, can be refused.
    expect((await edit({ start_date: "2026-01-20", trainer_id: owner.user.id, ...choices })).status).toBe(status);
  }
  // A trainer is assigned before some of the checks, as for the start date. That the first trainer
  // is still there shows that a refused edit leaves nothing behind.
  expect(await on("02-20", id)).toMatchObject({ grand_total: 1416, member: { trainer_id } });
});

test("a moved start keeps the length of the cycle that was billed, whatever plan comes next", async () => {
  const { owner, desk, club, on } = await openClubWithServer();
  const subProduct = { name: "Yearly", sub_type: "plan", parent_product: club.gym.id, sale_price: 9000 };
  const plan = { interval: 1, interval_unit: "year" } as const;
  const yearly = dataOf(await desk.api.createSubscriptionProduct({ subProduct: { ...subProduct, plan } }));
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  await desk.reconcile();
  const moveTo = (start_date: string) =>
    owner.request(`PUT subscriptions/${id}`, saleOf(club, { products: [yearly], start_date }));
  // The clock stands at 01-10, so the day before is in the past. The second try moves the start
  // and the plan together.
  expect([(await moveTo("2026-01-09")).status, (await moveTo("2026-01-31")).status]).toEqual([422, 200]);
  // A month from 01-31 ends on 02-28, the last day of February. Measured by the yearly plan, the
  // first cycle would last until 2027 and no second bill would have come.
  expect(await on("02-28", id)).toMatchObject({
    bill_queue: { cycle_start_date: "2026-02-28", cycle_end_date: "2027-02-28" },
    bills: [{ grand_total: 1180 }, { grand_total: 9000 }],
  });
});

test("one membership that cannot be billed holds up no other, and is tried again", async () => {
  const { server, desk, club, on } = await openClubWithServer();
  const sale = saleOf(club, { paid_amount: 1180 });
  const [broken, sound] = [await sell(desk, sale), await sell(desk, sale)];
  await desk.reconcile();
  // The change is written into the server's books directly. No party has this id, so the renewal
  // fails.
  const moveTo = (party_id: number) =>
    server.withBooks(server.tenantId, (books) => books.save("subscription", { id: broken.id, party_id }));
  moveTo(404);
  const complaints = vi.spyOn(console, "error").mockImplementation(() => {});
  expect((await on("02-10", sound.id)).bills).toHaveLength(2);
  expect((await on("02-10", broken.id)).bills).toHaveLength(1);
  // The clock is sent to 02-10 twice, but the failure is reported once. The next attempt comes on
  // the following day.
  expect(complaints).toHaveBeenCalledOnce();
  moveTo(club.party.id);
  expect((await on("02-11", broken.id)).bills).toHaveLength(2);
});

test("a package goes and comes back with its children, and what a membership names stays", async () => {
  const { owner, desk, club } = await openClubWithServer();
  const catalogue = async () => {
    await desk.reconcile();
    return desk.db("catalog_product").where("queued_for_delete", 0).orderBy("id").pluck("name");
  };
  // The kit is deleted a day before the package. Restoring the package brings back only what went
  // with it, so the kit is missing from `whole`.
  await desk.api.deleteSubscriptionProduct({ id: club.kit.id });
  await desk.reconcile();
  goTo("01-11");
  await desk.api.deleteSubscriptionProduct({ id: club.gym.id });
  expect(await catalogue()).toEqual([]);
  const restore = ({ id }: { id: number }, body = {}) => owner.call(`POST catalog/restore/products/${id}`, body);
  await restore(club.gym);
  const whole = ["Gym", "Monthly", "Locker", "Joining"];
  expect(await catalogue()).toEqual(whole);

  await desk.api.deleteSubscriptionProduct({ id: club.gym.id });
  await desk.reconcile();
  await restore(club.gym, { without_children: true });
  expect(await catalogue()).toEqual(["Gym"]);
  for (const item of [club.plan, club.locker, club.fee]) await restore(item, { without_children: true });
  expect(await catalogue()).toEqual(whole);

  // The owner deletes on the server alone, so the desk can still sell the package to the member.
  const deleteElsewhere = async () => {
    await owner.call(`DELETE catalog/products/${club.gym.id}`);
    await owner.call(`DELETE subscriptions-members/member/${club.ravi.id}`);
  };
  await deleteElsewhere();
  const { id } = await sell(desk, saleOf(club));
  expect(await catalogue()).toEqual(whole);
  goTo("01-12");
  // Now a membership names both. The deletions are undone, and the desk gets the package with its
  // children and the member back.
  await deleteElsewhere();
  expect([await catalogue(), await desk.db("member").pluck("member_name")]).toEqual([whole, ["Ravi", "Uma"]]);

  // With the membership gone, nothing names the package any more. It can be deleted, then removed
  // for good, and is no longer listed as deleted.
  await owner.call(`DELETE subscriptions/${id}`);
  await owner.call(`DELETE catalog/products/${club.gym.id}`, { sent: "again" });
  await owner.call(`DELETE catalog/permanent-delete/products/${club.gym.id}`);
  expect([await catalogue(), await owner.call("GET catalog/deleted/products")]).toEqual([[], { data: [] }]);
});

test("what a membership names comes back with it, if that was deleted for good while it was sold", async () => {
  const { owner, desk, club, on } = await openClubWithServer();
  await desk.reconcile();
  desk.network.interfere = offline;
  await owner.call(`DELETE catalog/products/${club.gym.id}`);
  await owner.call(`DELETE catalog/permanent-delete/products/${club.gym.id}`);
  await owner.call(`DELETE subscriptions-members/member/${club.ravi.id}`);
  await owner.call(`DELETE subscriptions-members/member-force-delete/${club.ravi.id}`);
  // The desk is offline and knows nothing of the removal. Its sale of 1200 with tax, 1416, names
  // records that the server no longer has.
  const { id } = await sell(desk, saleOf(club, { products: [club.plan, club.locker], paid_amount: 1416 }));
  desk.network.interfere = undisturbed;
  expect(await on("02-10", id)).toMatchObject({
    member: { member_name: "Ravi", mobile: "9000000001", member_id: "M-Ravi" },
    bills: [{}, { grand_total: 1416, voucher_items: [{ product_name: "Monthly", hsn: 999723 }, {}] }],
  });
  const sold = await desk.db("catalog_product").where("queued_for_delete", 0).orderBy("id").pluck("name");
  // Only what was sold returns, with the package above it. The kit and the joining fee were not on
  // the sale and stay away.
  expect(sold).toEqual(["Gym", "Monthly", "Locker"]);
});

test("a package that staff may not delete comes back to their terminal whole", async () => {
  const { server, desk, club } = await openClubWithServer();
  await desk.reconcile();
  const staff = await server.addUser(["subscription"]);
  // The server is copied with another way to install a terminal, so that this one signs in as the
  // staff member.
  const counter = await connectTerminal({ ...server, installTerminal: () => server.installTerminal(staff) });
  await counter.api.deleteSubscriptionProduct({ id: club.gym.id });
  await counter.reconcile();
  expect(dataOf(await counter.api.getSubscriptionProducts())).toHaveLength(5);
});

test("after the server was put back, a billed cycle keeps its one bill and no number is given twice", async () => {
  const { server, desk, club, on } = await openClubWithServer();
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  await desk.reconcile();
  const restore = server.backUp();
  const invoice = () =>
    server.withBooks(server.tenantId, (books) =>
      writeVoucher(books, {
        type: "sales_invoice",
        partyId: club.party.id,
        lines: [{ product_id: club.kit.id, quantity: 1 }],
      }),
    );
  // The renewal and the invoice after it are made once the backup exists, and the desk fetches
  // them. After the restore it is the one that still has them.
  const [, issued] = (await on("02-10", id)).bills;
  invoice();
  await desk.reconcile();

  vi.setSystemTime(Date.now() + 60_000);
  await restore();
  invoice();
  // This terminal is set up only now and never saw the lost renewal, so the newest membership bill
  // that it finds is the twin made after the restore.
  const office = await connectTerminal(server);
  const twin = await office.db("voucher").where("is_subscription", 1).orderBy("id", "desc").first();
  expect(twin.id).toBeGreaterThan(Number(issued?.id));
  await office.api.createPaymentSubscription({ voucher_id: twin.id, amount: 500 });
  // The payment on the twin is handed in first, then the desk returns the lost renewal. The last
  // round lets the first terminal hear which of the two has stayed.
  for (const terminal of [office, desk, desk, office]) await terminal.reconcile();

  // The renewal with the lower id stays and takes over the 500 that were paid on its twin.
  expect((await on("02-11", id)).bills).toMatchObject([{}, { id: issued?.id, paid_amount: 500 }]);
  const numbers = await office.db("voucher").orderBy("id").pluck("voucher_number");
  // Beside the first bill there remain the renewal and two invoices. The restored server gives
  // neither of the numbers that it had lost to another voucher.
  expect(numbers.slice(1)).toEqual(["SI/CS2602101", "SI/CS2602102", "SI/CS2602103"]);
});

test("after the server was put back, no bill of its last run stands twice, and no terminal keeps a lost cancellation", async () => {
  const { server, owner, desk, club, on } = await openClubWithServer();
  const ids: number[] = [];
  for (let sales = 0; sales < 5; sales++) ids.push((await sell(desk, saleOf(club, { paid_amount: 1180 }))).id);
  const [id = 0] = ids;
  await desk.reconcile();
  const restoreSales = server.backUp();
  await on("02-10", id);
  vi.setSystemTime(Date.now() + 60_000);
  await restoreSales();
  await on("02-10", id);
  // Five first bills and five renewals. If the desk's renewals stood beside those of the second
  // run, there would be fifteen.
  expect(await desk.db("voucher").where("is_subscription", 1)).toHaveLength(10);

  const restoreRenewals = server.backUp();
  await owner.call(`DELETE subscriptions/subscription-cancell/${id}`);
  dataOf(await desk.api.subscriptionCancellation(id));
  await restoreRenewals();
  // The cancellation was made at the server and at the desk after the backup. The restored server
  // does not have it, and the desk must not carry it on.
  expect((await on("02-11", id)).status).toBe("active");
});
