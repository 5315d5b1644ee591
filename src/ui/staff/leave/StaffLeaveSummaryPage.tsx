/*
 * Shows the leave figures of everybody for the current calendar year, one row per user.
 * `useYearBalances` is called without a user, so the server's answer goes unfiltered into the
 * table, which adds the search and the paging. Nothing is calculated here: each figure, the
 * balance included, is shown as the server gave it.
 */
import { Group } from "@mantine/core";
import type { LeaveBalanceSummary } from "#shared/records/staff.ts";
import { RefreshButton } from "#ui/core/kit/buttons.tsx";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { nameColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { capitalised } from "./columns.tsx";
import { useYearBalances } from "./queries.ts";

/**
 * Passing the plain number as the column's value, with no cell of its own, keeps the figures
 * right-aligned and alike.
 */
const daysColumn = (header: string, days: (row: LeaveBalanceSummary) => number) =>
  textColumn<LeaveBalanceSummary>(header, days, { align: "right" });

const columns = [
  nameColumn<LeaveBalanceSummary>("Name", (row) => capitalised(row.name ?? "")),
  daysColumn("Allowed Leaves", (row) => row.allowed_leave),
  daysColumn("Total Requested", (row) => row.total_requested),
  daysColumn("Approved Leaves", (row) => row.taken_leave),
  daysColumn("Declined", (row) => row.declined_leave),
  daysColumn("Pending", (row) => row.pending_leave),
  daysColumn("Leave Balance", (row) => row.leave_balance),
  daysColumn("LOP", (row) => row.lop),
];

export default function StaffLeaveSummaryPage() {
  const query = useYearBalances();
  const table = useTable(query.data, columns);

  // The search is cleared first, so the new answer is shown in full.
  function refresh() {
    table.resetFilters();
    return query.refresh();
  }

  return (
    <Page title="Leave Summary" beside={<RefreshButton onClick={refresh} />}>
      <Group gap="sm">
        <SearchInput value={table.search} onChange={table.setSearch} />
      </Group>
      <DataTable label="Leave Summary" table={table} query={query} empty="No leave summary found." pageSize={30} fill />
    </Page>
  );
}
