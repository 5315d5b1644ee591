/*
 * Builds two membership reports from one shared query of membership lines, members and latest
 * cycles. The first gives each member's membership with the payment standing of its bill, grouped
 * by package. The second lists what members owe on coming bills, priced outside the query and
 * marked by how far each bill day lies from today. Both take the same optional filters, and an
 * absent or blank filter leaves the rows unrestricted.
 */
import Joi from "joi";
import type { Knex } from "knex";
import { paymentStatus } from "#shared/documents/voucherTypes.ts";
import { getFirstBill, isOverdue } from "#shared/memberships/dues.ts";
import type { SubscriptionRow, TaxRow } from "#shared/records/index.ts";
import { daysBetween, today } from "#shared/time/dates.ts";
import { localDaySql } from "../../db/localDays.ts";
import { latestCycleIdSql, ranBetween } from "../../db/memberships.ts";
import { rejectingOperation } from "../frame/operation.ts";
import { number, selectRows, sql, text, whereChosen } from "../frame/queries/sql.ts";
import { lookUpDecidingBills } from "../memberships/decidingBills.ts";
import { priceNextBills } from "../memberships/nextBills.ts";

interface MembershipReportFilter {
  start_date?: string | null;
  end_date?: string | null;
  plan_name?: string | null;
  package_name?: string | null;
}

const optional = Joi.string().trim().allow("", null);
/**
 * A null argument counts as absent and so becomes an empty record, as a missing one does. Other
 * keys pass through unchecked.
 */
const filterSchema = Joi.object({
  start_date: optional,
  end_date: optional,
  plan_name: optional,
  package_name: optional,
})
  .unknown()
  .empty(null)
  .default({});

/** Each line `i` of each membership `s`, once for each of its members `m`, with the latest cycle `q`. */
function memberLines(db: Knex, filter: MembershipReportFilter | undefined): Knex.QueryBuilder {
  // A membership without rows in membership_member falls back to its own member_id, which is why
  // that join is a left one. The cycle is left joined too, so a membership without one stays, with
  // null dates.
  const query = db("subscription as s")
    .leftJoin("membership_member as g", "g.membership_id", "s.id")
    .joinRaw("join member m on m.id = coalesce(g.member_id, s.member_id)")
    .join("subscription_item as i", "i.subscription_id", "s.id")
    .join("catalog_product as item", "item.id", "i.product_id")
    .join("catalog_product as package", "package.id", "s.product_id")
    .joinRaw(`left join bill_queue q on q.id = ${latestCycleIdSql("s.id")}`);
  const { plan_name, package_name } = filter ?? {};
  // The name matches anywhere in the text and is passed as a bound value, though % and _ inside it
  // still work as wildcards.
  if (plan_name) query.where("item.name", "like", `%${plan_name}%`);
  if (package_name) query.where("package.name", "like", `%${package_name}%`);
  return query;
}

/**
 * Keeps the day part alone, so 2026-12-01T09:30 becomes 2026-12-01. A missing bound stays
 * undefined and leaves that side open.
 */
const daysOf = (filter: MembershipReportFilter | undefined) =>
  [filter?.start_date, filter?.end_date].map((bound) => bound?.slice(0, 10));

const names = {
  member_name: sql<string>("m.member_name"),
  plan_name: sql<string>("item.name"),
  package_name: sql<string>("package.name"),
};

export const getActiveMembersSummary = rejectingOperation({
  schema: filterSchema.keys({ active_status: optional }),
  success: "Successfully fetched active members summary report",
  failure: "Error while fetching active members summary report",
  async run(filter: (MembershipReportFilter & { active_status?: string | null }) | undefined, { db }) {
    const [firstDay, lastDay] = daysOf(filter);
    // Taking the plan line with the lowest id leaves one line per membership, and a membership
    // without a plan line drops out. Grouping by membership and member then folds repeated links
    // to the same member.
    const planLines = memberLines(db, filter)
      .whereRaw("i.id = (select min(id) from subscription_item where subscription_id = s.id and type = 'plan')")
      .modify(whereChosen("s.status", filter?.active_status))
      .groupBy("s.id", "m.id")
      .orderBy(["package.name", "item.name", "m.member_name"]);
    if (firstDay || lastDay) planLines.modify(ranBetween(firstDay, lastDay));
    const rows = await selectRows(planLines, {
      ...names,
      subscription_id: sql<number>("s.id"),
      member_id: sql<number>("m.id"),
      member_code: sql<string>("m.member_id"),
      phone_number: sql<string>("m.mobile"),
      plan_id: sql<number>("item.id"),
      cycle_start_date: text("q.cycle_start_date"),
      start_date: text("s.start_date"),
      expiry_date: text("q.cycle_end_date"),
      next_bill_date: text("q.next_bill_date"),
      last_bill_date: text("q.last_bill_date"),
      deactivated_at: text("s.cancelled_at"),
      status: sql<SubscriptionRow["status"]>("s.status"),
      grand_total: number("s.grand_total"),
      paid_amount: number("s.paid_amount"),
    });
    const billsOf = await lookUpDecidingBills(db);
    const lines = rows.map(({ grand_total, paid_amount, ...line }) => {
      // Without a first bill, the membership's own totals stand in, with no due date.
      const bill = getFirstBill(billsOf(line.subscription_id)) ?? { grand_total, paid_amount, due_date: null };
      // A membership with no next bill day is measured against the end of its cycle instead.
      const isLate = isOverdue(bill.due_date, line.next_bill_date ?? line.expiry_date);
      const last_paid_status: "paid" | "pre due" | "post due" =
        paymentStatus(bill.grand_total, bill.paid_amount) === "Paid" ? "paid" : isLate ? "post due" : "pre due";
      return { ...line, last_paid_status };
    });
    // Rows are counted, not people: a member of two memberships adds two to total_members. Groups
    // keep the query's order within each package.
    const byPackage = Map.groupBy(lines, (line) => line.package_name || "Unassigned Plan");
    return { total_members: lines.length, grouped_members: Object.fromEntries(byPackage) };
  },
});

/**
 * With today at 10 March, a bill day of 13 March gives Upcoming with 3 days left, and 8 March
 * gives Overdue by 2. The count that does not apply is held at 0.
 */
function standing(billDay: string) {
  const days = daysBetween(today(), billDay);
  const status: "Upcoming" | "Due Today" | "Overdue" = days > 0 ? "Upcoming" : days === 0 ? "Due Today" : "Overdue";
  return { status, days_left: Math.max(days, 0), overdue_days: Math.max(-days, 0) };
}

/** What the next bill of each membership will hold. */
export const getUpcomingBillsReport = rejectingOperation({
  schema: filterSchema.keys({ taxes: Joi.array() }),
  success: "Upcoming bills fetched successfully",
  failure: "Failed to fetch upcoming bills",
  async run(filter: (MembershipReportFilter & { taxes?: readonly TaxRow[] }) | undefined, { db }) {
    const [firstDay, lastDay] = daysOf(filter);
    const upcoming = memberLines(db, filter)
      .whereNot("s.status", "cancelled")
      .whereNotNull("q.next_bill_date")
      .orderBy(["q.next_bill_date", "s.id", "m.id", "i.id"]);
    // Both bounds are inclusive and compared with the local day of the bill, so the time of day
    // stored with it cannot push it out of the range.
    const billDay = localDaySql("q.next_bill_date");
    if (firstDay) upcoming.whereRaw(`${billDay} >= date(?)`, [firstDay]);
    if (lastDay) upcoming.whereRaw(`${billDay} <= date(?)`, [lastDay]);
    const lines = await selectRows(upcoming, {
      ...names,
      membership_id: sql<number>("s.id"),
      item_id: sql<number>("i.id"),
      member_id: sql<number>("m.id"),
      phone: sql<string>("m.mobile"),
      next_billing_date: sql<string>(localDaySql("q.next_bill_date")),
      last_payment_date: text(localDaySql("s.last_paid_date")),
      last_paid_amount: sql<number>("0"),
    });
    // A membership recurs for each of its lines and members, but needs pricing only once.
    const membershipIds = [...new Set(lines.map(({ membership_id }) => membership_id))];
    const shareOf = await priceNextBills(db, membershipIds, filter?.taxes);
    const rows = lines.flatMap(({ membership_id: _, item_id, member_id, ...row }) => {
      // An undefined share drops the row, while a share of 0 keeps it. The membership id served
      // only for pricing and is left out of the answer.
      const amount_due = shareOf(item_id, member_id);
      return amount_due === undefined ? [] : { ...row, amount_due, pending_amount: amount_due };
    });
    // Grouping works out the standing once per day. Map.groupBy keeps days in order of first
    // appearance, so the query's sorting by bill date survives.
    return [...Map.groupBy(rows, (row) => row.next_billing_date)].flatMap(([day, ofDay]) => {
      const due = standing(day);
      return ofDay.map((row) => ({ ...row, ...due }));
    });
  },
});
