/*
 * Works out how much membership bills should bring in, how much has come in and what is pending,
 * each with the number of memberships behind it. The functions for picking bills return unfinished
 * queries, so conditions can be added before the totals are run. The monthly figures apply the
 * same totals to two selections of bills.
 */
import type { Knex } from "knex";
import { type DayRange, periodDays } from "#shared/time/periods.ts";
import { subtractMoney } from "#shared/values/money.ts";
import { localDaySql, onLocalDays } from "../../db/localDays.ts";
import { voucherFields, vouchersOfAnyType } from "../frame/queries/sources.ts";
import { countDistinct, moneySum, selectTotals, when } from "../frame/queries/sql.ts";

/** The bills of all memberships, which outlive them. */
export const membershipBills = (db: Knex) => vouchersOfAnyType(db).where("v.is_subscription", 1);

const { charged, received } = voucherFields;

export const thisMonth = () => periodDays("current-month", "sunday");

export const billsDueIn = (db: Knex, days: DayRange | null) =>
  membershipBills(db).modify(onLocalDays("v.due_date", days));

/** An amount, and from how many memberships it comes. */
async function collectionOf(bills: Knex.QueryBuilder) {
  // The key by which memberships are counted. Two bills of membership 7 share the key 7 and count
  // once; bill 12 without a link gets -12, which cannot collide with a positive membership id.
  const membership = "coalesce((select min(subscription_id) from subscription_voucher where voucher_id = v.id), -v.id)";
  const from = (amount: string) => countDistinct(when(`${amount} > 0`, membership));
  const sums = await selectTotals(bills, {
    expected: moneySum(charged),
    collected: moneySum(received),
    expectedFrom: from(charged),
    collectedFrom: from(received),
    pendingFrom: from(`${charged} - ${received}`),
  });
  // The pending amount is the difference of the two sums: 1770 expected and 400 collected leave
  // 1370.
  return {
    pending: { amount: subtractMoney(sums.expected, sums.collected), memberships: sums.pendingFrom },
    expected: { amount: sums.expected, memberships: sums.expectedFrom },
    collected: { amount: sums.collected, memberships: sums.collectedFrom },
  };
}

/** What the bills due this month bring in, alone and with those from before that still have a balance. */
export async function monthlyCollection(db: Knex) {
  const month = thisMonth();
  const day = localDaySql("v.due_date");
  // Bills due after the month are left out. Those due within it count even when paid, but earlier
  // ones only while something is unpaid.
  const withPastDues = membershipBills(db)
    .whereRaw(`${day} <= ?`, [month?.lastDay ?? ""])
    .whereRaw(`(${day} >= ? or ${voucherFields.unpaid} > 0)`, [month?.firstDay ?? ""]);
  return { month: await collectionOf(billsDueIn(db, month)), withPastDues: await collectionOf(withPastDues) };
}
