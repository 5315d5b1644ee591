/*
 * Lists the past imports of one kind, latest start first, and opens the details of the row that is
 * clicked. The open batch is remembered by id and looked up in the current query data, so each
 * reread also feeds fresh counts to the details dialog. Rereading goes on at an interval while
 * some import in the list is running, and happens once more when the details close.
 */
import { Anchor, Text } from "@mantine/core";
import { useState } from "react";
import { isImportRunning, type PastImport } from "#shared/imports/jobs.ts";
import type { ImportKind } from "#shared/imports/kinds.ts";
import { formatAmount } from "#shared/values/money.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { type Column, dateTimeColumn, numberColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useEvery } from "#ui/core/kit/useEvery.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { resourceLabel } from "../kinds.ts";
import { ImportDetailsDialog } from "./ImportDetailsDialog.tsx";
import { formatImportDateTime, importStatusOf } from "./pastImport.ts";
import { StatusBadge } from "./StatusBadge.tsx";
import { pastImports } from "./store.ts";

const REREAD_MS = 10_000;

/** The whole row opens the details; the counts only look the part. */
const linkedCount = (count: (row: PastImport) => number) => ({
  sortable: false,
  cell: (row: PastImport) => (
    <Anchor component="span" inherit>
      {formatAmount(count(row))}
    </Anchor>
  ),
});

/**
 * The two count columns take their look from linkedCount, whose anchors are plain spans; the click
 * is handled by the row.
 */
const columns: Column<PastImport>[] = [
  textColumn("Import Batch ID", (row) => row.remote_batch_id, {
    sortable: false,
    cell: (row) => (
      <>
        {row.remote_batch_id}
        <Text size="xs" c="dimmed" lineClamp={1}>
          {row.file_name}
        </Text>
      </>
    ),
  }),
  dateTimeColumn("Started At", (row) => row.started_at ?? row.created_at, {
    width: 200,
    // Sorting falls back to the creation time, but the cell does not. An import that has not
    // started is therefore placed by when it was created and shows "-".
    cell: (row) => formatImportDateTime(row.started_at),
  }),
  textColumn("Finished At", (row) => formatImportDateTime(row.finished_at), { width: 200, sortable: false }),
  numberColumn("Total", (row) => row.total_count, { sortable: false }),
  numberColumn(
    "Success",
    (row) => row.success_count,
    linkedCount((row) => row.success_count),
  ),
  numberColumn(
    "Failed",
    (row) => row.failed_count,
    linkedCount((row) => row.failed_count),
  ),
  textColumn("Status", importStatusOf, { cell: (row) => <StatusBadge status={importStatusOf(row)} /> }),
];

export function PastImportsDialog({ kind, onClose }: { kind: ImportKind; onClose(): void }) {
  const query = useQuery(pastImports, kind);
  const table = useTable(query.data, columns, { header: "Started At", descending: true });
  // Holding the row itself would freeze the details at the counts of the moment it was clicked.
  const [openedId, setOpenedId] = useState<string>();
  // If a reread no longer contains the id, this becomes undefined and the details dialog is taken
  // away.
  const opened = query.data?.find(({ id }) => id === openedId);
  // The condition is worked out from the latest data on each render, so the timer stops once no
  // row is running.
  useEvery(REREAD_MS, Boolean(query.data?.some(isImportRunning)), query.refresh);

  function closeDetails() {
    setOpenedId(undefined);
    // The timer may be idle by now, so this brings the list up to date with what happened while
    // the details were open.
    void query.refresh();
  }

  return (
    <>
      <Dialog
        title={`${translate("Past")} ${resourceLabel(kind)} ${translate("Imports")}`}
        size={1120}
        onClose={onClose}
      >
        <DataTable
          label="Past Imports"
          table={table}
          query={query}
          empty="No past imports found"
          onRowClick={({ id }) => setOpenedId(id)}
        />
      </Dialog>
      {opened && <ImportDetailsDialog kind={kind} batch={opened} onClose={closeDetails} />}
    </>
  );
}
