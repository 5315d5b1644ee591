/*
 * Reads members and lines off a membership, preferring the group in member_objects to the single
 * member, which may be missing.
 */
import type { MemberRow, MembershipGraph, MembershipLine } from "#shared/records/index.ts";

export const membersOf = ({ member, member_objects }: MembershipGraph): MemberRow[] =>
  member_objects.length > 0 ? member_objects : member ? [member] : [];

export const linesOf = ({ subscription_items }: MembershipGraph, type: MembershipLine["type"]) =>
  subscription_items.filter((line) => line.type === type);
