import { toLocalTime } from "#shared/dates.ts";
import { isFlagOn } from "#shared/flags.ts";
import { isRecord, recordsIn } from "#shared/json.ts";
import type { Database, Row } from "../../frame/database.ts";
import { findLiveRecord, type RecordData, withSyncColumns } from "../records.ts";
import type { Effect } from "../resource.ts";
import { presentVoucherPayments } from "./allocations.ts";

export function isMembershipProduct({ is_subscribable, plan, addon, setup_fee }: Row): boolean {
  return isFlagOn(is_subscribable) || [plan, addon, setup_fee].some(isRecord);
}

/** A push names one bill and calls the group `members`; a pull lists all bills and calls it `membership_member`. */
export function reshapeSubscription(
  { subscription_voucher: bill, subscription_vouchers: sentBack, members }: Row,
  before: Row,
): Row {
  const bills = new Map(
    [...recordsIn(sentBack), ...recordsIn(before.subscription_vouchers)].map((link) => [link.voucher_id, link]),
  );
  if (isRecord(bill)) bills.set(bill.voucher_id, bill);
  return {
    subscription_vouchers: [...bills.values()],
    membership_member: recordsIn(members ?? before.membership_member),
  };
}

function editedAt({ updated_at }: Row): number {
  return toLocalTime(String(updated_at))?.valueOf() ?? 0;
}

/** The bill and the members of a membership may reach the server only inside it. */
export const unpackSubscription: Effect = (books, { payload }) => {
  for (const member of recordsIn([payload.member, payload.member_objects].flat()))
    books.saveIfUnknown("member", member);
  if (!isRecord(payload.voucher)) return;

  const bill = { ...payload.voucher, voucher_items: payload.voucher_items };
  const known = findLiveRecord(books.db, "voucher", payload.voucher.id);
  if (known && editedAt(bill) > editedAt(known.data)) books.save("voucher", bill);
  else books.saveIfUnknown("voucher", bill);
};

export function presentBills(db: Database, subscription: RecordData): Row {
  return {
    subscription_vouchers: recordsIn(subscription.subscription_vouchers).flatMap((link) => {
      const bill = findLiveRecord(db, "voucher", link.voucher_id);
      return bill ? [{ ...link, voucher: { ...withSyncColumns(bill), ...presentVoucherPayments(db, bill.data) } }] : [];
    }),
  };
}

/** A push lists a member's plans by id; a pull lists them as `training_plans`. */
export function reshapeMember({ training_plan_ids: ids }: Row): Row {
  return Array.isArray(ids) ? { training_plans: ids.map((id) => ({ id })) } : {};
}

/** A path on the sender's disk means nothing to anyone else. */
export function reshapeTrainingPlan({ pdf_path: path }: Row, before: Row): Row {
  return { pdf_path: /^https?:\/\//.test(String(path)) ? path : (before.pdf_path ?? null) };
}
