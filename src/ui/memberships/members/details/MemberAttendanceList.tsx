/*
 * Shows the visits of one member, with a select that narrows them to one membership. The two
 * queries are independent: the history waits for the visits, while the memberships supply the
 * options and the numbers that the history looks up.
 */
import { Select } from "@mantine/core";
import { useState } from "react";
import { AttendanceHistory, memberVisits } from "#ui/attendance/index.ts";
import { Loaded } from "#ui/core/kit/states.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { memberMemberships } from "../../list/store.ts";

/**
 * Stands for no filter, so it must not be the id of a membership.
 */
const ALL = 0;

/** The member's own visits: a group's membership has those of the others too. */
export function MemberAttendanceList({ memberId }: { memberId: number }) {
  const visits = useQuery(memberVisits, memberId);
  const memberships = useQuery(memberMemberships, memberId).data ?? [];
  // The choice is also the key of the history, so a change mounts it anew and drops its inner
  // state.
  const [chosenId, setChosenId] = useState<number>(ALL);
  const options = memberships.map(({ id, subscription_number }) => ({ value: id, label: subscription_number || "-" }));
  // Fills the list when there are no memberships. It is disabled, so its -1 can't be chosen and
  // the filter needs no case for it.
  const none = { value: -1, label: translate("No Subscription available"), disabled: true };
  return (
    <>
      <Select<number>
        w={240}
        aria-label={translate("Select Subscription")}
        data={[{ value: ALL, label: translate("All Subscription") }, ...(options.length > 0 ? options : [none])]}
        value={chosenId}
        onChange={(id) => setChosenId(id ?? ALL)}
      />
      <Loaded query={visits}>
        {(all) => (
          <AttendanceHistory
            key={chosenId}
            visits={all.filter((visit) => chosenId === ALL || visit.subscription_id === chosenId)}
            numberOf={(id) => options.find(({ value }) => value === id)?.label}
          />
        )}
      </Loaded>
    </>
  );
}
