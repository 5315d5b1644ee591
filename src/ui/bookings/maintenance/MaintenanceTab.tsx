/*
 * Shows the maintenance windows of one block in a table, with a button to add one and actions on
 * each row. The query delivers the windows of all blocks; the tab narrows them to its own block
 * and hands rows and columns to the table. Adding and editing both go through the maintenance
 * dialog, while deleting uses the store's action directly. Rows whose window has ended are given a
 * lock.
 */
import { Group, Text } from "@mantine/core";
import { useMemo } from "react";
import { hasEnded } from "#shared/bookings/schedule.ts";
import type { Block, MaintenanceWindow } from "#shared/records/bookings.ts";
import { CreateButton } from "#ui/core/kit/buttons.tsx";
import { actionsColumn, dateColumn, moneyColumn, numberColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { RowActions } from "../RowActions.tsx";
import { openMaintenanceDialog } from "./MaintenanceDialog.tsx";
import { deleteMaintenance, maintenance } from "./store.ts";

/**
 * One object serves all ended rows; a row that has not ended passes undefined instead.
 */
const lock = { message: "Maintenance has ended and cannot be edited/deleted" };

/**
 * The columns are built for a block because the edit action has to hand that block to the dialog
 * along with the row.
 */
const columnsFor = (block: Block) => [
  dateColumn<MaintenanceWindow>("Start Date", (row) => row.start_date, { width: 110 }),
  dateColumn<MaintenanceWindow>("End Date", (row) => row.end_date, { width: 110 }),
  numberColumn<MaintenanceWindow>("Slots Affected", (row) => row.slots_affected),
  moneyColumn<MaintenanceWindow>("Revenue Loss", (row) => row.revenue_loss),
  textColumn<MaintenanceWindow>("Notes", (row) => row.notes, {
    // Line breaks typed into the notes are kept by pre-wrap, and a long unbroken word may be split
    // anywhere to stay within the maximum width. Empty notes show as a dash.
    cell: ({ notes }) => (
      <Text inherit maw={200} style={{ whiteSpace: "pre-wrap", overflowWrap: "anywhere" }}>
        {notes || "-"}
      </Text>
    ),
  }),
  actionsColumn<MaintenanceWindow>(
    (row) => (
      <RowActions
        lock={hasEnded(row) ? lock : undefined}
        onEdit={() => openMaintenanceDialog({ block, edited: row })}
        action={() => deleteMaintenance(row.id)}
        message="Maintenance deleted successfully"
      />
    ),
    "Actions",
  ),
];

export function MaintenanceTab({ block }: { block: Block }) {
  const query = useQuery(maintenance);
  // Until data has arrived this is undefined and not an empty list. The memo keeps the same array
  // between renders while data and block stay the same.
  const rows = useMemo(() => query.data?.filter((row) => row.block_id === block.id), [query.data, block.id]);
  const columns = useMemo(() => columnsFor(block), [block]);
  const table = useTable(rows, columns);
  return (
    <>
      <Group justify="flex-end">
        <CreateButton label="New Maintenance" onClick={() => openMaintenanceDialog({ block })} />
      </Group>
      <DataTable label="Maintenance" table={table} query={query} empty="No data found." pageSize={30} fill />
    </>
  );
}
