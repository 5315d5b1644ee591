/*
 * Puts the expenses page together from a period filter, summary cards and a table whose rows open
 * the details. List and summary are read for the same `choice.loaded`, so they describe the same
 * selection. Dialogs answer with a result, and that decides whether the form follows or both reads
 * are repeated. Offline the queries are skipped and the buttons to add and refresh are disabled.
 */
import { Group, Loader } from "@mantine/core";
import { IconRefresh } from "@tabler/icons-react";
import { useMemo } from "react";
import type { Expense } from "#shared/records/index.ts";
import { useCategories } from "#ui/catalogue/index.ts";
import { CreateButton, IconButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { OfflineOverlay } from "#ui/core/kit/page/OfflineOverlay.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { PeriodFilter } from "#ui/core/kit/period/PeriodFilter.tsx";
import { ReadFailure } from "#ui/core/kit/states.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { type Table, useTable } from "#ui/core/kit/table/useTable.ts";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { checkOnline, useOnlineStatus } from "#ui/core/server/online.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { expenseColumns, modeColumn } from "./columns.tsx";
import { ExpenseDetail } from "./ExpenseDetail.tsx";
import { ExpenseFormModal } from "./ExpenseFormModal.tsx";
import { ExpenseSummaryCards } from "./ExpenseSummaryCards.tsx";
import { categoryColors } from "./looks.ts";
import { expenseList, expenseSummary } from "./store.ts";
import { useExpenseChoice } from "./useExpenseChoice.ts";

type Choice = ReturnType<typeof useExpenseChoice>;

/** The payment-mode filter narrows what is read, and so the cards too. It holds one mode at a time. */
function useExpenseTable(rows: Expense[] | undefined, { mode, setMode }: Choice): Table<Expense> {
  const categories = useCategories("expense");
  const columns = useMemo(() => {
    // Adds the names found on the rows, since an expense may carry a category that the list
    // doesn't contain. The memo avoids building new columns on renders where neither source has
    // changed.
    const names = [...categories.map(({ name }) => name), ...(rows ?? []).map((row) => row.category_name)];
    return expenseColumns(categoryColors(names));
  }, [categories, rows]);
  const table = useTable(rows, columns);
  // The table's own members are spread first so that the two below replace them. The mode filter
  // then looks like the others to the table, though its state lives in `choice`.
  return {
    ...table,
    filters: { ...table.filters, [modeColumn.header]: mode ? [mode] : [] },
    // Takes the first of the wanted modes. An empty or missing selection gives undefined, which
    // clears the filter.
    setFilter(header, wanted) {
      if (header === modeColumn.header) setMode(wanted?.[0]);
      else table.setFilter(header, wanted);
    },
  };
}

export default function ExpensesPage() {
  const isOnline = useOnlineStatus();
  const choice = useExpenseChoice();
  // Both queries change to `skip` together when the connection goes.
  const list = useQuery(expenseList, isOnline ? choice.loaded : skip);
  const summary = useQuery(expenseSummary, isOnline ? choice.loaded : skip);
  const table = useExpenseTable(list.data, choice);
  // Compares numbers of rows: 12 left of 40 makes the cards count those 12. A filter that hides
  // nothing leaves this false, so the cards keep the summary and its comparison. The mode filter
  // has no effect here, since it has already narrowed `list.data`.
  const isFiltered = list.data !== undefined && table.rows.length < list.data.length;
  const refreshing = useBusy();
  // Rereads both, as refreshing one alone would let the rows and the totals disagree. The table
  // gets this as its `refresh` for the same reason.
  const load = () => Promise.all([list.refresh(), summary.refresh()]);
  // `&&` skips the reads if the check finds no connection.
  const refresh = () => refreshing.run(async () => (await checkOnline()) && load());

  // The dialog resolves to what `onClose` was given: `true` after a save, nothing after a cancel.
  // `void` starts the reload without waiting for it.
  async function enter(expense?: Expense) {
    if (await openDialog<boolean>((close) => <ExpenseFormModal expense={expense} onClose={close} />)) void load();
  }

  // The details are closed before the form opens, so the two don't stack. A plain close gives
  // undefined and ends here.
  async function show(expense: Expense) {
    const then = await openDialog<"edit" | "deleted">((close) => <ExpenseDetail expense={expense} onClose={close} />);
    if (then) await (then === "edit" ? enter(expense) : load());
  }

  // The period and the mode live in `choice`, the other filters in the table, so one reset
  // wouldn't be enough.
  function reset() {
    choice.reset();
    table.resetFilters();
  }

  // A failed summary is reported above the cards unless the list failed too; the table receives
  // the list's query and with it that error.
  return (
    <Page
      title="Expenses"
      beside={
        refreshing.busy ? (
          <Loader size={16} />
        ) : (
          <IconButton label="Refresh expenses" icon={IconRefresh} disabled={!isOnline} onClick={refresh} />
        )
      }
      actions={<CreateButton label="Add Expense" disabled={!isOnline} onClick={() => enter()} />}
    >
      <OfflineOverlay>
        {!list.error && <ReadFailure error={summary.error} />}
        <Group gap="sm" justify="space-between">
          <PeriodFilter period={choice.period} selectLabel="Expense date range" />
          <ResetButton label="Reset" onClick={reset} />
        </Group>
        <ExpenseSummaryCards
          period={choice.loaded.period}
          query={summary}
          filtered={isFiltered ? table.rows : undefined}
        />
        <DataTable
          label="Expenses"
          table={table}
          query={{ ...list, refresh: load }}
          empty="No expenses found"
          pageSize={10}
          onRowClick={show}
          fill
        />
      </OfflineOverlay>
    </Page>
  );
}
