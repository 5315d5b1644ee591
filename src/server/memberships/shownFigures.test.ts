/*
 * Plays random histories of three memberships and checks after each step that the screens and
 * reports agree with the voucher table. A step does one action at the desk or as the owner, moves
 * the clock, runs the billing and reconciles the desk. The unpaid invoices, summed straight from
 * the table, are the yardstick for the dashboard, the list and the ledger. The Bills Report is
 * read before the clock moves, since it has to foretell the bills that the run then raises.
 */
import * as fc from "fast-check";
import { afterEach, expect, test, vi } from "vitest";
import { unpackRows } from "#shared/bridge/packedRows.ts";
import { addDays, localDay, today } from "#shared/time/dates.ts";
import { subtractMoney, sumMoney, toPaise } from "#shared/values/money.ts";
import { dataOf } from "#testing/backend.ts";
import { saleOf, sell } from "#testing/club.ts";
import { goTo, openClubWithServer } from "#testing/clubServer.ts";
import { cases } from "#testing/properties.ts";
import { getPaymentTag } from "#ui/memberships/list/dueState.ts";

// The steps move a mocked clock, which would otherwise stay in force for the next test.
afterEach(() => {
  vi.useRealTimers();
});

const actions = ["pay", "payPart", "dearer", "cancel", "reactivate", "wait"] as const;
const step = fc.record({
  days: fc.integer({ min: 4, max: 16 }),
  of: fc.nat({ max: 2 }),
  action: fc.constantFrom(...actions),
});

/**
 * Maps the tag in the membership list to the wording of the Active Members report, which has one
 * word for both a partly paid and an unpaid bill.
 */
const reported = { Paid: "paid", Overdue: "post due", Partial: "pre due", Unpaid: "pre due" };

test("dashboard, membership list, Bills Report, Active Members and ledgers say the same of the same members", async () => {
  const property = fc.asyncProperty(fc.array(step, { minLength: 10, maxLength: 10 }), async (steps) => {
    const { server, owner, desk, club } = await openClubWithServer();
    const { api, db } = desk;
    const join = async (member_name: string) =>
      dataOf(await api.createMember({ member: { member_name, mobile: "9000000003", member_id: member_name } })).id;
    const products = [club.plan, club.locker];
    const item_discount = 7;
    // The order matters: `ids`, `sales` and `nameOf` are matched by position, and a step picks its
    // membership by that index.
    const sales = [
      saleOf(club, { products: [...products, club.kit], line: { item_discount }, isRounded: true }),
      saleOf(club, { products, line: { item_discount }, future_discount: true, member_id: await join("Asha") }),
      saleOf(club, {
        products,
        groupPercent: 12.5,
        member_id: null,
        group_members: [club.uma.id, await join("Bala"), await join("Chitra")],
      }),
    ];
    const ids: number[] = [];
    for (const sale of sales) ids.push((await sell(desk, sale)).id);
    await desk.reconcile();

    // Sorted by id, so that bills raised later stand at the end, where the slice below looks for
    // them.
    const billsOf = async (id: number) => {
      const [membership] = dataOf(await api.getSubscriptionData({ id })).data;
      return membership?.subscription_voucher.toSorted((a, b) => a.id - b.id) ?? [];
    };
    // Looked up with `includes` on the text, so a row under the name of Uma, Bala or Chitra counts
    // for the group.
    const nameOf = ["Ravi", "Asha", "Uma Bala Chitra"];
    const nextBills = async () => {
      const rows = dataOf(await api.getUpcomingBillsReport({}));
      return nameOf.map((names) =>
        sumMoney(rows.filter((row) => names.includes(row.member_name)).map((row) => row.amount_due)),
      );
    };

    const act: Record<(typeof actions)[number], (id: number, sale: (typeof sales)[number]) => Promise<unknown>> = {
      pay: async (id) => {
        const open = (await billsOf(id)).find((bill) => toPaise(bill.paid_amount) < toPaise(bill.grand_total));
        const amount = open && subtractMoney(open.grand_total, open.paid_amount);
        if (open) dataOf(await api.createPaymentSubscription({ voucher_id: open.id, amount }));
      },
      payPart: async (id) => {
        const bill = (await billsOf(id)).find(({ paid_amount }) => !paid_amount);
        if (bill) dataOf(await api.createPaymentSubscription({ voucher_id: bill.id, amount: 100 }));
      },
      // Starts from the items as they were sold, so a second raise sets the same price again
      // instead of adding another 333.
      dearer: (id, { subscription_items }) =>
        owner.request(`PUT subscriptions/${id}`, {
          subscription_items: subscription_items.map((item) => ({ ...item, price: Number(item.price) + 333 })),
        }),
      cancel: (id) => owner.request(`DELETE subscriptions/subscription-cancell/${id}`),
      reactivate: (id) => owner.request(`PUT subscriptions/subscription-activation/${id}`),
      wait: async () => undefined,
    };

    // A fixed first step pays the first membership, so each history begins with a paid one.
    for (const { days, of, action } of [{ days: 1, of: 0, action: "pay" as const }, ...steps]) {
      await act[action](Number(ids[of]), sales[of] as (typeof sales)[number]);
      await desk.reconcile();
      // Both are read before the clock moves: the forecast, and the bills that do not count as
      // new.
      const [expected, before] = [await nextBills(), await Promise.all(ids.map(billsOf))];
      // `slice(5)` cuts the year off, as `goTo` takes a month and a day. Ten steps of at most 16
      // days and the first one add up to 161 days.
      goTo(addDays(today(), days).slice(5));
      server.runBilling(server.tenantId);
      await desk.reconcile();

      const all = await Promise.all(ids.map(billsOf));
      for (const [at, bills] of all.entries()) {
        // The forecast has to take in the action just done, such as a dearer price.
        for (const bill of bills.slice(before[at]?.length)) expect(bill.grand_total).toBe(expected[at]);
      }
      const open = async (type: string) => {
        const vouchers = await db("voucher").where({ type });
        return sumMoney(vouchers.map((voucher) => voucher.grand_total - voucher.paid_amount));
      };
      const unpaid = await open("sales_invoice");
      const metrics = dataOf(await api.getMetrics({ scope: "subscription" }));
      // Also narrows the type, so that the fields below can be read.
      if (metrics.scope !== "subscription") throw new Error("These are other figures");
      const { current, collection } = metrics;
      expect(current.renewalsDueAmount).toBe(unpaid);
      expect(dataOf(await api.getPartyBalance(club.party.id))).toBe(
        // What was paid on a bill that has been taken back is to be refunded.
        subtractMoney(unpaid, await open("credit_note")),
      );

      const bounds = { startDate: today(), endDate: today() };
      const dashboard = dataOf(await api.dashboardSubscriptionSummaryChart(bounds));
      expect(dashboard).toMatchObject({
        totalAmountForCurrentMonth: collection.month.expected.amount,
        totalPaidAmountForCurrentMonth: collection.month.collected.amount,
      });
      const list = unpackRows(dataOf(await api.getMembershipRows({})));
      expect(sumMoney(list.map(({ balance }) => balance))).toBe(unpaid);
      // The report is asked for today alone, so a membership that starts later is left out.
      const active = list.filter((row) => row.status === "active" && localDay(row.start_date) <= today());
      const report = dataOf(
        await api.getActiveMembersSummary({ start_date: today(), end_date: today(), active_status: "active" }),
      );
      const lines = Object.values(report.grouped_members).flat();
      // Compared as sets, because several lines may belong to one membership.
      expect(new Set(lines.map((line) => line.subscription_id))).toEqual(new Set(active.map(({ id }) => id)));
      expect(dashboard?.activeMembers).toBeGreaterThanOrEqual(active.length);
      for (const line of lines) {
        const row = list.find(({ id }) => id === line.subscription_id);
        expect(row && reported[getPaymentTag(row).value]).toBe(line.last_paid_status);
      }
    }
  });
  // `endOnFailure` stops at the first failing history without shrinking it, which would replay
  // whole histories.
  await fc.assert(property, { ...cases(2), endOnFailure: true });
});
