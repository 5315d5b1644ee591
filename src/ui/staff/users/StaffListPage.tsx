/*
 * Shows today's attendance counts above the list of staff, from which users are invited and, by an
 * owner, edited or deleted. Two queries feed the page, one for the users and one for the counts.
 * The user actions renew the user lists themselves, but not the counts, so the handlers here call
 * `recount` afterwards. The table's rows and columns and the handlers are built together in one
 * memo, because the row buttons close over the current users.
 */
import { Badge, Group, Text, Title } from "@mantine/core";
import { IconPencil, IconTrash, IconUserCheck, IconUsers, IconUserX } from "@tabler/icons-react";
import { useMemo } from "react";
import type { StaffPresenceSummary, StaffUser } from "#shared/records/staff.ts";
import { CreateButton, IconButton, RefreshButton } from "#ui/core/kit/buttons.tsx";
import { useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { confirmDelete } from "#ui/core/kit/dialogs/confirm.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { OfflineOverlay } from "#ui/core/kit/page/OfflineOverlay.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { actionsColumn, nameColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { selectIsOwner } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { type Query, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { presenceSummary } from "../attendance/store.ts";
import { roleName } from "./roles.ts";
import { StaffDialog } from "./StaffDialog.tsx";
import { deleteInviteUser, useStaffUsers } from "./store.ts";

/**
 * The record with this id is left out of the list, so it can be neither edited nor deleted from
 * here.
 */
const OWNER_RECORD = 1;

/**
 * Anything other than 1 reads as inactive. The column uses this text both as its value and on the
 * badge, so the two cannot differ.
 */
const statusOf = (user: StaffUser) => translate(user.is_active === 1 ? "Active" : "Inactive");

const userColumns = [
  textColumn<StaffUser>("#", (user) => user.id, { width: 150 }),
  nameColumn<StaffUser>("User Name", (user) => user.name),
  textColumn<StaffUser>("Phone Number", (user) => user.phone),
  textColumn<StaffUser>("Role", (user) => roleName(user.role_id)),
  textColumn<StaffUser>("Status", statusOf, {
    cell: (user) => <Badge color={user.is_active === 1 ? "green" : "red"}>{statusOf(user)}</Badge>,
  }),
];

function StaffAttendanceSummaryCards({ summary: { data, error } }: { summary: Query<StaffPresenceSummary> }) {
  // A dash means that no counts have arrived; a zero means that they have, and that this field is
  // zero or missing.
  const count = (field: keyof StaffPresenceSummary) => (data ? (data[field] ?? 0) : "—");
  return (
    <>
      <Group gap="sm">
        <Title order={2} fz="md">
          {translate("Attendance Summary")}
        </Title>
        {error && <Text c="red">{translate(error)}</Text>}
      </Group>
      <SummaryStrip>
        <MetricCard label="Total Users" value={count("total_staff")} icon={IconUsers} color="#2563EB" />
        <MetricCard label="Present" value={count("present")} icon={IconUserCheck} color="#16A34A" />
        <MetricCard label="Absent" value={count("absent")} icon={IconUserX} color="#DC2626" />
      </SummaryStrip>
    </>
  );
}

export default function StaffListPage() {
  const dispatch = useAppDispatch();
  const isOwner = useAppSelector(selectIsOwner);
  const query = useStaffUsers();
  // The counts are asked for by day, so the day is part of the query's argument.
  const summary = useQuery(presenceSummary, useToday());
  const { data: users } = query;
  const { refresh: recount } = summary;

  const { rows, columns, openForm } = useMemo(() => {
    // Without a user the dialog invites one. The invite button therefore wraps this call in a
    // function of its own, as the click event would otherwise be taken for a user. The whole user
    // list goes along, the hidden record included, so that its number is also recognised as taken.
    async function openForm(user?: StaffUser) {
      await openDialog((close) => <StaffDialog user={user} users={users ?? []} onClose={() => close()} />);
      // The counts are read again once the dialog's promise ends, whether or not anything was
      // saved.
      await recount();
    }

    async function remove({ id }: StaffUser) {
      if (!(await confirmDelete())) return;
      const deleted = await dispatch(deleteInviteUser(id));
      // A rejected action comes back as a value, so it is turned into an error here; otherwise the
      // success notice would appear for a user who still exists.
      if (deleteInviteUser.rejected.match(deleted)) throw new Error("Error while delete user. Please try again later.");
      notify.success("User deleted successfully..!");
      await recount();
    }

    const actions = actionsColumn<StaffUser>(
      (user) => (
        <>
          <IconButton label="Edit" icon={IconPencil} onClick={() => openForm(user)} />
          <IconButton label="Delete" icon={IconTrash} color="red" onClick={() => remove(user)} />
        </>
      ),
      "Actions",
    );
    // While the users are loading this stays undefined, which keeps "not loaded" apart from an
    // empty list.
    const rows = users?.filter(({ id }) => id !== OWNER_RECORD);
    // Only an owner gets the actions column; for others the shared constant is used as it is. The
    // invite button does not depend on this.
    return { rows, openForm, columns: isOwner ? [...userColumns, actions] : userColumns };
  }, [dispatch, isOwner, users, recount]);
  const table = useTable(rows, columns);

  // Serves the refresh button and the return of the connection alike, so a reconnect also clears
  // the search. The two reads run side by side.
  function refresh() {
    table.resetFilters();
    return Promise.all([query.refresh(), recount()]);
  }

  return (
    <Page title="Staff List" beside={<RefreshButton onClick={refresh} />}>
      <OfflineOverlay onReconnect={refresh}>
        <StaffAttendanceSummaryCards summary={summary} />
        <Group gap="sm" mt="xs">
          <Title order={2} fz="md" mr="auto">
            {translate("Invite Staff")}
          </Title>
          <SearchInput value={table.search} onChange={table.setSearch} />
          <CreateButton label="Invite New Staff" onClick={() => openForm()} />
        </Group>
        <DataTable
          label="Staff List"
          table={table}
          query={query}
          empty="No staffs found. Please invite new staffs."
          pageSize={30}
          fill
        />
      </OfflineOverlay>
    </Page>
  );
}
