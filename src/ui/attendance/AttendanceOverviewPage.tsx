/*
 * Draws a calendar of one month with the present and absent counts in its days, and opens a table
 * of the visits of a clicked day. The page holds the month and the opened day. The month drives
 * the `monthAttendance` query, and `countsOf` looks up each day in its rows as the grid renders.
 * `DayDialog` exists only while a day is open and runs a query of its own for that day.
 */
import { Badge, Button, Group } from "@mantine/core";
import { useState } from "react";
import type { MemberAttendance } from "#shared/records/index.ts";
import { to12HourTime } from "#shared/time/clockTime.ts";
import { formatDate } from "#shared/time/dates.ts";
import { visitSeconds } from "#shared/visits.ts";
import { MonthGrid } from "#ui/core/kit/calendar/MonthGrid.tsx";
import { shiftMonth } from "#ui/core/kit/calendar/monthDays.ts";
import { useChosenDay, useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { OfflineOverlay } from "#ui/core/kit/page/OfflineOverlay.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { ReadFailure } from "#ui/core/kit/states.tsx";
import { nameColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { formatSessionLength } from "./lengths.ts";
import { dayAttendance, monthAttendance } from "./store.ts";

/**
 * The raw time is the column's value, and the 12-hour form is only what the cell shows. As texts,
 * "13:00:00" follows "09:00:00", whereas "01:00 PM" would come before "09:00 AM".
 */
const timeColumn = (header: string, time: (visit: MemberAttendance) => string | null) =>
  textColumn(header, time, { cell: (visit) => to12HourTime(time(visit)) || "--" });

/**
 * The hours column holds the length in seconds and writes it out only in the cell: a visit of 65
 * minutes has the value 3900 and reads "1 hr 5 mins".
 */
const columns = [
  nameColumn<MemberAttendance>("Member", (visit) => visit.member.member_name),
  timeColumn("Check In", (visit) => visit.time_in),
  timeColumn("Check Out", (visit) => visit.time_out),
  textColumn<MemberAttendance>("Hours", visitSeconds, { cell: formatSessionLength }),
];

function DayDialog({ day, onClose }: { day: string; onClose(): void }) {
  const query = useQuery(dayAttendance, day);
  const table = useTable(query.data, columns);
  return (
    <Dialog title={`${translate("Attendance")} – ${formatDate(day)}`} size={720} onClose={onClose}>
      <DataTable label="Attendance" table={table} query={query} empty="No attendance found" />
      <Group justify="flex-end" mt="sm">
        <Button variant="default" onClick={onClose}>
          {translate("Close")}
        </Button>
      </Group>
    </Dialog>
  );
}

export default function AttendanceOverviewPage() {
  const [month, setMonth] = useChosenDay(shiftMonth(useToday(), 0));
  // Undefined means that no dialog is open; closing sets it back, which unmounts the dialog along
  // with its table state.
  const [openedDay, setOpenedDay] = useState<string>();
  // The month is held as a full date, while the query takes "YYYY-MM": "2025-03-01" is cut to
  // "2025-03". Another date in the same month therefore asks for the same data.
  const { data: days, error, refresh } = useQuery(monthAttendance, month.slice(0, 7));

  // Gives undefined while the month is still being read and for a day that the answer lacks, so
  // those days get no badges. A day with nobody present still gets both, because the test is on
  // the row found and not on its count.
  function countsOf(day: string) {
    const counts = days?.find(({ date }) => date === day);
    return (
      counts && (
        <>
          <Badge component="span" fullWidth color="green">{`${translate("Present")} ${counts.checked_in}`}</Badge>
          <Badge component="span" fullWidth color="red">{`${translate("Absent")} ${counts.absent}`}</Badge>
        </>
      )
    );
  }

  return (
    <Page title="Attendance Overview">
      <OfflineOverlay onReconnect={refresh}>
        <ReadFailure error={error} />
        <MonthGrid
          month={month}
          onMonthChange={setMonth}
          renderDay={countsOf}
          onDayClick={setOpenedDay}
          ownDaysOnly
          withToday
          fill
        />
      </OfflineOverlay>
      {openedDay && <DayDialog day={openedDay} onClose={() => setOpenedDay(undefined)} />}
    </Page>
  );
}
