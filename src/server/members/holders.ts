import { recordsIn } from "#shared/json.ts";
import type { Database, Row } from "../frame/database.ts";
import { notFound } from "../frame/refusal.ts";
import { findLiveRecord, type RecordData } from "../sync/records.ts";

export function requireMembership(db: Database, id: number): RecordData {
  const membership = findLiveRecord(db, "subscription", id);
  if (!membership) throw notFound("Subscription");
  return membership.data;
}

/** The one member of a membership, or those of its group. */
export function memberIdsOf({ member_id, membership_member }: Row): number[] {
  const ids = [member_id, ...recordsIn(membership_member).map((row) => row.member_id)];
  return [...new Set(ids.filter(Boolean).map(Number))];
}
