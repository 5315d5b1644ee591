/*
 * Answers the read requests for memberships, their bills and their numbers. Most handlers select
 * bare membership or link rows first and pass them to the graph helpers, which build the full
 * records, so filters, order and paging are settled before the costly reads. A bill reaches its
 * membership through the `subscription_voucher` link, which is where lookups by voucher id begin.
 */
import type { Knex } from "knex";
import type {
  ListFilter,
  SubscriptionRecord,
  SubscriptionVoucherDetails,
  SubscriptionVoucherRecord,
  SubscriptionVoucherRow,
  SubscriptionWithBills,
} from "#shared/records/index.ts";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { lastDocNumber } from "../../db/documentNumbers.ts";
import { bareOperation, operation, Refusal } from "../frame/operation.ts";
import { idSchema, namingAnId } from "../frame/queries/arguments.ts";
import { daysOf } from "../frame/queries/periods.ts";
import { count, selectTotal, whereChosen } from "../frame/queries/sql.ts";
import { newestFirst } from "../vouchers/lists.ts";
import { readVoucherGraph } from "../vouchers/voucherGraph.ts";
import { billRecords, withAllBills, withFirstBill } from "./graphs.ts";
import { periodSummary, type SubscriptionPeriodSummary } from "./periodSummary.ts";

const FAILURE = "Error while fetching subscription data";

/** A bill comes with its whole membership, and many more would not fit into one answer. */
const MOST_BILLS = 10_000;

/**
 * Left as an unfinished query, so that one caller can await the links and another can ask for just
 * the first.
 */
const linksOfBill = (db: Knex, id: number) =>
  db<SubscriptionVoucherRow>("subscription_voucher").where("voucher_id", id);

type Paged = Pick<ListFilter, "page">;

interface MembershipFilter extends Partial<PeriodBounds>, Paged {
  /** Only this membership. */
  id?: number;
}

/** A period adds the summary and never narrows the list. */
export const getSubscriptionData = operation<
  MembershipFilter | undefined,
  { data: SubscriptionWithBills[]; summary: SubscriptionPeriodSummary | null }
>({
  success: "Successfully retrieved subscription data",
  failure: FAILURE,
  async run(filter, { db }) {
    // Without a usable period this is empty and the summary is answered as null.
    const days = daysOf(filter);
    const rows = await db("subscription").modify(whereChosen("id", filter?.id)).modify(newestFirst(filter?.page));
    return { data: await withAllBills(db, rows), summary: days && (await periodSummary(db, days)) };
  },
});

export const getSubscriptionByMemberId = bareOperation<number, SubscriptionRecord[]>({
  schema: idSchema,
  failure: FAILURE,
  async run(member_id, { db }) {
    // Finds memberships that the member holds directly as well as those shared through a group.
    // Being a condition on ids and not a join, it lists a membership once even if both apply.
    const groups = db("membership_member").select("membership_id").where({ member_id });
    return withFirstBill(db, await db("subscription").where({ member_id }).orWhereIn("id", groups).orderBy("id"));
  },
});

export const getAllSubVoucher = bareOperation<Paged | undefined, SubscriptionVoucherRecord[]>({
  failure: FAILURE,
  async run(filter, { db }) {
    // The join serves to drop bills whose voucher is marked for deletion and to sort by the
    // voucher's creation time; just the link's columns are selected below.
    const links = db("subscription_voucher as link")
      .join("voucher as v", "v.id", "link.voucher_id")
      .where("v.queued_for_delete", 0)
      .orderByRaw("v.created_at desc, v.id desc");
    if (filter?.page) links.limit(filter.page.limit).offset(filter.page.offset);
    const found = await links.select("link.*");
    // Checked on the bare links, before the full records are built. Exactly 10,000 pass, and a
    // page with a larger limit is refused as well if it finds more.
    if (found.length > MOST_BILLS) throw new Refusal(`Ask for at most ${MOST_BILLS} bills at a time`);
    return billRecords(db, found);
  },
});

/** Empty for a voucher that is no membership's bill. */
export const getSubVoucher = bareOperation<{ id: number }, SubscriptionVoucherDetails[]>({
  schema: namingAnId,
  failure: "Failed to fetch subscription voucher",
  async run({ id }, { db }) {
    const [bill] = await billRecords(db, await linksOfBill(db, id));
    // Stops before the items and payments are read, since without a link there is no bill to
    // attach them to.
    if (!bill) return [];
    const { items, payments } = await readVoucherGraph(db, id);
    return [{ ...bill, voucher_items: items, voucher_payments: payments }];
  },
});

/** How many bills the membership of a bill has. */
export const getSubVoucherCount = bareOperation<{ id: number }, { subscription_voucher_count: number; vouchers?: [] }>({
  schema: namingAnId,
  failure: "Error fetching subscription vouchers",
  async run({ id }, { db }) {
    // Goes from the bill to its membership and then counts that membership's links, so any bill of
    // a membership with three bills answers 3.
    const link = await linksOfBill(db, id).first();
    // An unknown bill answers 0 with an empty `vouchers` list, a field that a found bill doesn't
    // have.
    if (!link) return { vouchers: [], subscription_voucher_count: 0 };
    const links = db("subscription_voucher").where("subscription_id", link.subscription_id);
    return { subscription_voucher_count: await selectTotal(links, count) };
  },
});

export const getSubscriptionNumber = operation<void, string>({
  success: "",
  failure: "Error while fetching subscription number",
  run: (_, { db }) => lastDocNumber(db, "subscription"),
});
