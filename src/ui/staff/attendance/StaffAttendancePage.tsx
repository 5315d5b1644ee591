/*
 * Shows everybody's check-ins and check-outs for one chosen day as a table, with a dialog for the
 * entries of a clicked row. The chosen date feeds the session query, and its answer is joined with
 * the separately loaded staff users to give each row a name. The table gets those joined rows, and
 * a click stores one of them, which is what opens the dialog. Closing clears it again.
 */
import { Button, Group, Paper, Stack, Text } from "@mantine/core";
import { useMemo, useState } from "react";
import { entryTypes, type StaffAttendance } from "#shared/records/staff.ts";
import { parseClockMinutes } from "#shared/time/clockTime.ts";
import { useChosenDay, useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { dateColumn, nameColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { translate } from "#ui/i18n/index.ts";
import { useLiveQuery } from "../useLiveQuery.ts";
import { useStaffUsers } from "../users/store.ts";
import { CheckTime, entryLabels } from "./CheckTime.tsx";
import { checkOf } from "./sessions.ts";
import { daySessions } from "./store.ts";

type Row = StaffAttendance & { staff_name: string };

/**
 * Built once, outside the component, so the table gets the same array on every render. There is
 * one time column for each entry type.
 */
const columns = [
  nameColumn<Row>("Staff Name", (row) => row.staff_name),
  dateColumn<Row>("Date", (row) => row.attendance_date.slice(0, 10)),
  ...entryTypes.map((type) =>
    textColumn<Row>(entryLabels[type], (row) => parseClockMinutes(checkOf(row, type).time), {
      // The column's value is the time in minutes, while the cell shows the text. As text "12:10
      // PM" would come before "9:00 AM", as numbers 540 comes before 730. A check that has not
      // happened has no time and shows as "--".
      cell: (row) => <CheckTime type={type}>{checkOf(row, type).time ?? "--"}</CheckTime>,
    }),
  ),
  textColumn<Row>("Total Duration", (row) => row.total_duration),
];

/**
 * Needs no request of its own, because the entries come with the row.
 */
function EntriesDialog({ row, onClose }: { row: Row; onClose(): void }) {
  return (
    <Dialog title={`${row.staff_name} - ${translate("Entries")}`} size="lg" onClose={onClose}>
      <Stack gap="sm">
        {row.entries.map(({ id, type, location, notes }) => (
          <Paper key={id} withBorder p="sm">
            <Group grow align="flex-start">
              <Detail label="Type:">
                <Text fw={700} c={type === "Check In" ? "green" : "red"}>
                  {translate(entryLabels[type])}
                </Text>
              </Detail>
              <Detail label="Location:">{location}</Detail>
              <Detail label="Notes:">{notes}</Detail>
            </Group>
          </Paper>
        ))}
        {row.entries.length === 0 && <EmptyState message="No entries found for this date." />}
        <Button variant="default" ml="auto" onClick={onClose}>
          {translate("Close")}
        </Button>
      </Stack>
    </Dialog>
  );
}

export default function StaffAttendancePage() {
  // The date field below passes on only a picked day, so clearing it leaves the current date in
  // place and the query always has one.
  const [date, setDate] = useChosenDay(useToday());
  // Keeps the row itself and not its id, so an open dialog goes on showing the row as it was when
  // clicked, even if the query brings newer data.
  const [opened, setOpened] = useState<Row | null>(null);
  const users = useStaffUsers().data;
  // No staffId is given, which makes the query ask for the sessions of everybody.
  const query = useLiveQuery(daySessions, { date });
  // Stays undefined until the sessions have arrived. The users may come later, in which case the
  // rows are built again with their names.
  const rows = useMemo(
    () =>
      query.data?.map((session) => {
        // A session's staff_id refers to the user's zentrova_id and not to the user's id.
        const user = users?.find(({ zentrova_id }) => zentrova_id === session.staff_id);
        // An empty name counts as missing here, so the name falls back to the one in the session
        // and then to a dash.
        return { ...session, staff_name: user?.name || session.staff_name || "-" };
      }),
    [query.data, users],
  );
  const table = useTable(rows, columns);
  return (
    <Page title="Overall Staff Attendance">
      <DateField w={160} aria-label={translate("Date")} value={date} onChange={(day) => day && setDate(day)} />
      <DataTable
        label="Overall Staff Attendance"
        table={table}
        query={query}
        empty="No attendance records found."
        onRowClick={setOpened}
        pageSize={10}
        fill
      />
      {opened && <EntriesDialog row={opened} onClose={() => setOpened(null)} />}
    </Page>
  );
}
