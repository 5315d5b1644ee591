/*
 * Finds the bills that determine how memberships stand, for one holder or for all. A base query
 * joins links to bills that are not marked for deletion, a second one picks the holder's
 * memberships, and the lookup combines them and groups the packed result by membership.
 */
import type { Knex } from "knex";
import { unpackRows } from "#shared/bridge/packedRows.ts";
import type { DueBill } from "#shared/memberships/dues.ts";
import type { LightMembership } from "#shared/records/index.ts";
import { selectPacked } from "../frame/queries/packed.ts";
import { groupedBy } from "../frame/queries/related.ts";
import { voucherFields } from "../frame/queries/sources.ts";

export const liveBills = (db: Knex) =>
  db("subscription_voucher as link")
    .crossJoin("voucher as v", "v.id", "link.voucher_id")
    .where("v.queued_for_delete", 0);

/** Whose memberships are meant: a member's, a party's or, without either, all. */
export interface Holder {
  memberId?: number;
  partyId?: number;
}

export function listedMemberships(db: Knex, { memberId, partyId }: Holder = {}): Knex.QueryBuilder {
  const query = db("subscription as s");
  if (partyId !== undefined) query.where("s.party_id", partyId);
  if (memberId === undefined) return query;
  const groups = db("membership_member").where("member_id", memberId).select("membership_id");
  // A member can hold a membership directly or belong to its group, and either is enough.
  return query.where("s.member_id", memberId).orWhereIn("s.id", groups);
}

/**
 * Link ids stand for the order of the bills: the lowest of a membership is its first, the highest
 * its latest.
 */
const linkOfEach = (end: "min" | "max") => `select ${end}(id) from subscription_voucher group by subscription_id`;

/** Of each membership, the bills that can decide how it stands: the first, the latest, and those with a balance. */
export async function lookUpDecidingBills(db: Knex, holder?: Holder) {
  // With links 4, 9 and 15, a fully paid bill at 9 is left out, but with a balance it stays. A
  // membership with a single bill yields the same id from both halves of the union, which does not
  // double the row.
  const bills = liveBills(db)
    .select("link.subscription_id", "v.voucher_date", "v.due_date", "v.created_at")
    .select(db.raw(`${voucherFields.charged} as grand_total, ${voucherFields.received} as paid_amount`))
    .whereRaw(`(coalesce(v.paid_amount, 0) < v.grand_total
      or link.id in (${linkOfEach("min")} union all ${linkOfEach("max")}))`)
    .orderBy("link.id");
  if (holder?.memberId ?? holder?.partyId)
    bills.whereIn("link.subscription_id", listedMemberships(db, holder).select("s.id"));
  type Bill = DueBill & Pick<LightMembership, "grand_total" | "paid_amount"> & { subscription_id: number };
  return groupedBy(unpackRows(await selectPacked<Bill>(bills)), "subscription_id");
}
