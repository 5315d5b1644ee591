/*
 * Shows everybody's leave requests and lets a decider approve or reject the pending ones after a
 * confirmation. The page component holds the query and hands its rows to a keyed inner list, which
 * holds the search and the range of creation days. Rows pass through the day range first and then
 * through the table's own search and paging. A refresh clears both filters before it reads again.
 */
import { Group, Text } from "@mantine/core";
import { useMemo, useState } from "react";
import { useLocation } from "react-router";
import type { LeaveDecision } from "#shared/records/staff.ts";
import { localDay } from "#shared/time/dates.ts";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { RefreshButton } from "#ui/core/kit/buttons.tsx";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { ReportDateRangePicker } from "#ui/core/kit/period/PeriodFilter.tsx";
import { type Column, dateColumn, dateTimeColumn, nameColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { translate } from "#ui/i18n/index.ts";
import { capitalised, reasonColumn, statusColumn } from "./columns.tsx";
import { DecisionButtons } from "./DecisionButtons.tsx";
import { useLeaveRows } from "./queries.ts";
import type { LeaveRow } from "./rows.ts";

function confirmDecision(decision: LeaveDecision) {
  // Only a decline is shown as dangerous, in red with the word "Reject"; an approval gets green
  // and "Approve".
  const danger = decision === "decline";
  // The sentence is cut into three translated pieces so that the verb alone is coloured. The
  // explicit spaces are needed because JSX drops white space that contains a line break.
  const message = (
    <>
      {translate("Do you want to")}{" "}
      <Text span fw={600} c={danger ? "red" : "green"}>
        {translate(danger ? "Reject" : "Approve")}
      </Text>{" "}
      {translate("this leave request?")}
    </>
  );
  return confirm({ title: "Are you sure?", message, confirmLabel: "Yes", cancelLabel: "No", danger });
}

// No column sorts, and the search looks at the name alone.
const shownOnly = { value: undefined };

const columns: Column<LeaveRow>[] = [
  { header: "#", cell: (row) => row.id },
  nameColumn("Name", (row) => capitalised(row.name), { sortable: false }),
  dateColumn<LeaveRow>("From", (row) => row.leave_from, { ...shownOnly, width: 110 }),
  dateColumn<LeaveRow>("To", (row) => row.leave_to, { ...shownOnly, width: 110 }),
  { header: "Days", width: 80, cell: (row) => `${Number(row.leave_days)} ${translate("Days")}` },
  { ...reasonColumn, ...shownOnly },
  dateTimeColumn<LeaveRow>("Created At", (row) => row.created_at, shownOnly),
  { ...statusColumn(), ...shownOnly },
  {
    header: "Actions",
    align: "right",
    // A request that has been decided shows a dash, so its decision cannot be changed from this
    // list.
    cell: (row) =>
      row.is_approval === "pending" ? (
        <DecisionButtons request={row} declineLabel="Reject" onChoose={confirmDecision} />
      ) : (
        "-"
      ),
  },
];

function RequestList({ query, rows, isNoticed }: ReturnType<typeof useLeaveRows>) {
  const [created, setCreated] = useState<PeriodBounds>({});
  const inRange = useMemo(
    () =>
      rows?.filter((row) => {
        // The time of creation is reduced to the local day, so both ends of the range are
        // inclusive: a row made late on 2026-03-05 stays when the range ends on that day. A
        // missing bound falls back to the row's own day, which makes its comparison true.
        const day = localDay(row.created_at);
        return day >= (created.startDate ?? day) && day <= (created.endDate ?? day);
      }),
    [rows, created],
  );
  const table = useTable(inRange, columns);

  function refresh() {
    table.resetFilters();
    setCreated({});
    return query.refresh();
  }

  return (
    <>
      <Group gap="sm">
        <SearchInput value={table.search} onChange={table.setSearch} />
        <ReportDateRangePicker value={created} onChange={setCreated} />
        <RefreshButton onClick={refresh} />
      </Group>
      <DataTable
        label="Leave Request"
        table={table}
        query={query}
        empty="No leave requests found."
        isHighlighted={isNoticed}
        pageSize={30}
        fill
      />
    </>
  );
}

export default function StaffLeaveRequestsPage() {
  // This hook must stay outside the keyed list. It reloads when the location key differs from the
  // one it remembers, and a remounted hook would start out remembering the new key.
  const requests = useLeaveRows();
  // Each arrival starts the list afresh, so that no filter hides the request of a notice.
  const { key } = useLocation();
  return (
    <Page title="Leave Request">
      <RequestList key={key} {...requests} />
    </Page>
  );
}
