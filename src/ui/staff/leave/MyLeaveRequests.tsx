/*
 * Lists one user's leave requests, with a delete button on each row and, when the selected
 * business has its invited flag on, a button that opens the request form. The rows come from the
 * leave query narrowed to `staffId`, so a delete or a refresh reaches the table through that query
 * and not through local state. Leave figures are not held here; `onChange` passes the news to the
 * caller.
 */
import { Group, Stack } from "@mantine/core";
import { useMemo } from "react";
import { isFlagOn } from "#shared/values/flags.ts";
import { CreateButton, DeleteButton, RefreshButton } from "#ui/core/kit/buttons.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { OfflineOverlay } from "#ui/core/kit/page/OfflineOverlay.tsx";
import { actionsColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { requestColumns, statusColumn } from "./columns.tsx";
import { LeaveRequestModal } from "./LeaveRequestModal.tsx";
import { useLeaveRows } from "./queries.ts";
import type { LeaveRow } from "./rows.ts";
import { deleteLeave } from "./store.ts";

/** A user's own requests. `onChange` is called whenever their leave figures may have changed. */
export function MyLeaveRequests({ staffId, onChange }: { staffId: number; onChange(): unknown }) {
  const isInvited = useAppSelector((state) => isFlagOn(state.auth.selectedBusiness?.pivot.is_invited));
  const { query, rows, isNoticed } = useLeaveRows(staffId);
  // `deleteLeave` fetches the list again itself, so `onDeleted` has only the caller's figures left
  // to renew. The columns are rebuilt when `onChange` changes identity: a caller that passes a new
  // function on every render undoes the memo.
  const columns = useMemo(
    () => [
      ...requestColumns,
      statusColumn({ declinedLabel: "Rejected" }),
      actionsColumn<LeaveRow>(
        ({ id }) => (
          <DeleteButton
            action={() => deleteLeave(id)}
            message="Leave request deleted successfully"
            onDeleted={onChange}
          />
        ),
        "Actions",
      ),
    ],
    [onChange],
  );
  const table = useTable(rows, columns);
  // Both reads start together. The promise ends when both have ended, and fails as soon as either
  // fails.
  const refresh = () => Promise.all([query.refresh(), onChange()]);
  const create = () => openDialog((close) => <LeaveRequestModal staffId={staffId} onClose={() => close()} />);

  return (
    <Stack gap="sm" flex={1} mih={0} pos="relative">
      <OfflineOverlay onReconnect={refresh}>
        <Group gap="sm" justify="space-between">
          <RefreshButton onClick={refresh} />
          {isInvited && <CreateButton label="Create Leave Request" onClick={create} />}
        </Group>
        <DataTable label="Leave Requests" table={table} query={query} isHighlighted={isNoticed} pageSize={10} fill />
      </OfflineOverlay>
    </Stack>
  );
}
