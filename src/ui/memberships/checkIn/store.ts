import dayjs from "dayjs";
import type { LightMember, MemberAttendance } from "#shared/records/index.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import { selectSettings } from "#ui/core/settings/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { autoCheckoutOf, presenceOf, visitTimes } from "./visit.ts";

/** A member's last visit may be under any of their memberships. A group's entries hold its other members too. */
export const memberPresence = querySlice(
  "memberPresence",
  "subscriptionAttendance/fetchPresence",
  async ({ memberId, membershipIds }: { memberId: number; membershipIds: number[] }, { server }) => {
    await requireOnline();
    const read = (id: number) => server.get<{ data?: MemberAttendance[] }>(`subscriptions/attendance/${id}`);
    const visits = (await Promise.all(membershipIds.map(read))).flatMap(({ data = [] }) => data);
    return presenceOf(visits, memberId);
  },
  { logAs: "Error while fetching subscription attendance", watches: [] },
);

interface Entry {
  member: LightMember;
  membershipId: number;
  /** The server refuses an entry that would do the opposite, as when another desk was quicker. */
  direction: "in" | "out";
  notes: string;
}

export const recordVisit = asyncAction(
  "attendance/manualAttendanceEntry",
  async ({ member, membershipId, direction, notes }: Entry, { server, getState }) => {
    await requireOnline();
    await server.post("subscriptions/attendance", {
      member_id: member.id,
      subscription_id: membershipId,
      phone_number: member.mobile ?? "",
      direction,
      notes,
      ...visitTimes(dayjs(), autoCheckoutOf(selectSettings(getState()))),
      entry_method: "manual",
      location: "desktop",
      entry_notes: "",
    });
  },
  // Visits live on the server alone. The lists that show them watch memberships.
  { changes: ["subscription"] },
);
