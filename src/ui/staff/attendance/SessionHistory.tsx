/*
 * Lists one person's sessions for a chosen day in a table, with a date field and a refresh button
 * above it. The day and the staff id go into the query, its sessions are numbered into rows, and
 * the module-level columns turn those into cells. The check-in and check-out columns share one
 * cell component, which adds a tooltip for place and notes. Whether a session is still running is
 * decided in one place and used by both the duration and the status column.
 */
import { ActionIcon, Badge, Group, Stack, Text, Title, Tooltip } from "@mantine/core";
import { IconCalendar, IconMapPin, IconNote, IconRefresh } from "@tabler/icons-react";
import { useMemo, useRef } from "react";
import { type EntryType, entryTypes, type StaffAttendance } from "#shared/records/staff.ts";
import { formatDate } from "#shared/time/dates.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { monthTitle } from "#ui/core/kit/calendar/monthDays.ts";
import { useChosenDay, useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { LoadingState } from "#ui/core/kit/states.tsx";
import type { Column } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { translate } from "#ui/i18n/index.ts";
import { useLiveQuery } from "../useLiveQuery.ts";
import { CheckTime, entryLabels } from "./CheckTime.tsx";
import { checkOf, formatElapsedDuration } from "./sessions.ts";
import { daySessions } from "./store.ts";

/**
 * Place is the session's number within the day, starting at 1.
 */
type Row = StaffAttendance & { place: number };

function AttendanceEntryPopover({ type, location, notes }: { type: EntryType; location: string; notes: string }) {
  // Each label is a whole sentence, so that it can be translated as one and not pieced together.
  const label = type === "Check In" ? "View check-in location and notes" : "View check-out location and notes";
  // A missing location is stated in words, while missing notes leave out their line altogether.
  const lines = [
    { Sign: IconMapPin, text: location || translate("Location not recorded") },
    { Sign: IconNote, text: notes },
  ];
  const content = (
    <Stack gap={4}>
      <b>{translate("Location")}</b>
      {lines.map(
        ({ Sign, text }) =>
          text && (
            <Group key={Sign.displayName} gap="xs" wrap="nowrap">
              <Sign size={14} style={{ flex: "none" }} />
              {text}
            </Group>
          ),
      )}
    </Stack>
  );
  // Mantine's tooltip reacts only to hovering by default. Focus and touch are switched on so that
  // keyboards and touch screens reach the content too.
  return (
    <Tooltip multiline maw={280} openDelay={0} label={content} events={{ hover: true, focus: true, touch: true }}>
      <ActionIcon size="sm" aria-label={translate(label)}>
        <IconMapPin size={15} />
      </ActionIcon>
    </Tooltip>
  );
}

function Check({ row, type }: { row: Row; type: EntryType }) {
  // What remains in entry is the location and the notes, in the shape the popover takes.
  const { time, ...entry } = checkOf(row, type);
  // Without a time there is only a dash, and no button that would open details of nothing.
  return (
    <CheckTime type={type}>
      {time ?? "—"}
      {time && <AttendanceEntryPopover type={type} {...entry} />}
    </CheckTime>
  );
}

/**
 * The check-out time alone decides. The comparison is with null, so an empty string would count as
 * closed.
 */
const isClosed = (row: Row) => checkOf(row, "Check Out").time !== null;

/**
 * Defined outside the component, so the table gets the same array on each render. The middle
 * columns follow the order of entryTypes.
 */
const columns: Column<Row>[] = [
  { header: "#", width: 60, cell: (row) => row.place },
  ...entryTypes.map((type) => ({ header: entryLabels[type], cell: (row: Row) => <Check row={row} type={type} /> })),
  {
    header: "Duration",
    // The stored seconds are read only for a closed session. An open one shows "Running" and no
    // figure.
    cell: (row) =>
      isClosed(row) ? (
        formatElapsedDuration(row.total_elapsed_seconds)
      ) : (
        <Text c="#3b78c8">{translate("Running")}</Text>
      ),
  },
  {
    header: "Status",
    // Uses the same test as the duration, so "Running" always goes with "Checked In".
    cell: (row) =>
      isClosed(row) ? (
        <Badge color="#b35b68">{translate("Checked Out")}</Badge>
      ) : (
        <Badge color="#3f8661" variant="dot">
          {translate("Checked In")}
        </Badge>
      ),
  },
];

/** A user's own sessions, a day at a time. */
export function SessionHistory({ staffId }: { staffId: number }) {
  const today = useToday();
  const [date, setDate] = useChosenDay(today);
  const picker = useRef<HTMLInputElement>(null);
  // Unlike the calendar page, this passes a staff id along with the date to narrow the query to
  // one person.
  const query = useLiveQuery(daySessions, { date, staffId });
  // Rows stay the same objects until new data arrives, so other renders don't hand the table a new
  // array. They are undefined before the first result, and the session count is then left out of
  // the heading.
  const rows = useMemo(() => query.data?.map((session, index) => ({ ...session, place: index + 1 })), [query.data]);
  const table = useTable(rows, columns);
  // The loading state appears only while there are no rows, so a refresh keeps the table on
  // screen. Clearing the date field is ignored and the last day stays, and days after today can't
  // be picked. The calendar button just moves the focus to that field.
  return (
    <>
      <Group gap="sm" wrap="nowrap">
        <Stack gap={0} mr="auto">
          <Title order={2} fz="md">
            {translate("Attendance history")}
          </Title>
          <Text c="dimmed">
            {`${translate(formatDate(date, "dddd"))}, ${formatDate(date, "DD")} ${monthTitle(date)}`}
            {rows && ` · ${rows.length} ${translate("session(s)")}`}
          </Text>
        </Stack>
        <IconButton label="Open attendance date picker" icon={IconCalendar} onClick={() => picker.current?.focus()} />
        <DateField
          ref={picker}
          leftSection={null}
          w={120}
          aria-label={translate("Select attendance date")}
          maxDate={today}
          value={date}
          onChange={(day) => day && setDate(day)}
        />
        <IconButton label="Refresh attendance" icon={IconRefresh} disabled={query.loading} onClick={query.refresh} />
      </Group>
      {query.loading && !rows ? (
        <LoadingState message="Loading attendance…" />
      ) : (
        <DataTable
          label={`${translate("Attendance sessions for")} ${date}`}
          table={table}
          query={query}
          empty="No attendance recorded for this date."
          pageSize={30}
          fill
        />
      )}
    </>
  );
}
