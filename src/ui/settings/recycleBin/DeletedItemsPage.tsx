/*
 * Shows one recycle bin as a table, picked by the path of the route from the page definitions. The
 * fetched records pass through the page's own rule and the type select before they reach the
 * table, whose last column restores or purges a row. The refresh button and a reconnect both
 * reload the same query.
 */
import { Group, Select } from "@mantine/core";
import { useMemo, useState } from "react";
import { useLocation } from "react-router";
import { RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { OfflineOverlay } from "#ui/core/kit/page/OfflineOverlay.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { RouteTabsHeader } from "#ui/core/kit/page/tabs.tsx";
import { actionsColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { BinActions } from "./BinActions.tsx";
import { type BinPage, binPages } from "./binPages.tsx";
import type { DeletedRecord } from "./store.ts";

/**
 * Means no filter by type, so it must differ from the type values that records carry.
 */
const ALL_TYPES = "All";
/**
 * Derived from the definitions, so a new page gets its tab without a change here.
 */
const tabs = binPages.map(({ to, label }) => ({ to, title: label }));

function BinList({ page }: { page: BinPage }) {
  const { bin, holds, typeFilter } = page;
  const query = useQuery(bin.list, undefined);
  const [type, setType] = useState(ALL_TYPES);
  // Two pages may read the same bin, and holds keeps the records of this one; a page without it
  // keeps them all. The result stays undefined until the query has data.
  const records = useMemo(
    () => query.data?.filter((record) => (holds?.(record) ?? true) && (type === ALL_TYPES || record.type === type)),
    [query.data, holds, type],
  );
  const columns = useMemo(
    () => [
      ...page.columns,
      actionsColumn<DeletedRecord>((record) => <BinActions page={page} record={record} />, "Actions"),
    ],
    [page],
  );
  const table = useTable(records, columns);

  // The type select is not one of the table's own filters, so its state needs a reset of its own.
  function resetFilters() {
    table.resetFilters();
    setType(ALL_TYPES);
  }

  return (
    <Page title={page.title} beside={<RefreshButton onClick={query.refresh} />}>
      <OfflineOverlay onReconnect={query.refresh}>
        <RouteTabsHeader tabs={tabs} />
        <Group gap="sm">
          <ResetButton onClick={resetFilters} />
          {typeFilter && (
            <Select
              aria-label={translate("Type")}
              ml="auto"
              data={translateOptions([{ value: ALL_TYPES, label: typeFilter.label }, ...typeFilter.options])}
              value={type}
              onChange={(chosen) => setType(chosen ?? ALL_TYPES)}
            />
          )}
        </Group>
        <DataTable label="Deleted Items" table={table} query={query} empty={page.empty} fill />
      </OfflineOverlay>
    </Page>
  );
}

export default function DeletedItemsPage() {
  const { pathname } = useLocation();
  // The path must match in full; one that belongs to no page renders nothing.
  const page = binPages.find(({ to }) => to === pathname);
  return page && <BinList page={page} />;
}
