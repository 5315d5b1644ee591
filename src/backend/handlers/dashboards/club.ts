/** The club edition's dashboard. */

import type { Knex } from "knex";
import { FormatResponse } from "#shared/bridge/envelope.ts";
import { isDay, localDay, today } from "#shared/time/dates.ts";
import { boundedDays, type DayRange, getPreviousRange } from "#shared/time/periods.ts";
import { subtractMoney } from "#shared/values/money.ts";
import type { Backend } from "../../context.ts";
import { localDaySql, onLocalDays } from "../../db/localDays.ts";
import { ranBetween } from "../../db/memberships.ts";
import { rejectingOperation } from "../frame/operation.ts";
import { singleDay } from "../frame/queries/periods.ts";
import { isWithCustomer, paymentDate, payments, voucherFields, vouchers } from "../frame/queries/sources.ts";
import {
  count,
  countDistinct,
  countWhere,
  moneySum,
  selectRows,
  selectTotal,
  selectTotals,
  sql,
} from "../frame/queries/sql.ts";
import { billsDueIn, membershipBills, thisMonth } from "../memberships/collection.ts";

type DashboardDate = string | number | Date | null;

interface DashboardBounds {
  startDate?: DashboardDate;
  endDate?: DashboardDate;
}

/**
 * The first group is the day alone; a time and a zone may follow. The pattern checks digits and
 * not values, so 2026-02-30 still matches.
 */
const DATE_TEXT = /^(\d{4}-\d{2}-\d{2})([ T]\d{2}:\d{2}(:\d{2}(\.\d+)?)?(Z|[+-]\d{2}:\d{2})?)?$/;

/** A bound as text, or the empty text unless it is an instant or wholly an ISO date. */
function parseDashboardDate(date: DashboardDate | undefined): string {
  if (typeof date === "number" || date instanceof Date) return localDay(date);
  // Anything that is not text, or does not match, leaves both parts empty. For 2026-12-10 09:00:00
  // the bound is the whole text and the day is 2026-12-10.
  const [bound = "", day = ""] = (typeof date === "string" && DATE_TEXT.exec(date.trim())) || [];
  // The first check turns away days such as 2026-02-30; the second makes sure that the whole
  // bound, with its time, yields a local day.
  return isDay(day) && localDay(bound) ? bound : "";
}

/**
 * Places bills by their voucher date, whereas the figures built on billsDueIn go by when a bill is
 * due.
 */
const bills = (db: Knex, days: DayRange | null = null) =>
  membershipBills(db).modify(onLocalDays("v.voucher_date", days));

const unpaidBillsDue = (db: Knex, days: DayRange | null) =>
  billsDueIn(db, days).whereRaw(`${voucherFields.unpaid} > 0`);

/**
 * The column decides which event is counted: the same table serves for created, activated and
 * cancelled subscriptions.
 */
const subscriptions = (db: Knex, dateColumn: string, days: DayRange | null) =>
  db("subscription").modify(onLocalDays(dateColumn, days));

const paidSum = moneySum(voucherFields.received);
const activeCount = countWhere("is_active = 1");
const inactiveCount = countWhere("is_active = 0");

/**
 * Called once for the range and once for the one before it, so both sides follow the same rules. A
 * party that takes out two subscriptions in the range adds 2 to newMembers but 1 to totalSignUps.
 */
async function membershipFigures(db: Knex, days: DayRange | null) {
  return {
    revenue: await selectTotal(bills(db, days), paidSum),
    activeMembers: await selectTotal(db("subscription as s").modify(ranBetween(days?.firstDay, days?.lastDay)), count),
    ...(await selectTotals(subscriptions(db, "created_at", days), {
      newMembers: count,
      totalSignUps: countDistinct("party_id"),
    })),
  };
}

/** Of the calendar month, whatever the period. */
async function monthFigures(db: Knex) {
  const month = thisMonth();
  const dated = (column: string) => subscriptions(db, column, month);
  // Both sums come from one query over the same bills, so the pending amount and the paid share
  // always fit together.
  const { expected, collected } = await selectTotals(billsDueIn(db, month), {
    expected: moneySum(voucherFields.charged),
    collected: paidSum,
  });
  // With 2000 expected and 1250 collected, 750 is pending and paidPercentage is 0.625, a fraction
  // and not a number out of 100. With nothing expected it is 0, which avoids dividing by zero.
  return {
    ...(await selectTotals(dated("created_at"), {
      totalActivationForcurrentMonth: count,
      totalActivation: activeCount,
      totalDeactivation: inactiveCount,
    })),
    reactivation: await selectTotal(dated("activated_at"), count),
    totalCancellation: await selectTotal(dated("cancelled_at"), count),
    totalAmountForCurrentMonth: expected,
    totalPaidAmountForCurrentMonth: collected,
    pendingAmount: subtractMoney(expected, collected),
    paidPercentage: expected === 0 ? 0 : collected / expected,
  };
}

function dailySeries(db: Knex, days: DayRange | null) {
  const group_day = sql<string>(localDaySql("created_at"));
  // Rows are grouped by the day of creation, so this counts the subscriptions whose other event
  // fell on that same day. One created on the 9th and cancelled on the 10th adds to neither day's
  // cancellations.
  const onSameDay = (column: string) => countWhere(`${localDaySql(column)} = ${group_day}`);
  return selectRows(subscriptions(db, "created_at", days).groupBy("group_day").orderBy("group_day"), {
    group_day,
    totalCount: count,
    totalAmount: moneySum("grand_total"),
    totalActivation: activeCount,
    totalDeactivation: inactiveCount,
    totalReactivation: onSameDay("activated_at"),
    totalCancellation: onSameDay("cancelled_at"),
    totalSignups: countDistinct("party_id"),
  });
}

/**
 * Takes days that are already checked; dashboardSubscriptionSummaryChart has to parse and compare
 * the bounds first.
 */
const subscriptionSummary = rejectingOperation({
  success: "Successfully get Subscription summary",
  failure: "Error while fetching Subscription summary chart",
  async run(days: DayRange | null, { db }) {
    // Revenue is taken out of the spread because it is answered under two other names below.
    const { revenue, ...members } = await membershipFigures(db, days);
    // Without a range this stays null, and the figures of the previous period become 0.
    const previous = days && (await membershipFigures(db, getPreviousRange(days)));
    // What is due or paid today follows the current day, not the chosen range.
    const thisDay = singleDay(today());
    const dueToday = await selectTotal(unpaidBillsDue(db, thisDay), count);
    const enquiries = db("enquiry").where("queued_for_delete", 0).modify(onLocalDays("created_at", days));
    // Several groups of figures are spread into one object, where a later key replaces an earlier
    // one. A new figure therefore needs a name that no other group uses.
    return {
      ...members,
      revenueOfSubscription: revenue,
      totalSubRevenue: revenue,
      previousRevenue: previous?.revenue ?? 0,
      activeMembersLastMonth: previous?.activeMembers ?? 0,
      totalActivationForPreviousPeriod: previous?.newMembers ?? 0,
      renewalsWorth: await selectTotal(unpaidBillsDue(db, days), moneySum(voucherFields.unpaid)),
      dueToday,
      renewableDue: dueToday,
      ...(await selectTotals(vouchers(db, ["sales_invoice"], days), {
        totalAmount: paidSum,
        totalPaidCount: countWhere(`${voucherFields.received} > 0`),
      })),
      ...(await monthFigures(db)),
      todayPaymentAmount: await selectTotal(
        payments(db).modify(onLocalDays(paymentDate, thisDay)),
        moneySum("m.amount"),
      ),
      enquiryCount: await selectTotal(enquiries, count),
      subscriptionSummary: await dailySeries(db, days),
    };
  },
});

/** Bad dates are answered; any other failure fails the request. */
export async function dashboardSubscriptionSummaryChart(bounds: DashboardBounds | undefined, backend: Backend) {
  const { startDate, endDate } = bounds ?? {};
  const days = boundedDays({ startDate: parseDashboardDate(startDate), endDate: parseDashboardDate(endDate) });
  // No dates at all means no range, which is allowed. A single date, or one that parsed to empty
  // text, leaves days null and is refused here.
  if (!days && (startDate || endDate)) {
    return FormatResponse(false, "A valid dashboard startDate and endDate are required", null);
  }
  // Both dates are valid by now, so only their order can be wrong; equal days pass as a range of
  // one day.
  if (days && days.firstDay > days.lastDay) {
    return FormatResponse(false, "Dashboard startDate cannot be after endDate", null);
  }
  return subscriptionSummary(days, backend);
}

export const getTodayDasboardSubscriptionDetails = rejectingOperation({
  success: "Successfully fetch Today subscription",
  failure: "Error while fetching Today Subscription Details",
  async run(_: unknown, { db }) {
    const thisDay = singleDay(today());
    // Used as a subquery of ids, so a subscription queued more than once for today still adds its
    // total once.
    const renewing = db("bill_queue").select("subscription_id").modify(onLocalDays("next_bill_date", thisDay));
    // Payments out are subtracted, so 300 received and 50 refunded make 250. The customer filter
    // keeps payments to suppliers out of that sum.
    return {
      total_signups_today: await selectTotal(
        payments(db).whereRaw(isWithCustomer).modify(onLocalDays(paymentDate, thisDay)),
        moneySum("iif(m.type = 'payment_out', -m.amount, m.amount)"),
      ),
      total_renewals_today: await selectTotal(db("subscription").whereIn("id", renewing), moneySum("grand_total")),
      total_activation: await selectTotal(subscriptions(db, "created_at", thisDay).where("status", "active"), count),
      total_bills_due_today: await selectTotal(unpaidBillsDue(db, thisDay), moneySum(voucherFields.unpaid)),
      // The card says "bill(s)" beside it.
      member_count_with_due: await selectTotal(unpaidBillsDue(db, thisDay), count),
      total_check_ins_today: 0,
    };
  },
});
