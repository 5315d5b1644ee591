/*
 * Shows one import batch: its counts, its error and its queue items, with a switch between failed
 * rows and all rows. The items are queried by the batch's queue id, while the counts come from the
 * batch passed in by the parent. Those two sources can drift apart during a run, so an effect
 * compares them on each new batch object and refreshes the items when they lag.
 */
import { Alert, Anchor, Checkbox, Code, Group, Stack, Text } from "@mantine/core";
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { errorTextOf, type ImportQueueItem, type PastImport } from "#shared/imports/jobs.ts";
import type { ImportKind } from "#shared/imports/kinds.ts";
import { formatAmount } from "#shared/values/money.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { LoadingState } from "#ui/core/kit/states.tsx";
import type { Column } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { resourceLabel } from "../kinds.ts";
import { StatusBadge } from "./StatusBadge.tsx";
import { importItems } from "./store.ts";

/**
 * An item counts as failed by its status in any letter case, or by having an error text even if
 * its status says otherwise.
 */
const hasFailed = (item: ImportQueueItem) =>
  item.status?.toLowerCase() === "failed" || Boolean(errorTextOf(item.error));

/**
 * A string payload is shown as it stands; anything else is written as JSON with an indent of two.
 */
const showPayload = (payload: unknown) =>
  openDialog((close) => (
    <Dialog title="Payload" size={560} onClose={() => close()}>
      <Code block style={{ whiteSpace: "pre-wrap" }}>
        {typeof payload === "string" ? payload : JSON.stringify(payload, null, 2)}
      </Code>
    </Dialog>
  ));

const plainColumns: Column<ImportQueueItem>[] = [
  { header: "#", width: 70, cell: (item) => item.row_id ?? "-" },
  {
    header: "Resource ID",
    width: 250,
    // A row without a payload keeps its link, but dimmed and disabled, so the cells line up.
    cell: ({ resource_id, payload }) => (
      <Group gap="sm" wrap="nowrap">
        {resource_id ?? "-"}
        <Anchor
          component="button"
          inherit
          disabled={!payload}
          c={payload ? undefined : "dimmed"}
          onClick={() => showPayload(payload)}
        >
          {translate("View Payload")}
        </Anchor>
      </Group>
    ),
  },
  { header: "Status", width: 120, cell: ({ status }) => (status ? <StatusBadge status={status} /> : "-") },
];

const errorColumn: Column<ImportQueueItem> = {
  header: "Error",
  // A failed item without an error text shows "-", while an item that has not failed leaves the
  // cell empty. The pre-line style keeps line breaks within the error text.
  cell: (item) => <span style={{ whiteSpace: "pre-line" }}>{hasFailed(item) && (errorTextOf(item.error) ?? "-")}</span>,
};

const columnsWithError = [...plainColumns, errorColumn];

/** `batch` is the list's own row, so the details follow it while it runs. */
export function ImportDetailsDialog({
  kind,
  batch,
  onClose,
}: {
  kind: ImportKind;
  batch: PastImport;
  onClose(): void;
}) {
  const query = useQuery(importItems, batch.import_queue_id);
  const [isErrorsOnly, setIsErrorsOnly] = useState(true);
  // Stays undefined until the items have arrived, which keeps "not loaded" apart from "no
  // failures".
  const failed = useMemo(() => query.data?.filter(hasFailed), [query.data]);
  const shown = isErrorsOnly ? failed : query.data;
  // With all rows shown, the error column appears just when at least one item has failed. In the
  // errors-only view it is there even if the table is empty.
  const table = useTable(shown, isErrorsOnly || failed?.length ? columnsWithError : plainColumns);

  // With 40 items loaded and a batch at 45 successes and 5 failures, 40 < 50 means the items are
  // behind. Before the first load there is nothing to compare, so the answer is false.
  const isBehind = query.data !== undefined && query.data.length < batch.success_count + batch.failed_count;
  // An effect event reads the latest isBehind and query without making them dependencies.
  // Otherwise a refresh that still falls short could set off the next one at once, instead of
  // waiting for a new batch.
  const catchUp = useEffectEvent(() => isBehind && query.refresh());
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new reading of the batch is the reason to look
  useEffect(() => void catchUp(), [batch]);

  function chooseRows(errorsOnly: boolean) {
    setIsErrorsOnly(errorsOnly);
    // The other selection may have fewer pages than the one now open, so paging starts again from
    // the first.
    table.setPage(1);
  }

  // A refresh with items already on screen does not count as loading, so the table stays in place
  // while it runs.
  const isLoading = query.loading && !query.data;
  return (
    <Dialog title="Import Details" size={1000} onClose={onClose}>
      <Stack gap="sm">
        <Text c="dimmed">{`${resourceLabel(kind)} ${translate("import")}`}</Text>
        <SummaryStrip>
          <MetricCard
            label="Import Batch ID"
            value={
              <Text size="sm" fw={600}>
                {batch.id}
              </Text>
            }
          />
          <MetricCard label="Success Count" value={formatAmount(batch.success_count)} />
          <MetricCard label="Failed Count" value={formatAmount(batch.failed_count)} />
        </SummaryStrip>
        {batch.error && <Alert color="red">{translate(batch.error)}</Alert>}
        <Group justify="space-between">
          <Text>{`${translate(isErrorsOnly ? "Showing errors only" : "Showing all rows")} (${shown?.length ?? 0})`}</Text>
          <Checkbox
            label={translate("Show Errors Only")}
            checked={isErrorsOnly}
            disabled={isLoading}
            onChange={({ target }) => chooseRows(target.checked)}
          />
        </Group>
        {isLoading ? (
          <LoadingState message="Loading import details..." />
        ) : (
          <DataTable label="Import Details" table={table} query={query} empty="No failed rows details available" />
        )}
      </Stack>
    </Dialog>
  );
}
