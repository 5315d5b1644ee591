/*
 * Lists the members assigned to the signed-in user, with buttons to refresh, reset the filters and
 * create. The same query feeds the table hook and the drawn table.
 */
import { Group } from "@mantine/core";
import { CreateButton, RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { MemberTable, useMemberTable } from "./MemberTable.tsx";
import { openMemberDialog } from "./openMemberDialog.tsx";
import { assignedMembers } from "./store.ts";

/** The members whose trainer is the signed-in user. */
export default function AssignedMembersPage() {
  // Hooks can't be called conditionally, so without a user id the query gets skip in place of an
  // argument.
  const query = useQuery(assignedMembers, useAppSelector(selectUserId) ?? skip);
  const table = useMemberTable(query.data, { withTrainer: true });
  // With isAssigned the new member starts with the signed-in user's id as its trainer.
  const create = <CreateButton label="Create Member" onClick={() => openMemberDialog({ isAssigned: true })} />;
  return (
    <Page title="Assigned Members" beside={<RefreshButton onClick={query.refresh} />} actions={create}>
      <Group gap="sm" justify="flex-end">
        <ResetButton onClick={table.resetFilters} />
      </Group>
      <MemberTable table={table} query={query} />
    </Page>
  );
}
