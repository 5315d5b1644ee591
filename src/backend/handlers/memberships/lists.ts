/*
 * Answers two lists as packed rows, one of memberships and one of their bills, each built as a
 * single SQL query with few columns. The two share a set of column names and the subqueries that
 * name the members, which work only where the query calls the membership `s`. The bill list ends
 * there, whereas the membership list also reads the deciding bills for the same holder and works
 * out the bill's amounts, due date and balance for each row in code.
 */
import Joi from "joi";
import type { Knex } from "knex";
import { type PackedRows, withColumns } from "#shared/bridge/packedRows.ts";
import { getFirstBill } from "#shared/memberships/dues.ts";
import type { LightMembership, LightMembershipBill, ListFilter } from "#shared/records/index.ts";
import { subtractMoney, sumMoney } from "#shared/values/money.ts";
import { latestCycleIdSql } from "../../db/memberships.ts";
import { operation } from "../frame/operation.ts";
import { selectPacked } from "../frame/queries/packed.ts";
import { listFilterFields } from "../vouchers/commonFields.ts";
import { type Holder, listedMemberships, liveBills, lookUpDecidingBills } from "./decidingBills.ts";

/**
 * Prefixes the columns that memberships and vouchers have in common, so `listed("s")` gives
 * `s.id`, `s.grand_total` and so on, and joined tables with the same column names cause no
 * ambiguity.
 */
const listed = (table: string) =>
  ["id", "grand_total", "paid_amount", "created_at", "sync_status", "syncstamp", "sync_message"].map(
    (column) => `${table}.${column}`,
  );

const GROUP = "from membership_member g join member m on m.id = g.member_id where g.membership_id = s.id";
/**
 * Skips the member with the lowest link id, who is already shown as the first one. A group of
 * three thus gives one name in `first_member`, two in `more_names` and a `more_count` of 2.
 */
const AFTER_FIRST = `${GROUP} and g.id > (select min(id) from membership_member where membership_id = s.id)`;

/** The `MemberNames` of the membership `s`. */
const memberNames = (db: Knex) =>
  db.raw(`coalesce(
      (select member_name from member where id = s.member_id),
      (select m.member_name ${GROUP} order by g.id limit 1)) as first_member,
    coalesce(
      (select mobile from member where id = s.member_id),
      (select m.mobile ${GROUP} order by g.id limit 1)) as first_mobile,
    iif(s.member_id, null, (select group_concat(m.member_name, ', ' order by g.id) ${AFTER_FIRST})) as more_names,
    iif(s.member_id, 0, (select count(*) ${AFTER_FIRST})) as more_count`);

const listTexts = {
  success: "Successfully retrieved subscription data",
  failure: "Error while fetching subscription data",
};

/** The memberships of everyone, of one member or of one party, newest first, with only what a list shows. */
export const getMembershipRows = operation<Holder | undefined, PackedRows<LightMembership>>({
  ...listTexts,
  schema: Joi.object({ memberId: Joi.number().integer(), partyId: Joi.number().integer() }).empty(null).default({}),
  async run(holder, { db }) {
    // The plan line is joined through its lowest id, so a membership with several plan lines still
    // gives one row. Left joins keep memberships that lack a party, a plan line or an open cycle.
    const query = listedMemberships(db, holder)
      .leftJoin("party as p", "p.id", "s.party_id")
      .leftJoin("catalog_product as package", "package.id", "s.product_id")
      .joinRaw(`left join subscription_item i
        on i.id = (select min(id) from subscription_item where subscription_id = s.id and type = 'plan')`)
      .leftJoin("catalog_product as plan", "plan.id", "i.product_id")
      .joinRaw(`left join bill_queue q on q.id = ${latestCycleIdSql("s.id")}`)
      .select(...listed("s"), "s.subscription_number", "s.status", "s.start_date", "s.last_paid_date", memberNames(db))
      .select("p.name as party_name", "p.type as party_type", "package.name as package_name")
      .select("plan.name as plan_name", "i.product_code as plan_code", "q.next_bill_date", "q.cycle_end_date")
      .orderByRaw("datetime(s.created_at) desc, s.id desc");
    const billsOf = await lookUpDecidingBills(db, holder);
    return withColumns(await selectPacked<LightMembership>(query), (row) => {
      const bills = billsOf(row.id);
      const bill = getFirstBill(bills);
      // A membership without a deciding bill shows its own total and paid amount instead.
      const { grand_total: bill_total, paid_amount: bill_paid } = bill ?? row;
      // Each bill is held at zero before adding, so an overpaid bill can't hide what another still
      // owes: 100 paid with 120 and 100 paid with 40 leave 60, not 40.
      const balance = sumMoney(bills.map((each) => Math.max(subtractMoney(each.grand_total, each.paid_amount), 0)));
      return { bill_total, bill_paid, bill_due_date: bill?.due_date ?? null, balance };
    });
  },
});

/** The bills of all memberships, with only what a list shows. */
export const getMembershipBillRows = operation<Pick<ListFilter, "page"> | undefined, PackedRows<LightMembershipBill>>({
  ...listTexts,
  schema: Joi.object({ page: listFilterFields.page }).empty(null).default({}),
  run({ page } = {}, { db }) {
    const rows = liveBills(db)
      .leftJoin("subscription as s", "s.id", "link.subscription_id")
      .select(...listed("v"), "v.voucher_number", "v.voucher_date", memberNames(db))
      .orderBy("link.voucher_id", "desc");
    // Without a page the whole list is answered.
    if (page) rows.limit(page.limit).offset(page.offset);
    return selectPacked(rows);
  },
});
