/*
 * Shows the leave requests in a table and opens the details of a clicked one in a dialog. A
 * pending request can be approved or declined from there. The dialog closes as soon as a decision
 * is chosen, and the outcome is reported by a notification, so the user is back at the table while
 * the request is on its way.
 */
import { SimpleGrid } from "@mantine/core";
import { useState } from "react";
import { formatDate } from "#shared/time/dates.ts";
import { RefreshButton } from "#ui/core/kit/buttons.tsx";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { OfflineOverlay } from "#ui/core/kit/page/OfflineOverlay.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { requestColumns, statusColumn } from "./columns.tsx";
import { DecisionButtons } from "./DecisionButtons.tsx";
import { useLeaveRows } from "./queries.ts";
import type { LeaveRow } from "./rows.ts";

/**
 * Kept outside the component so that the array stays the same between renders.
 */
const columns = [...requestColumns, statusColumn()];

function RequestDetails({ row, onClose }: { row: LeaveRow; onClose(): void }) {
  // Handed to the buttons as onChoose. It has to answer true, as false would stop the decision.
  // The sending goes on although the dialog with its buttons is gone by then.
  function closeAndSend() {
    onClose();
    return true;
  }
  // The number of days is turned into a number for display, so a text like "2.00" reads as 2. The
  // buttons are left out once a request has been decided.
  return (
    <Dialog title="Leave Request Details" onClose={onClose}>
      <SimpleGrid cols={2} verticalSpacing="sm" mb="sm">
        <Detail label="Name:">{row.name}</Detail>
        <Detail label="Leave Days :">{Number(row.leave_days)}</Detail>
        <Detail label="Leave From :">{formatDate(row.leave_from)}</Detail>
        <Detail label="Leave To :">{formatDate(row.leave_to)}</Detail>
        <Detail label="Reason :">{row.notes}</Detail>
        <Detail label="Approved By :">{row.approver}</Detail>
      </SimpleGrid>
      {row.is_approval === "pending" && (
        <DecisionButtons request={row} declineLabel="Decline" onChoose={closeAndSend} />
      )}
    </Dialog>
  );
}

export default function LeaveRequestsPage() {
  // One hook gives the query for refreshing, the rows for the table and the test for which rows to
  // highlight.
  const { query, rows, isNoticed } = useLeaveRows();
  const table = useTable(rows, columns);
  // Holds the clicked row as it was, so a refresh of the table does not alter the open dialog.
  const [opened, setOpened] = useState<LeaveRow | null>(null);
  return (
    <Page title="Leave Requests" beside={<RefreshButton onClick={query.refresh} />}>
      <OfflineOverlay onReconnect={query.refresh}>
        <DataTable<LeaveRow>
          label="Leave Requests"
          table={table}
          query={query}
          isHighlighted={isNoticed}
          onRowClick={setOpened}
          pageSize={10}
          fill
        />
      </OfflineOverlay>
      {opened && <RequestDetails row={opened} onClose={() => setOpened(null)} />}
    </Page>
  );
}
