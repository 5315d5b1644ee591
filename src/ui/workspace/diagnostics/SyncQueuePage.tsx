/*
 * Lists the sync queue in a searchable table, thirty rows to a page. The query delivers the rows,
 * the table hook holds the search text, and the refresh button asks the query to read again. The
 * page only displays the queue and has no action that changes an entry.
 */
import type { ApiData } from "#ui/core/bridge.ts";
import { RefreshButton } from "#ui/core/kit/buttons.tsx";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { DevModeLayout } from "./DevModeLayout.tsx";
import { syncQueue } from "./store.ts";

/**
 * The row type is derived from the bridge's answer, so a field renamed there shows up as a type
 * error in the columns below.
 */
type QueueRow = ApiData<"getSyncQueue">[number];

const columns = [
  textColumn<QueueRow>("#", (row) => row.id),
  textColumn<QueueRow>("Operation", (row) => row.operation),
  textColumn<QueueRow>("Resource ID", (row) => row.resource_id),
  textColumn<QueueRow>("Resource Type", (row) => row.resource_type),
];

export default function SyncQueuePage() {
  const query = useQuery(syncQueue);
  const table = useTable(query.data, columns);
  const tools = (
    <>
      <RefreshButton onClick={query.refresh} />
      <SearchInput value={table.search} onChange={table.setSearch} />
    </>
  );
  return (
    <DevModeLayout title="Sync Queue" tools={tools}>
      <DataTable pageSize={30} label="Sync Queue" table={table} query={query} empty="No items in queue." fill />
    </DevModeLayout>
  );
}
