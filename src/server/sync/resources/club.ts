import { packageHsn } from "#shared/gst/hsn.ts";
import { hasSoundQuantity } from "#shared/memberships/bills.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { isRecord, recordsIn, without } from "#shared/values/json.ts";
import { hasRight, type Member } from "../../frame/access.ts";
import type { Effect } from "../../frame/books/books.ts";
import { findRecord } from "../../frame/books/records.ts";
import type { Database, Row } from "../../frame/database.ts";
import { invalid } from "../../frame/refusal.ts";

export function isMembershipProduct({ is_subscribable, plan, addon, setup_fee }: Row): boolean {
  return isFlagOn(is_subscribable) || [plan, addon, setup_fee].some(isRecord);
}

/** A product that came from elsewhere, or from an older terminal, may lack the code. */
export function reshapePackage(payload: Row, before: Row): Row {
  const product = { ...before, ...payload };
  return isFlagOn(product.is_subscribable) ? { hsn: packageHsn(product) } : {};
}

/** A push calls the group `members`; a pull calls it `membership_member`. It never changes after the sale. */
export function reshapeSubscription({ members }: Row, before: Row): Row {
  return { membership_member: recordsIn(before.membership_member ?? members) };
}

/** A sale may be months old when it arrives, but only the payments that the server has seen make it active. */
export function asJustSold(membership: Row): Row {
  if (!recordsIn(membership.subscription_items).every(hasSoundQuantity)) throw invalid("Please enter a valid no");
  const sold = without(membership, ["active_since", "cycles_billed_elsewhere"]);
  const hasEnded = sold.status === "inactive" || sold.status === "cancelled";
  return { ...sold, ...(!hasEnded && { status: "pending" }), is_active: 0 };
}

/** Once the server knows a membership or its bill, it alone changes them. A push then counts for its payments only. */
export const isKnownMembership = (db: Database, { id }: Row) => findRecord(db, "subscription", id) !== undefined;

export const isKnownBill = (db: Database, { id }: Row) => isFlagOn(findRecord(db, "voucher", id)?.data.is_subscription);

/** The bill and the members of a membership may reach the server only inside it. */
export const unpackSubscription: Effect = (books, { payload }) => {
  for (const member of recordsIn([payload.member, payload.member_objects].flat()))
    books.saveIfUnknown("member", member);
  if (isRecord(payload.voucher))
    books.saveIfUnknown("voucher", { ...payload.voucher, voucher_items: payload.voucher_items });
};

/** A push lists a member's plans by id; a pull lists them as `training_plans`. */
export function reshapeMember({ training_plan_ids: ids }: Row): Row {
  return Array.isArray(ids) ? { training_plans: ids.map((id) => ({ id })) } : {};
}

/** A terminal does not know which of its leads and plans are samples. One that it has edited is the business's own. */
const ownIfEdited = ({ is_sample_data = 0 }: Row): Row => ({ is_sample_data });

/** A path on the sender's disk means nothing to anyone else. */
export function reshapeTrainingPlan(plan: Row, before: Row): Row {
  const { pdf_path: path, is_dynamic } = plan;
  const isPublic = /^https?:\/\//.test(String(path));
  const pdf_path = isFlagOn(is_dynamic) ? null : isPublic ? path : (before.pdf_path ?? null);
  return { ...ownIfEdited(plan), pdf_path };
}

/** The mark cannot be taken back, so a push sets it only for those who may convert. */
export function mayMarkLead(member: Member, { lead_status }: Row, stored: Row | undefined): boolean {
  const converts = lead_status === "converted" && stored?.lead_status !== "converted";
  return !converts || (member.role !== "staff" && hasRight(member, "parties"));
}

/** A terminal that has not heard of a conversion yet cannot undo it. */
export function reshapeLead(lead: Row, { lead_status }: Row): Row {
  return { ...ownIfEdited(lead), ...(lead_status === "converted" && { lead_status }) };
}
