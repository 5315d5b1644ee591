/*
 * Turns a sheet's description and the user's choice into drawn content, a readiness flag and a CSV
 * saver. `useSheet` reads once and hands the same `data` to the figures, the rows and the file, so
 * the three are made of one read. After a failed read that `data` is undefined for all of them,
 * and an export warns instead of saving.
 */
import { Paper, Stack, Text } from "@mantine/core";
import { IconSearch } from "@tabler/icons-react";
import { type ReactNode, useEffect, useMemo } from "react";
import { downloadCsvFile, withExportStamp } from "#ui/core/kit/download.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import type { Query } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { csvOf } from "./csv.ts";
import { Figures } from "./Figures.tsx";
import classes from "./report.module.css";
import type { Choice, Sheet } from "./report.ts";

/**
 * A sheet of 10 columns stays roomy unless it sets `isDense`; one of 11 is drawn dense by itself.
 */
const MOST_ROOMY_COLUMNS = 10;

interface SheetProps<Data, Row, Filters> {
  sheet: Sheet<Data, Row, Filters>;
  choice: Choice<Filters>;
  query: Query<Data>;
}

function SheetRows<Data, Row, Filters>({ sheet, choice, query }: SheetProps<Data, Row, Filters>) {
  const { Body, title, empty, pageSize } = sheet;
  // Undefined stands for not read, an empty list for a read that found nothing. The memo keeps one
  // array between renders as long as the sheet object and the data stay the same.
  const rows = useMemo(() => (query.data === undefined ? undefined : sheet.rowsOf(query.data)), [sheet, query.data]);
  const table = useTable(rows, sheet.columns);
  const { setPage } = table;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another period or filter starts on its first page
  useEffect(() => setPage(1), [choice, setPage]);

  // Comes after the hooks, because React needs the same hooks to run on each render, prompt or
  // not.
  if (choice.prompt) {
    return (
      <Paper withBorder flex={1} display="flex">
        <EmptyState icon={IconSearch} message={choice.prompt} />
      </Paper>
    );
  }
  // With no rows, even a sheet that has its own `Body` falls through to the table, which is given
  // the query and the `empty` text.
  if (Body && rows?.length) return <Body rows={rows} />;
  return <DataTable label={title} table={table} query={query} empty={empty} pageSize={pageSize} fill />;
}

export interface OpenSheet {
  content: ReactNode;
  /** The sheet has been read for the present choice, and may be saved. */
  isReady: boolean;
  saveCsv(): void;
}

/** Reads a sheet for what the user has chosen. */
export function useSheet<Data, Row, Filters>(sheet: Sheet<Data, Row, Filters>, choice: Choice<Filters>): OpenSheet {
  const read = sheet.useData(choice);
  // Rows that outlived a failed reload may be out of date, and people file returns from them.
  const data = read.error ? undefined : read.data;

  function saveCsv() {
    const text = data === undefined ? null : csvOf(sheet, choice, data);
    if (text) downloadCsvFile(text, `${withExportStamp(sheet.csv.baseName)}.csv`);
    else notify.warning("No data to export!");
  }

  const content = (
    <Stack
      gap="sm"
      className={classes.sheet}
      mod={{ dense: sheet.isDense || sheet.columns.length > MOST_ROOMY_COLUMNS }}
    >
      <Figures figures={sheet.figures} hint={sheet.hint} data={data} filters={choice.filters} />
      <SheetRows sheet={sheet} choice={choice} query={{ ...read, data }} />
      {sheet.subtext && (
        <Text size="sm" c="dimmed">
          {translate(sheet.subtext)}
        </Text>
      )}
    </Stack>
  );
  // A read that is still running counts as not ready, even if it already holds data.
  return { content, isReady: data !== undefined && !read.loading, saveCsv };
}
