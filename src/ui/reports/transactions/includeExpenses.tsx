/*
 * Provides the switch that adds expenses to a report and the hook that acts on it. The switch is a
 * ReportFilter holding a boolean. The hook reads that boolean from the report's choice, runs the
 * expense query when it is on, and presents two queries to the screen as one.
 */
import { Button, Tooltip } from "@mantine/core";
import { IconCheck } from "@tabler/icons-react";
import { useMemo } from "react";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { type Query, type QuerySlice, skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import type { Choice, FilterProps, ReportFilter } from "../frame/report.ts";

function IncludeExpensesButton({ value: isOn, onChange }: FilterProps<boolean>) {
  // The comparison ignores case. Until a role is known the button stays disabled.
  const role = useAppSelector((state) => state.initInstall.role?.name.toLowerCase());
  return (
    <Tooltip label={translate("When enabled, expenses for the selected period are added to this report.")}>
      <Button
        variant={isOn ? "light" : "default"}
        color="pink"
        aria-pressed={isOn}
        leftSection={isOn && <IconCheck size={16} />}
        disabled={role !== "owner" && role !== "admin"}
        onClick={() => onChange(!isOn)}
      >
        {translate("Include expenses")}
      </Button>
    </Tooltip>
  );
}

export const includeExpenses: ReportFilter<boolean> = {
  initial: false,
  draw: (props) => <IncludeExpensesButton {...props} />,
  survivesReset: true,
};

/**
 * Joins a report's read with the period's expenses while they are included. The result waits for both and fails
 * with either, so that no total is ever shown or saved short of its expenses.
 */
export function useExpenseReport<Books, Expenses, Data>(
  books: Query<Books>,
  slice: QuerySlice<Expenses, PeriodBounds>,
  { bounds, filters, prompt }: Choice<{ includeExpenses: boolean }>,
  join: (books: Books, expenses?: Expenses) => Data,
): Query<Data> {
  // While the report has a prompt, expenses are not requested even if the switch is on.
  const isWanted = filters.includeExpenses && !prompt;
  const expenses = useQuery(slice, isWanted ? bounds : skip);
  // The join is rerun when its identity changes, so pass a function defined at module level. An
  // inline one would rebuild the data on every render.
  const data = useMemo(
    () =>
      books.data === undefined || (isWanted && expenses.data === undefined)
        ? undefined
        : join(books.data, expenses.data),
    [books.data, expenses.data, isWanted, join],
  );
  // Names the expenses as the cause, since the screen shows one error for two reads. The books'
  // own error takes precedence below.
  const expenseError =
    expenses.error && `${translate("Unable to load expenses for this report.")} ${translate(expenses.error)}`;
  return {
    data,
    loading: books.loading || expenses.loading,
    error: books.error ?? expenseError,
    refresh: () => Promise.all([books.refresh(), expenses.refresh()]),
  };
}
