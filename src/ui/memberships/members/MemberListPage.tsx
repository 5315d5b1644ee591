/*
 * Shows the members created within a chosen period, newest first. The period yields two bounds,
 * these narrow the loaded members, and the result goes to the table hook, which keeps filters of
 * its own. Period and table filters are separate states, so the reset has to clear both.
 */
import { Group } from "@mantine/core";
import { useMemo } from "react";
import type { LightMember } from "#shared/records/index.ts";
import { toLocalTime } from "#shared/time/dates.ts";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { CreateButton, RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { PeriodFilter } from "#ui/core/kit/period/PeriodFilter.tsx";
import { usePeriod } from "#ui/core/kit/period/usePeriod.ts";
import { selectIsOwner } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { MemberTable, useMemberTable } from "./MemberTable.tsx";
import { openMemberDialog } from "./openMemberDialog.tsx";
import { useMembers } from "./store.ts";

/** Newest first. Either bound may be missing. */
function createdWithin(members: readonly LightMember[], { startDate, endDate }: PeriodBounds): LightMember[] {
  // The time part of a bound is cut off, so whole days count. A missing bound becomes an infinity
  // that lets through all times on its side. With an endDate on 5 March, a member created that
  // evening is still in, because the bound is moved to the end of the day.
  const first = toLocalTime(startDate?.slice(0, 10))?.valueOf() ?? -Infinity;
  const last = toLocalTime(endDate?.slice(0, 10))?.endOf("day").valueOf() ?? Infinity;
  // Each time is parsed once, and the new array keeps the sort from reordering the query's own
  // data. A member without a usable created_at counts as 0, so it sorts behind the later ones.
  return members
    .map((member) => ({ member, time: toLocalTime(member.created_at)?.valueOf() ?? 0 }))
    .filter(({ time }) => time >= first && time <= last)
    .sort((a, b) => b.time - a.time)
    .map(({ member }) => member);
}

export default function MemberListPage() {
  const query = useMembers();
  const period = usePeriod("all-time");
  const bounds = period.key === "custom" ? period.custom : period.bounds;
  // Undefined data is passed on as it is, so the table gets no empty list while nothing has been
  // read.
  const members = useMemo(() => query.data && createdWithin(query.data, bounds), [query.data, bounds]);
  const table = useMemberTable(members, { withTrainer: useAppSelector(selectIsOwner) });

  function resetMemberFilters() {
    period.reset();
    table.resetFilters();
  }

  return (
    <Page
      title="Members"
      beside={<RefreshButton onClick={query.refresh} />}
      actions={<CreateButton label="Create Member" onClick={() => openMemberDialog()} />}
    >
      <Group gap="sm" wrap="nowrap">
        <PeriodFilter period={period} label="Created Date Range" />
        <Group gap="sm" ml="auto" wrap="nowrap">
          <ResetButton label="Reset" onClick={resetMemberFilters} />
        </Group>
      </Group>
      <MemberTable table={table} query={query} />
    </Page>
  );
}
