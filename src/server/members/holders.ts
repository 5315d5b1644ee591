import type { Membership } from "../memberships/membership.ts";

/** The one member of a membership, or those of its group. */
export function memberIdsOf({
  member_id,
  membership_member,
}: Pick<Membership, "member_id" | "membership_member">): number[] {
  const ids = [member_id, ...membership_member.map((row) => row.member_id)];
  return [...new Set(ids.filter(Boolean).map(Number))];
}
