/*
 * Lists the holidays in a table with filters, and offers to create, edit and delete them. The list
 * comes from the shared holiday query, and the actions of the store fetch that query again after a
 * change, so nothing here has to reload the table. Creating and editing go through the same
 * dialog.
 */
import { Group } from "@mantine/core";
import { IconPencil } from "@tabler/icons-react";
import type { Holiday } from "#shared/records/staff.ts";
import { CreateButton, DeleteButton, IconButton, RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { OfflineOverlay } from "#ui/core/kit/page/OfflineOverlay.tsx";
import { actionsColumn, nameColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { HolidayModal } from "./HolidayModal.tsx";
import { deleteHoliday, useHolidays } from "./store.ts";

/**
 * With a holiday the dialog edits it, without one it creates a new one. That is why the create
 * button must call this without passing on its click event, which would be taken for a holiday.
 */
const openForm = (holiday?: Holiday) =>
  openDialog((close) => <HolidayModal holiday={holiday} onClose={() => close()} />);

const columns = [
  nameColumn<Holiday>("Name", (holiday) => holiday.name, { filter: { kind: "text", placeholder: "Enter Name" } }),
  textColumn<Holiday>("Date", (holiday) => holiday.date, { filter: { kind: "text", placeholder: "Enter Date" } }),
  actionsColumn<Holiday>(
    (holiday) => (
      <>
        <IconButton label="Edit" icon={IconPencil} onClick={() => openForm(holiday)} />
        <DeleteButton action={() => deleteHoliday(holiday.id)} message="Holiday deleted successfully" />
      </>
    ),
    "Actions",
  ),
];

/** The content of the settings' holiday page. */
export function HolidayList() {
  const query = useHolidays();
  // The table holds the filters, so the reset button acts on it and leaves the query alone, while
  // refresh does the opposite.
  const table = useTable(query.data, columns);
  return (
    <OfflineOverlay onReconnect={query.refresh}>
      <Group gap="sm">
        <RefreshButton onClick={query.refresh} />
        <ResetButton onClick={table.resetFilters} />
        <Group ml="auto">
          <CreateButton label="Create Holiday" onClick={() => openForm()} />
        </Group>
      </Group>
      <DataTable label="Holiday" table={table} query={query} pageSize={10} fill />
    </OfflineOverlay>
  );
}
