/*
 * Shows the visit history beside the card, both for the same member. The visits are read once for
 * the whole membership and filtered here, so switching members needs no new request for them. The
 * card also needs an active membership; otherwise an empty state takes its place.
 */
import { Group, Paper, Select, Stack } from "@mantine/core";
import { IconIdOff } from "@tabler/icons-react";
import { useState } from "react";
import { isMembershipActive } from "#shared/memberships/status.ts";
import type { MembershipGraph } from "#shared/records/index.ts";
import { AttendanceHistory, membershipVisits } from "#ui/attendance/index.ts";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { MembershipCard } from "../cards/MembershipCard.tsx";
import { membersOf } from "./membersAndLines.ts";

/** The visits and the card of one of the membership's members at a time. */
export function MembershipAttendanceTab({ membership }: { membership: MembershipGraph }) {
  const visits = useQuery(membershipVisits, membership.id);
  const members = membersOf(membership);
  const [chosenId, setChosenId] = useState<number | null>(null);
  // Falls back to the first member before a choice is made, or when the chosen one is no longer in
  // the list. With no members it is undefined: the select disappears, the history is unfiltered
  // and no card is shown.
  const member = members.find(({ id }) => id === chosenId) ?? members[0];
  // The history and the card are keyed by member, so a switch mounts them afresh and no state of
  // the previous member lingers.
  return (
    <Group gap="sm" align="stretch" wrap="nowrap" flex={1} mih={0}>
      <Stack gap="sm" flex={7}>
        {member && (
          <Select<number>
            w={260}
            label={translate("Select Member")}
            readOnly={members.length === 1}
            data={members.map(({ id, member_name }) => ({ value: id, label: member_name }))}
            value={member.id}
            onChange={setChosenId}
          />
        )}
        <Loaded query={visits}>
          {(all) => (
            <AttendanceHistory
              key={member?.id}
              visits={all.filter((visit) => !member || visit.member_id === member.id)}
            />
          )}
        </Loaded>
      </Stack>
      <Paper withBorder component="section" aria-label={translate("Membership Card")} flex={5} p="sm" display="flex">
        {member && isMembershipActive(membership) ? (
          <MembershipCard key={member.id} subscriptionId={membership.id} member={member} />
        ) : (
          <EmptyState icon={IconIdOff} message="Membership card unavailable." />
        )}
      </Paper>
    </Group>
  );
}
