/*
 * Sums up the memberships sold in a range of days and compares them with the range before it.
 * Counts and totals come from the memberships themselves, while collected and unpaid amounts come
 * from the vouchers linked to them. Renewals due and active members are counted apart from the
 * sales, and the ratios are worked out last from the two sets of figures.
 */
import type { Knex } from "knex";
import { today } from "#shared/time/dates.ts";
import type { DayRange } from "#shared/time/periods.ts";
import { getPreviousRange } from "#shared/time/periods.ts";
import { toFixed2 } from "#shared/values/money.ts";
import { localDaySql, onLocalDays } from "../../db/localDays.ts";
import { latestCycleIdSql } from "../../db/memberships.ts";
import { calculateRatio } from "../frame/queries/periods.ts";
import { voucherFields, vouchersOfAnyType } from "../frame/queries/sources.ts";
import { count, countDistinct, moneySum, selectTotal, selectTotals, when } from "../frame/queries/sql.ts";

function billsOf(db: Knex, memberships: Knex.QueryBuilder): Knex.QueryBuilder {
  // The query passed in must call the subscription table `s`. It is changed by this `select`, so
  // callers build a fresh one each time.
  const ids = db("subscription_voucher").select("voucher_id").whereIn("subscription_id", memberships.select("s.id"));
  return vouchersOfAnyType(db).whereIn("v.id", ids);
}

async function soldOn(db: Knex, days: DayRange) {
  const sold = () => db("subscription as s").modify(onLocalDays("s.created_at", days));
  // A group sold without a `member_id` adds nothing here, since a distinct count skips nulls,
  // though it does count in `bills`.
  const members = countDistinct(when("is_active = 1", "member_id"));
  return {
    ...(await selectTotals(sold(), { members, bills: count, total: moneySum("grand_total") })),
    collected: await selectTotal(billsOf(db, sold()), moneySum(voucherFields.received)),
  };
}

async function getRenewalsDue(db: Knex) {
  const due = () =>
    db("subscription as s")
      .joinRaw(`join bill_queue q on q.id = ${latestCycleIdSql("s.id")}`)
      .where("q.next_bill_date", "<", today());
  // Each bill's unpaid amount is held at zero, so an overpaid one doesn't lower the sum.
  return {
    renewalsDueCount: await selectTotal(due(), count),
    renewalsDueAmount: await selectTotal(billsOf(db, due()), moneySum(`max(${voucherFields.unpaid}, 0)`)),
  };
}

function getCumulativeActiveMembers(db: Knex, { lastDay }: DayRange): Promise<number> {
  // The flag is the present one, so for an earlier range this counts memberships active now that
  // had been created by its last day.
  const active = db("subscription").where("is_active", 1);
  return selectTotal(active.whereRaw(`${localDaySql("created_at")} <= ?`, [lastDay]), count);
}

export type SubscriptionPeriodSummary = Awaited<ReturnType<typeof periodSummary>>;

/** The memberships sold in a period beside those of the one before. Renewals are due as of today. */
export async function periodSummary(db: Knex, days: DayRange) {
  const earlier = getPreviousRange(days);
  const renewals = await getRenewalsDue(db);
  const current = {
    ...(await soldOn(db, days)),
    ...renewals,
    totalActiveMembers: await getCumulativeActiveMembers(db, days),
  };
  // Both sides carry the same renewals, as these depend on today and not on the range.
  const previous = { ...(await soldOn(db, earlier)), ...renewals };
  const change = (figure: "members" | "bills" | "total") => toFixed2(calculateRatio(current[figure], previous[figure]));
  return {
    current,
    previous,
    activeMembersLastMonth: await getCumulativeActiveMembers(db, earlier),
    ratio: { members: change("members"), bills: change("bills"), total: change("total") },
  };
}
