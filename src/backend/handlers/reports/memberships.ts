import Joi from "joi";
import type { Knex } from "knex";
import { daysBetween, today } from "#shared/dates.ts";
import type { SubscriptionRow } from "#shared/records/index.ts";
import { localDaySql } from "../../db/localDays.ts";
import { latestCycleIdSql } from "../../db/memberships.ts";
import { rejectingOperation } from "../frame/operation.ts";
import { number, selectRows, sql, text, whereChosen } from "../frame/queries/sql.ts";

interface MembershipReportFilter {
  start_date?: string | null;
  end_date?: string | null;
  plan_name?: string | null;
  package_name?: string | null;
}

const optional = Joi.string().trim().allow("", null);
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
function memberLines(db: Knex, filter: MembershipReportFilter | undefined, dateColumn: string): Knex.QueryBuilder {
  const query = db("subscription as s")
    .leftJoin("membership_member as g", "g.membership_id", "s.id")
    .joinRaw("join member m on m.id = coalesce(g.member_id, s.member_id)")
    .join("subscription_item as i", "i.subscription_id", "s.id")
    .join("catalog_product as item", "item.id", "i.product_id")
    .join("catalog_product as package", "package.id", "s.product_id")
    .joinRaw(`left join bill_queue q on q.id = ${latestCycleIdSql("s.id")}`);
  const { start_date, end_date, plan_name, package_name } = filter ?? {};
  if (start_date) query.whereRaw(`${localDaySql(dateColumn)} >= date(?)`, [start_date.slice(0, 10)]);
  if (end_date) query.whereRaw(`${localDaySql(dateColumn)} <= date(?)`, [end_date.slice(0, 10)]);
  if (plan_name) query.where("item.name", "like", `%${plan_name}%`);
  if (package_name) query.where("package.name", "like", `%${package_name}%`);
  return query;
}

const names = {
  member_name: sql<string>("m.member_name"),
  plan_name: sql<string>("item.name"),
  package_name: sql<string>("package.name"),
};

const PAID_STATUS = `case when s.last_paid_date <> '' or ${number("s.grand_total")} = 0 then 'paid'
  when coalesce(q.next_bill_date, q.cycle_end_date) < this.day then 'post due' else 'pre due' end`;

export const getActiveMembersSummary = rejectingOperation({
  schema: filterSchema.keys({ active_status: optional }),
  success: "Successfully fetched active members summary report",
  failure: "Error while fetching active members summary report",
  async run(filter: (MembershipReportFilter & { active_status?: string | null }) | undefined, { db }) {
    const planLines = memberLines(db, filter, "s.start_date")
      .joinRaw("join (select ? as day) this", [today()])
      .whereRaw("i.id = (select min(id) from subscription_item where subscription_id = s.id and type = 'plan')")
      .modify(whereChosen("s.status", filter?.active_status))
      .groupBy("s.id", "m.id")
      .orderBy(["package.name", "item.name", "m.member_name"]);
    const lines = await selectRows(planLines, {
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
      last_paid_status: sql<"paid" | "pre due" | "post due">(PAID_STATUS),
    });
    const byPackage = Map.groupBy(lines, (line) => line.package_name || "Unassigned Plan");
    return { total_members: lines.length, grouped_members: Object.fromEntries(byPackage) };
  },
});

function standing(billDay: string) {
  const days = daysBetween(today(), billDay);
  const status: "Upcoming" | "Due Today" | "Overdue" = days > 0 ? "Upcoming" : days === 0 ? "Due Today" : "Overdue";
  return { status, days_left: Math.max(days, 0), overdue_days: Math.max(-days, 0) };
}

/** What the next bill of each membership will hold. */
export const getUpcomingBillsReport = rejectingOperation({
  schema: filterSchema,
  success: "Upcoming bills fetched successfully",
  failure: "Failed to fetch upcoming bills",
  async run(filter: MembershipReportFilter | undefined, { db }) {
    const recurring = memberLines(db, filter, "q.next_bill_date")
      .whereNot("s.status", "cancelled")
      .whereNotNull("q.next_bill_date")
      .whereRaw(
        `(i.type = 'plan' or i.type = 'addon' and 'recurring' = coalesce(
          s.metadata ->> ('$.sold_terms.' || i.product_id || '.addon.type'),
          (select type from addon where product_id = i.product_id)))`,
      )
      .orderBy(["q.next_bill_date", "s.id", "m.id", "i.id"]);
    const rows = await selectRows(recurring, {
      ...names,
      phone: sql<string>("m.mobile"),
      next_billing_date: sql<string>(localDaySql("q.next_bill_date")),
      amount_due: number("i.price"),
      pending_amount: number("i.price"),
      last_payment_date: text(localDaySql("s.last_paid_date")),
      last_paid_amount: sql<number>("0"),
    });
    return [...Map.groupBy(rows, (row) => row.next_billing_date)].flatMap(([day, ofDay]) => {
      const due = standing(day);
      return ofDay.map((row) => ({ ...row, ...due }));
    });
  },
});
