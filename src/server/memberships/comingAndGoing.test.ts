/*
 * Takes a sold membership through leaving, coming back and late payments on a moved clock, and
 * checks what its party owes after each step. Desks sell and take money, while the owner or staff
 * cancel and activate by calls straight to the server; `on` goes to a day and gives the membership
 * with its bills. A desk has to reconcile after such a call, or its balance could still be the old
 * one. A month costs 1180.
 */
import { afterEach, expect, test, vi } from "vitest";
import { owedAfterLeaving } from "#shared/memberships/leaving.ts";
import { subtractMoney } from "#shared/values/money.ts";
import { dataOf } from "#testing/backend.ts";
import { saleOf, sell } from "#testing/club.ts";
import { goTo, openClubWithServer } from "#testing/clubServer.ts";
import { expectBooksToAgree } from "#testing/identities.ts";
import { offline, undisturbed } from "#testing/network.ts";
import { connectTerminal } from "#testing/terminal.ts";
import { partyPayment } from "#testing/vouchers.ts";

afterEach(() => {
  vi.useRealTimers();
});

// `paid` is taken at the sale. A part payment lets a member train, so 1180 - 400 = 780 stays owed,
// while one who never paid owes nothing. On 02-10 the renewal of that day is taken back; on 02-11
// it stands, and 1180 is due.
test.each([
  { who: "trains on a part payment", paid: 400, day: "01-10", owed: 780 },
  { who: "has paid a part ahead", paid: 400, start_date: "2026-02-01", day: "01-20", owed: 0, refund: 400 },
  { who: "never paid", paid: 0, day: "03-20", owed: 0 },
  { who: "never paid for a course that is over", expires_after: 1, paid: 0, day: "03-20", owed: 0 },
  { who: "has paid a part of a course that is over", expires_after: 1, paid: 400, day: "03-20", owed: 780 },
  { who: "goes as the next month begins", paid: 1180, day: "02-10", owed: 0 },
  { who: "goes a day later", paid: 1180, day: "02-11", owed: 1180 },
])("whoever $who owes what the question said before", async (given) => {
  const { paid, day, owed, refund = 0, expires_after = 0, start_date = "2026-01-10" } = given;
  const { owner, desk, club, on } = await openClubWithServer({}, { expires_after });
  const { id } = await sell(desk, saleOf(club, { start_date, paid_amount: paid }));
  expect(owedAfterLeaving(await on(day, id), true)).toBe(owed);
  await owner.call(`DELETE subscriptions/subscription-cancell/${id}`);
  await desk.reconcile();
  // A positive balance is what the party owes. Money paid for a month that never began turns it
  // round: 0 - 400 = -400.
  expect(dataOf(await desk.api.getPartyBalance(club.party.id))).toBe(owed - refund);
  await expectBooksToAgree(desk);
});

type Club = Awaited<ReturnType<typeof openClubWithServer>>;

/** The ledger, the dashboard and the Package Summary all say that the one party owes this much of what was billed. */
async function expectOwed({ desk, club }: Club, owed: number): Promise<void> {
  const { pendingAmount, revenueOfSubscription } = dataOf(await desk.api.dashboardSubscriptionSummaryChart());
  const [gym] = dataOf(await desk.api.getPackageSummary({ light: true }));
  // With the first bill paid and a renewal open, 2360 billed less 1180 received leaves 1180.
  // Compared as one object, a failure shows all three figures.
  expect({
    balance: dataOf(await desk.api.getPartyBalance(club.party.id)),
    pending: pendingAmount,
    unpaid: subtractMoney(Number(gym?.total_revenue), revenueOfSubscription),
  }).toEqual({ balance: owed, pending: owed, unpaid: owed });
  await expectBooksToAgree(desk);
}

test.each([
  { day: "02-10", dueDays: 0 },
  { day: "02-05", dueDays: 5 },
])("a renewal of $day is taken back from whoever leaves on that day, and billed anew after a slip", async (given) => {
  const { day, dueDays } = given;
  const business = await openClubWithServer({ due_days: String(dueDays) });
  const { server, owner, desk, club, on, payOff } = business;
  const staff = await server.addUser(["subscription"]);
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180, dueDays }));
  // The sale has to be on the server before the backup, and the renewal must come after it, so
  // that the restore below loses the renewal but not the sale.
  await desk.reconcile();
  const restore = server.backUp();
  expect((await on(day, id)).bills).toHaveLength(2);

  await staff.call(`DELETE subscriptions/subscription-cancell/${id}`);
  expect(await on(day, id)).toMatchObject({ status: "cancelled", bills: { length: 1 } });
  await expectOwed(business, 0);

  await owner.call(`PUT subscriptions/subscription-activation/${id}`);
  expect(await on(day, id)).toMatchObject({
    status: "active",
    bill_queue: { cycle_start_date: "2026-02-10" },
    bills: { length: 2 },
  });
  await expectOwed(business, 1180);

  const renewal = await desk.db("voucher").where("is_subscription", 1).orderBy("id", "desc").first();
  // payOff pays the grand total that it is given, so a copy with 100 makes a part payment. That
  // money keeps the renewal from being taken back, and 1080 stays owed.
  await payOff({ ...renewal, grand_total: 100 });
  await desk.reconcile();
  await staff.call(`DELETE subscriptions/subscription-cancell/${id}`);
  expect((await on(day, id)).bills).toHaveLength(2);
  await expectOwed(business, 1080);

  vi.setSystemTime(Date.now() + 60_000);
  await restore();
  // A restored server can bill the cycle of 02-10 a second time. Of two renewals for one cycle,
  // linkRenewal keeps the one with the lower id, here the one that the desk still has.
  expect((await on(day, id)).bills).toMatchObject([{}, { id: renewal.id, paid_amount: 100 }]);
  await expectOwed(business, 1080);
});

test.each([
  { arrival: "before the cycle is billed anew", isLate: false, refunded: 0, status: "active" },
  { arrival: "after that", isLate: true, refunded: 0, status: "active" },
  { arrival: "and is refunded", isLate: false, refunded: 1180, status: "inactive" },
])("money that an offline desk took on a renewal that is taken back by a slip arrives $arrival", async (given) => {
  const { isLate, refunded, status } = given;
  // The three days of grace after 02-10 are over on 02-20, so the status then tells whether the
  // money still counts for the renewal.
  const { server, owner, desk, club, on } = await openClubWithServer({ grace_period: "3" });
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  const [, renewal] = (await on("02-10", id)).bills;
  const away = await connectTerminal(server);
  away.network.interfere = offline;
  dataOf(await away.api.createPaymentSubscription({ voucher_id: Number(renewal?.id), amount: 1180 }));
  await owner.call(`DELETE subscriptions/subscription-cancell/${id}`);
  const arrive = async () => {
    away.network.interfere = undisturbed;
    await away.reconcile();
  };
  if (!isLate) await arrive();
  await desk.reconcile();
  // Taking a renewal back leaves a credit note, also while the money is still at the other
  // terminal, so there is an id to read in each of the three cases.
  const note = await desk.db("voucher").where("type", "credit_note").first();
  const refund = partyPayment(club.party.id, refunded, [[note.id, refunded]]);
  if (refunded) dataOf(await desk.api.createPaymentParty({ ...refund, type: "payment_out" }));
  await desk.reconcile();
  await owner.call(`PUT subscriptions/subscription-activation/${id}`);
  await on("02-10", id);
  if (isLate) await arrive();
  expect(await on("02-20", id)).toMatchObject({ status, bills: [{}, { paid_amount: 1180 - refunded }] });
  expect(dataOf(await desk.api.getPartyBalance(club.party.id))).toBe(refunded);
  await expectBooksToAgree(desk);
});

test("whoever comes back after a suspension pays for a whole cycle from that day on, or leaves again", async () => {
  const business = await openClubWithServer({ grace_period: "3" });
  const { owner, desk, club, on, payOff } = business;
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  await on("02-10", id);
  const { status, bills } = await on("03-30", id);
  expect([status, bills.length]).toEqual(["inactive", 2]);
  goTo("05-20");
  // Paying the old renewal draws its cycle out to 05-20, where the next bill falls due. The third
  // bill then opens a whole cycle, and the weeks in between are not charged.
  await payOff(bills[1]);
  const cycle = { cycle_start_date: "2026-05-20", cycle_end_date: "2026-06-20" };
  const back = { status: "active", bill_queue: cycle, bills: { length: 3 } };
  expect(await on("05-20", id)).toMatchObject(back);
  await expectOwed(business, 1180);

  await owner.call(`DELETE subscriptions/subscription-cancell/${id}`);
  expect((await on("05-20", id)).bills).toHaveLength(2);
  await expectOwed(business, 0);
  await owner.call(`PUT subscriptions/subscription-activation/${id}`);
  expect(await on("05-20", id)).toMatchObject(back);
  await expectOwed(business, 1180);
});
