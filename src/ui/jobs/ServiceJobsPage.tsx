/*
 * Lists the service jobs in a table and opens the details of the row that is clicked. Creating and
 * editing share one dialog, and the list is loaded again after a dialog that reports a change. The
 * detail window gets the same refresh and the same edit function, so it needs no access to the
 * list itself.
 */
import { Group } from "@mantine/core";
import { useState } from "react";
import type { LightJob, ServiceJob } from "#shared/records/index.ts";
import { CreateButton, RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { byText, type Column, nameColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { ServiceJobDetailModal } from "./detail/ServiceJobDetailModal.tsx";
import { ServiceJobModal } from "./form/ServiceJobModal.tsx";
import { JobStatusBadge } from "./status.tsx";
import { serviceJobs } from "./store.ts";
import { deliveredAt, expectedAt, formatJobDateTime, orderedAt } from "./times.ts";

/**
 * The column is given the plain number as its value, and the formatted text goes to the cell
 * alone.
 */
const timeColumn = (header: string, timeOf: (job: LightJob) => number | null) =>
  textColumn(header, timeOf, { width: 165, cell: (job) => formatJobDateTime(timeOf(job)) });

/**
 * The list is made once, outside the component, so the table gets the same array with every
 * drawing.
 */
const columns: Column<LightJob>[] = [
  nameColumn<LightJob>("Name", (job) => job.party?.name ?? null, byText),
  nameColumn<LightJob>("Product", (job) => job.product?.name ?? null, byText),
  textColumn<LightJob>("Service No.", (job) => job.reference_number, { ...byText, width: 110 }),
  { header: "Status", width: 110, cell: (job) => <JobStatusBadge status={job.status} /> },
  timeColumn("Ordered Date", orderedAt),
  timeColumn("Expected Delivery Date", expectedAt),
  timeColumn("Actual Delivery Date", deliveredAt),
];

export default function ServiceJobsPage() {
  const query = useQuery(serviceJobs);
  const table = useTable(query.data, columns);
  // Holds the clicked row itself and decides whether the detail window is there; undefined means
  // it is closed.
  const [shown, setShown] = useState<LightJob>();

  // Without a job the dialog creates one; with a job it edits that one.
  async function enter(job?: ServiceJob) {
    // The details close first, so that the edit dialog does not open on top of them or leave them
    // showing the job as it was before.
    setShown(undefined);
    // The dialog's answer is awaited, and a dialog closed without true leaves the list as it is.
    if (await openDialog<boolean>((close) => <ServiceJobModal job={job} onClose={close} />)) void query.refresh();
  }

  return (
    <Page title="Service Jobs" beside={<RefreshButton onClick={query.refresh} />}>
      <Group gap="sm">
        <ResetButton onClick={table.resetFilters} />
        <Group ml="auto">
          <CreateButton label="Create Service Job" onClick={() => enter()} />
        </Group>
      </Group>
      <DataTable label="Service Jobs" table={table} query={query} pageSize={10} onRowClick={setShown} fill />
      {shown && (
        <ServiceJobDetailModal
          row={shown}
          onChanged={query.refresh}
          onEdit={enter}
          onClose={() => setShown(undefined)}
        />
      )}
    </Page>
  );
}
