import { useDeferredValue, useMemo, useState } from "react";
import { type Filters, filterRows, type Sort, sortRows, toggleSort } from "./arrange.ts";
import type { Column } from "./columns.tsx";

const noRows: readonly never[] = [];

/**
 * The filters, search, sort and page of a `DataTable`. The rows shown are derived from the data and all of these,
 * so a reload keeps them. Define the columns at module level or in `useMemo`.
 */
export function useTable<Row>(
  data: readonly Row[] | undefined,
  columns: readonly Column<Row>[],
  initialSort?: Sort,
  initialFilters: Filters = {},
) {
  const [filters, setFilters] = useState(initialFilters);
  const [search, setSearch] = useState("");
  const [sorts, setSorts] = useState(initialSort ? [initialSort] : []);
  const [page, setPage] = useState(1);

  // Typing stays quick while a long list is filtered behind it.
  const appliedFilters = useDeferredValue(filters);
  const appliedSearch = useDeferredValue(search);
  const sorted = useMemo(() => sortRows(data ?? noRows, columns, sorts), [data, columns, sorts]);
  const rows = useMemo(
    () => filterRows(sorted, columns, appliedFilters, appliedSearch),
    [sorted, columns, appliedFilters, appliedSearch],
  );

  return {
    data,
    columns,
    /** Every row that passes the filters, in the order shown: what an export writes. */
    rows,
    filters,
    search,
    sorts,
    page,
    setPage,
    setFilter(header: string, wanted: Filters[string]) {
      setFilters((others) => ({ ...others, [header]: wanted }));
      setPage(1);
    },
    setSearch(text: string) {
      setSearch(text);
      setPage(1);
    },
    sortBy(header: string, keepOthers: boolean) {
      setSorts(toggleSort(sorts, header, keepOthers));
      setPage(1);
    },
    resetFilters() {
      setFilters({});
      setSearch("");
      setPage(1);
    },
  };
}

export type Table<Row> = ReturnType<typeof useTable<Row>>;
