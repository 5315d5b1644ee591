/*
 * Sells a membership in one write: it checks the party, products and members, stores the
 * membership with its members, lines and first cycle, and then makes the first bill and any
 * payment. The order matters, because child rows need the membership's id and the payment needs
 * the bill. Steps signal bad input by throwing, which leaves nothing stored. The finished record
 * is read back inside the same transaction and answered.
 */
import Joi from "joi";
import type { Knex } from "knex";
import { soldLine } from "#shared/memberships/bills.ts";
import { cycleFrom } from "#shared/memberships/cycles.ts";
import { noteTerms, soldPlan } from "#shared/memberships/soldTerms.ts";
import { statusColumns } from "#shared/memberships/status.ts";
import type {
  MemberRow,
  PartyRow,
  ProductRow,
  SubscriptionPayload,
  SubscriptionRecord,
} from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { isFlagOn, isFlagOnByDefault } from "#shared/values/flags.ts";
import { sumMoney, toFixed2, toNumber, toPaise } from "#shared/values/money.ts";
import { readSettings } from "../../db/appConfig.ts";
import { pickColumns } from "../../db/columns.ts";
import { getNextDocNumber } from "../../db/documentNumbers.ts";
import { editRecord } from "../../db/records.ts";
import type { Transaction } from "../../db/transaction.ts";
import { operation } from "../frame/operation.ts";
import { lookUp } from "../frame/queries/related.ts";
import { paymentFromVoucher } from "../vouchers/paymentFromVoucher.ts";
import { insertVoucherForSubscription } from "./firstBill.ts";
import { withFirstBill } from "./graphs.ts";
import { saleSchema } from "./saleSchema.ts";
import { termsToday } from "./soldTerms.ts";

/** Like `lookUp`, for rows that must be there and not marked for deletion. */
async function lookUpLive<Row extends { id: number; queued_for_delete: number }>(
  db: Knex,
  table: string,
  what: string,
  ids: number[],
) {
  // Reads the rows at once, but a missing or deleted one throws only when its id is asked for, so
  // callers must call the function for each id they want checked.
  const rowOf = await lookUp<Row>(db, table, ids);
  return (id: number): Row => {
    const row = rowOf(id);
    if (!row || row.queued_for_delete) throw new Error(`${what} ${id} was not found`);
    return row;
  };
}

function groupOf({ group_members = [] }: SubscriptionPayload): number[] {
  // Entries may be plain ids, objects or null, and null also has the type "object", hence the
  // `?.`. For example, [3, { member_id: 4 }, null, 3] becomes [3, 4].
  const ids = group_members.map((entry) => toNumber(typeof entry === "object" ? entry?.member_id : entry));
  return [...new Set(ids)].filter(Boolean);
}

/** Checks that the members are there, and gives a single one the trainer that the sale names. */
async function enrolMembers(tx: Transaction, sale: SubscriptionPayload): Promise<void> {
  // The sale's own member comes first, so `member` below is that one whenever it is set, and
  // otherwise the first of the group. Mapping over the ids also checks the rest.
  const ids = [...(sale.member_id ? [sale.member_id] : []), ...groupOf(sale)];
  const [member] = ids.map(await lookUpLive<MemberRow>(tx.db, "member", "Member", ids));
  if (!member) throw new Error("Please select or create a member");
  const trainer_id = toNumber(sale.trainer_id) || null;
  // A sale that leaves `trainer_id` out keeps the present trainer, while an empty one clears it.
  // An unchanged trainer is not written, which avoids a needless queue entry.
  if (!sale.member_id || sale.trainer_id === undefined || member.trainer_id === trainer_id) return;
  await editRecord(tx, "member", member.id, { trainer_id, updated_at: nowTimestamp() }, ["trainer_id", "updated_at"]);
}

async function insertChildren(db: Knex, table: string, children: object[]): Promise<void> {
  const stamps = { created_at: nowTimestamp(), updated_at: nowTimestamp() };
  // Inserted one after another so that ids follow the given order, on which the lists rely to tell
  // a group's first member. The stamps come last and replace any that the child brought along.
  for (const child of children) await db(table).insert(await pickColumns(db, table, { ...child, ...stamps }));
}

/** What a first bill's member pricing is counted in. The server takes it on to the end of each later cycle. */
const DAYS_PER_UNIT = { day: 1, week: 7, month: 30, year: 365 };

async function sell(tx: Transaction, sale: SubscriptionPayload): Promise<number> {
  const { db } = tx;
  const { party_id, product_id, subscription_items: items } = sale;
  const terms = await termsToday(db, items);
  const plan = soldPlan(items, terms);
  const party = (await lookUpLive<PartyRow>(db, "party", "Party", [party_id]))(party_id);
  const productIds = [product_id, ...items.map((item) => item.product_id)];
  const productOf = await lookUpLive<ProductRow>(db, "catalog_product", "Product", productIds);
  // One sample row among the party and the products is enough to mark the whole sale as sample
  // data.
  const is_sample_data = Number([party, ...productIds.map(productOf)].some((row) => isFlagOn(row.is_sample_data)));
  // Compared in whole paise, so fractions of a rupee can't upset the result: 1180.01 against 1180
  // is 118001 against 118000.
  if (toPaise(sale.paid_amount) > toPaise(sale.grand_total)) throw new Error("Paid amount cannot exceed total.");
  await enrolMembers(tx, sale);

  // Counts one bill as raised already, because the first is made further down in this same sale.
  const cycle = cycleFrom(sale.start_date, { plan, dueDays: toNumber(sale.dueDays), billsRaised: 1 });
  const id = await tx.nextId();
  // The fields after `...sale` override what the client sent. `paid_amount` starts at 0 even for a
  // paid sale, since the payment is recorded separately at the end. Without its own
  // `expires_after`, a sale of a two-week plan gets 2 × 7 = 14.
  const membership = {
    ...sale,
    ...statusColumns(toPaise(sale.grand_total) === 0 ? "active" : "pending"),
    id,
    is_sample_data,
    sync_status: "queued",
    created_at: nowTimestamp(),
    paid_amount: 0,
    subscription_number: sale.subscription_number || (await getNextDocNumber(db, "subscription")),
    expires_after: sale.expires_after ?? plan.interval * DAYS_PER_UNIT[plan.interval_unit],
    grand_total: toFixed2(sale.grand_total),
    discount_amount: sumMoney([sale.discount_amount, sale.group_membership_discount]),
    future_discount: Number(isFlagOn(sale.future_discount)),
    metadata: noteTerms(null, terms),
  };
  await db("subscription").insert(await pickColumns(db, "subscription", membership));
  await insertChildren(
    db,
    "membership_member",
    groupOf(sale).map((member_id) => ({ membership_id: id, member_id })),
  );
  await insertChildren(
    db,
    "subscription_item",
    items.map((item) => ({ ...item, subscription_id: id })),
  );
  await db("bill_queue").insert({ ...cycle, subscription_id: id });

  // The same replacement of tax code and cess rate as in the pricing of later bills, so a change
  // here belongs there too.
  const untaxed = isFlagOnByDefault((await readSettings(db)).gst_enable) ? {} : { tax_code: "GST_NONE", cess_rate: 0 };
  const lines = items.map((item) => soldLine({ ...item, ...untaxed }, productOf(item.product_id)));
  const bill = await insertVoucherForSubscription(tx, { ...sale, id, party, plan, is_sample_data }, lines);
  await tx.queue("subscription", id, "add", []);
  // Comes after the bill exists and after the membership is queued, so the payment's entry follows
  // the membership's. A sale without a paid amount records no payment.
  if (sale.paid_amount) await paymentFromVoucher(tx, bill, { amount: sale.paid_amount, userId: bill.created_by });
  return id;
}

/** Stores a membership with its first bill and cycle. It stays pending until that bill is paid off. */
export const createSubscription = operation<{ subscription: SubscriptionPayload }, SubscriptionRecord>({
  schema: Joi.object({ subscription: saleSchema }).unknown().required(),
  success: "Successfully saved member to db",
  failure: "Error while saving subscription to DB",
  run: ({ subscription }, { write }) =>
    write(async (tx) => {
      const id = await sell(tx, subscription);
      // Read again because the payment may have changed the paid amount and status since the
      // insert.
      const [record] = await withFirstBill(tx.db, await tx.db("subscription").where({ id }));
      if (!record) throw new Error(`Subscription ${id} was not found`);
      return record;
    }),
});
