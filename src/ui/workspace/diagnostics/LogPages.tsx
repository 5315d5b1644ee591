/*
 * Shows one day's log of one kind as a searchable table, with a day picker beside it. The kind is
 * fixed by the exported page and the day comes from the picker; together they are the arguments of
 * the query, which returns both the lines and the days that have a log. The info and error pages
 * differ only in title and kind.
 */
import { Select, Text } from "@mantine/core";
import dayjs from "dayjs";
import { formatDate } from "#shared/time/dates.ts";
import { RefreshButton } from "#ui/core/kit/buttons.tsx";
import { useChosenDay, useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { DevModeLayout } from "./DevModeLayout.tsx";
import { type LogKind, type LogLine, logDay } from "./store.ts";

const columns = [
  textColumn<LogLine>("timeStamp", (line) => line.timestamp, {
    width: 190,
    // Unlike a stored date, a log's time stamp is on the local clock already.
    cell: ({ timestamp }) => timestamp && dayjs(timestamp).format("DD/MM/YYYY h:mm:ss A"),
  }),
  textColumn<LogLine>("Message", (line) => line.message, {
    sortable: false,
    // `pre-wrap` keeps the line breaks that the store puts between the joined lines of a message.
    // `anywhere` lets a long path or token without spaces wrap instead of widening the column.
    cell: ({ message }) => <Text style={{ whiteSpace: "pre-wrap", overflowWrap: "anywhere" }}>{message}</Text>,
  }),
];

function LogPage({ title, kind }: { title: string; kind: LogKind }) {
  const today = useToday();
  const [day, setDay] = useChosenDay(today);
  const query = useQuery(logDay, { kind, day });
  const table = useTable(query.data?.lines, columns);
  // Today and the chosen day are added because neither need have a log file, and the picker needs
  // an option for its current value. The set drops duplicates: today D3 with files D1 and D3 gives
  // D3, D1. The order is that of the text, reversed, so it runs from newest to oldest only for
  // days written year first.
  const days = [...new Set([today, day, ...(query.data?.days ?? [])])].sort().reverse();

  // The refresh button reads the log again only while today is shown. On another day it calls
  // `setDay` without a day instead, and the query then follows from the day that results.
  const tools = (
    <>
      <Select
        w={140}
        aria-label={translate("Date")}
        data={days.map((value) => ({ value, label: formatDate(value, "DD-MM-YYYY") }))}
        value={day}
        onChange={(picked) => picked && setDay(picked)}
      />
      <RefreshButton onClick={() => (day === today ? query.refresh() : setDay())} />
      <SearchInput value={table.search} onChange={table.setSearch} />
    </>
  );
  return (
    <DevModeLayout title={title} tools={tools}>
      <DataTable pageSize={30} label={title} table={table} query={query} empty="No logs." fill />
    </DevModeLayout>
  );
}

export const InfoLogsPage = () => <LogPage title="Info Logs" kind="info" />;
export const ErrorLogsPage = () => <LogPage title="View Logs" kind="error" />;
