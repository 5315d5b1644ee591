/*
 * Plays random seasons of selling, paying, cancelling and passing weeks on several tills, with a
 * bad network and one server restore, then checks that each membership week was billed once. Steps
 * are drawn from a seed while the file loads, and each season runs against a business of its own,
 * whose `told` record grows as users get answers. When records are lost, `forgetLost` trims that
 * record to the ids still held. At the end the books of a new terminal are compared with every
 * till and with `told`.
 */
import * as fc from "fast-check";
import type { Knex } from "knex";
import { afterEach, expect, test, vi } from "vitest";
import { writeSettings } from "#server/settings/settings.ts";
import { permissions } from "#shared/permissions.ts";
import { daysBetween, today } from "#shared/time/dates.ts";
import { subtractMoney } from "#shared/values/money.ts";
import { dataOf } from "#testing/backend.ts";
import { readBooks, unsettledWork } from "#testing/books.ts";
import { openClub, saleOf, sell } from "#testing/club.ts";
import { expectBooksToAgree } from "#testing/identities.ts";
import { losingTheAnswer, offline, undisturbed } from "#testing/network.ts";
import { type ConnectedTerminal, connectTerminal, startBusiness } from "#testing/terminal.ts";
import {
  type Business,
  backUpServer,
  expectNoNumberTwice,
  expectNoRepeats,
  type Held,
  settle,
  setUpTill,
  tillEvents,
  type Work,
} from "./tillEvents.ts";

const RUNS = Number(process.env.SYNC_RUNS ?? 3);
const SEED = Number(process.env.SYNC_SEED ?? 1);
const DAY_MS = 86_400_000;
/**
 * Given to the server's settings and to each sale alike; the final check counts on a renewal being
 * billed this many days ahead.
 */
const DUE_DAYS = 2;
const SHORT_COURSE = 3;

/** The server loses what happens between these two steps of each season. */
const [BACK_UP_AT, RESTORE_AT] = [25, 50];

afterEach(() => void vi.useRealTimers());

async function openBusiness() {
  // Only the date and the performance clock are faked, so the date moves when a step advances it,
  // while timeouts still run by themselves.
  vi.useFakeTimers({ now: Date.parse("2026-01-05T09:00:00+05:30"), toFake: ["Date", "performance"] });
  const server = await startBusiness();
  server.withBooks(server.tenantId, ({ db }) => writeSettings(db, { due_days: DUE_DAYS }));
  const desk = await connectTerminal(server);
  const tills: Business["tills"] = [desk, await connectTerminal(server)];
  const club = await openClub(desk);
  const weekly = async (code: string, expires_after: number) => {
    const plan = { interval: 1, interval_unit: "week", expires_after } as const;
    const subProduct = {
      name: code,
      code,
      sub_type: "plan",
      parent_product: club.gym.id,
      sale_price: 333,
      tax_code: "GST_18",
      plan,
    };
    return dataOf(await desk.api.createSubscriptionProduct({ subProduct }));
  };
  const plans = { open: await weekly("Weekly", 0), short: await weekly("Course", SHORT_COURSE) };
  for (const { reconcile } of tills) await reconcile();
  /** What the users were told: the payments taken, and the memberships that were paid at once and never cancelled. */
  const told = {
    taken: [] as { id: number; amount: number }[],
    steady: new Map<number, { start: string; most: number; paymentId: number }>(),
    /** The first bill of each membership. It may have arrived when the rest of the sale was lost. */
    firstBills: new Map<number, number>(),
    cutOff: new Set<number>(),
  };
  const users = [server.owner, await server.addUser([...permissions], "admin")];
  // A sale whose membership is gone may still have left its bill behind, so the bill's id moves to
  // `cutOff`. A membership also leaves `steady` when its first payment is gone, since its start
  // date then no longer holds.
  function forgetLost(held: Held) {
    told.taken = told.taken.filter(({ id }) => held.has(id));
    for (const [id, billId] of told.firstBills) if (!held.has(id)) told.cutOff.add(billId);
    for (const [id, { paymentId }] of told.steady) if (!held.has(id) || !held.has(paymentId)) told.steady.delete(id);
  }
  return { server, tills, users, copies: new Map(), forgetLost, club, plans, told };
}

type Club = Awaited<ReturnType<typeof openBusiness>>;

/**
 * Gives undefined for an empty list, as a remainder by 0 is NaN; callers must check.
 */
const nth = <Row>(rows: Row[], choice: number) => rows[choice % rows.length];

const actions: Record<string, (club: Club, desk: ConnectedTerminal, choice: number) => unknown> = {
  async sell({ club, plans, told }, desk, choice) {
    // The choice sets plan and payment independently: 4 sells a short course paid in full, 5 an
    // open plan on credit, since 5 % 3 is 2.
    const isShort = choice % 2 === 0;
    const sale = saleOf(club, {
      products: [isShort ? plans.short : plans.open, club.locker, club.fee],
      dueDays: DUE_DAYS,
    });
    const paid_amount = choice % 3 === 2 ? 0 : Number(sale.grand_total);
    const { id, billId } = await sell(desk, { ...sale, paid_amount });
    told.firstBills.set(id, billId);
    const [paymentId] = await desk.db("voucher_payment").where("voucher_id", billId).pluck("payment_id");
    if (!paymentId) return;
    told.taken.push({ id: paymentId, amount: paid_amount });
    told.steady.set(id, { start: today(), most: isShort ? SHORT_COURSE : Number.POSITIVE_INFINITY, paymentId });
  },
  async pay({ told }, { api, db }, choice) {
    const bill = nth(await db("voucher").where({ is_paid: 0, is_subscription: 1 }), choice);
    if (!bill) return;
    // Another user's payment at the sale may not have arrived yet. The membership then begins with this one.
    for (const [id, billId] of told.firstBills) if (billId === bill.id) told.steady.delete(id);
    const balance = subtractMoney(bill.grand_total, bill.paid_amount);
    // An odd choice clears the bill; an even one pays at most 100, so a balance of 250 leaves 150
    // for later.
    const amount = choice % 2 ? balance : Math.min(balance, 100);
    told.taken.push(dataOf(await api.createPaymentSubscription({ voucher_id: bill.id, amount })).payment);
  },
  async cancel({ server, told }, { api, db }, choice) {
    const id = nth(await db("subscription").pluck("id"), choice);
    // The server must agree first, by a direct call that the desk's network cannot spoil; a
    // refusal leaves the desk and `told` as they are.
    if (!id || (await server.owner.request(`DELETE subscriptions/subscription-cancell/${id}`)).status !== 200) return;
    told.steady.delete(id);
    await api.subscriptionCancellation(id);
  },
  async activate({ server }, { api, db }, choice) {
    // The membership does not return to `steady`: its weeks no longer run unbroken from the first
    // day.
    const id = nth(await db("subscription").where("status", "cancelled").pluck("id"), choice);
    if (!id || (await server.owner.request(`PUT subscriptions/subscription-activation/${id}`)).status !== 200) return;
    await api.subscriptionActivation({ subscriptionId: id, dueDays: DUE_DAYS });
  },
  passDays({ server }, _, choice) {
    vi.advanceTimersByTime((1 + (choice % 5)) * DAY_MS);
    server.runBilling(server.tenantId);
  },
  async restartServer({ server }, _, choice) {
    await server.stop();
    // Up to 15 days pass while the server is down, so two weekly cycles can fall due meanwhile.
    vi.advanceTimersByTime((choice % 16) * DAY_MS);
    await server.resume();
  },
  changeWeather: (_, { network }, choice) => {
    network.interfere = nth([losingTheAnswer, offline, undisturbed, undisturbed], choice) ?? offline;
  },
  reconcile: (_, desk) => desk.reconcile(),
};

/** A renewal that was taken back belongs to no membership any more. */
const NOT_TAKEN_BACK = `(subscription_id is not null or not exists
  (select 1 from voucher note where note.type = 'credit_note' and note.reference = v.voucher_number))`;

async function readMemberships(db: Knex) {
  const state = [
    "s.id",
    "status",
    "paid_amount",
    "last_paid_date",
    "expires_after",
    "cycle_start_date",
    "next_bill_date",
  ];
  return {
    memberships: await db("subscription as s")
      .leftJoin("bill_queue", "subscription_id", "s.id")
      .select(state)
      .orderBy("s.id"),
    bills: await db("voucher as v")
      .where("is_subscription", 1)
      .leftJoin("subscription_voucher", "voucher_id", "v.id")
      .whereRaw(NOT_TAKEN_BACK)
      .select(
        "v.id",
        "subscription_id",
        "v.voucher_number",
        db.raw("coalesce(metadata ->> 'cycle_start', voucher_date) as cycle"),
      )
      .orderBy("v.id"),
  };
}

/** Lets all become quiet, and holds the books against what the users were told. */
async function expectEveryCycleBilledOnce(business: Club) {
  const { server, tills, told } = business;
  await settle(business);
  // Billing runs after the settling and before a last reconcile, so renewals due by now exist and
  // have reached each till before the comparison.
  server.runBilling(server.tenantId);
  for (const { reconcile } of tills) await reconcile();

  const fresh = await connectTerminal(server);
  const [books, club] = [await readBooks(fresh.db), await readMemberships(fresh.db)];
  for (const { db } of tills)
    expect([await unsettledWork(db), await readBooks(db), await readMemberships(db)]).toEqual([[], books, club]);
  await expectBooksToAgree(fresh);
  // The server settles what was taken back by a payment of nothing.
  const payments = books.payments.filter(({ amount }) => amount > 0);
  // The lengths must match too, so a payment that was lost and one that was recorded twice both
  // fail here.
  expect(payments).toMatchObject(told.taken.toSorted((a, b) => a.id - b.id).map(({ id, amount }) => ({ id, amount })));
  await expectNoNumberTwice(fresh);
  const bills = club.bills.filter(({ id }) => !told.cutOff.has(id));
  expectNoRepeats(bills.map((bill) => `${bill.subscription_id} ${bill.cycle}`));
  expect(bills.filter((bill) => !bill.subscription_id)).toEqual([]);

  for (const [id, { start, most }] of told.steady) {
    const age = daysBetween(start, today());
    const weeks = club.bills
      .filter((bill) => bill.subscription_id === id)
      .map((bill) => daysBetween(start, bill.cycle) / 7)
      .toSorted((a, b) => a - b);
    // A bill exists for week n from day 7n - 2. At age 12 that is floor((12 + 2) / 7) + 1 = 3
    // bills, for weeks 0, 1 and 2, and a short course stops there.
    expect(weeks).toEqual([...Array(Math.min(Math.floor((age + DUE_DAYS) / 7) + 1, most)).keys()]);
    // Three weeks are 21 days: on day 20 the course is still active, on day 21 it has ended.
    expect(club.memberships.find((row) => row.id === id).status).toBe(age >= most * 7 ? "inactive" : "active");
  }
  return books;
}

/**
 * Names listed twice come up more often. The 60 places divide evenly among two to six tills.
 */
const step = fc.tuple(
  fc.constantFrom(...Object.keys(actions), ...Object.keys(tillEvents), "sell", "pay", "passDays", "reconcile"),
  fc.nat(59),
  fc.nat(100),
);
/**
 * Drawn before the tests are declared, so that each season becomes a test of its own; at least 60
 * steps guarantee that both the backup and the restore are reached.
 */
const seasons = await fc.sample(fc.array(step, { minLength: 60, maxLength: 80 }), { seed: SEED, numRuns: RUNS });

test.each(seasons.map((steps, index) => ({ steps, number: index + 1 })))(
  `a club on a bad network bills every cycle once (seed ${SEED}, season $number)`,
  async ({ steps }) => {
    const business = await openBusiness();
    let restore = async () => {};
    for (const [index, [action, place, choice]] of steps.entries()) {
      vi.advanceTimersByTime(1000);
      // All that a desk does in the course of an event is to take money.
      const work: Work = (_, till) => actions.pay?.(business, till, choice);
      if (index === BACK_UP_AT) {
        // Two tills are set up and sales are tried right after the copy, so the restored server
        // lacks work whatever chance brings.
        restore = backUpServer(business);
        for (const _ of Array(2)) await setUpTill(business, (_, till) => actions.sell?.(business, till, choice));
        await actions.sell?.(business, business.tills[0], choice);
        await business.tills[0].reconcile();
      }
      if (index === RESTORE_AT) await restore();
      const desk = business.tills[place % business.tills.length] ?? business.tills[0];
      await actions[action]?.(business, desk, choice);
      await tillEvents[action]?.(business, desk, work);
    }
    await expectEveryCycleBilledOnce(business);
  },
  120_000,
);
