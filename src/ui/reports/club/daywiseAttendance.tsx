/*
 * Defines the attendance report with a section for each day. The days are sorted and flattened
 * into visits that carry their day as group, and GroupTables turns them back into sections.
 * Members are counted apart from visits, once for each day's heading and once over the whole
 * period for the figure.
 */
import { Group } from "@mantine/core";
import type { AttendanceDay, MemberAttendance } from "#shared/records/index.ts";
import { formatDate } from "#shared/time/dates.ts";
import { visitSeconds } from "#shared/visits.ts";
import { formatDuration } from "#ui/attendance/index.ts";
import { translate } from "#ui/i18n/index.ts";
import { columnsOf } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { readerOf } from "../frame/report.ts";
import { GroupTables } from "./GroupTables.tsx";
import { daywiseAttendance } from "./slices.ts";

/**
 * One visit, with its day written as it should appear in the section heading.
 */
type Visit = MemberAttendance & { group: string };

/** A week is open at first, and the rest of a longer period is a click away. */
const OPEN_DAYS = 7;

const { text } = columnsOf<Visit>();

/**
 * The total hours column holds the result of visitSeconds, and formatDuration turns it into text
 * for both the screen and the file.
 */
const columns = [
  text("MEMBER ID", ({ member }) => member.member_id, { csvHeader: "Member ID", width: "25%" }),
  text("MEMBER NAME", ({ member }) => member.member_name, { csvHeader: "Member Name" }),
  text("TOTAL HOURS", visitSeconds, {
    csvHeader: "Total Hours",
    width: "25%",
    cell: formatDuration,
    csvValue: formatDuration,
  }),
];

/**
 * Counts people and not visits: three visits by members 4, 4 and 9 give 2.
 */
const countMembers = (visits: MemberAttendance[]) => new Set(visits.map((visit) => visit.member_id)).size;

const headingOf = (day: string, visits: Visit[]) => (
  <Group component="span" justify="space-between" pr="sm">
    <span>{`${translate("Attendance")} - ${day}`}</span>
    <span>{`${translate("Total Members Present")} - ${countMembers(visits)}`}</span>
  </Group>
);

/**
 * Sorting has to come first, as the sections follow the order of the rows. It uses the date as
 * received, because day-first text would put 01-02-2024 before 31-01-2024. The copy made by
 * toSorted leaves the fetched list untouched.
 */
const visitsOf = (days: AttendanceDay[]): Visit[] =>
  days
    .toSorted((a, b) => a.date.localeCompare(b.date))
    .flatMap(({ date, attendances }) => {
      // Formatted once for the day and shared by its visits. A day without attendances yields no
      // rows and so no section.
      const group = formatDate(date, "DD-MM-YYYY");
      return attendances.map((visit) => ({ ...visit, group }));
    });

export default reportScreen({
  title: "Day Wise Attendance Summary",
  useData: readerOf(daywiseAttendance),
  rowsOf: visitsOf,
  figures: [
    { label: "Total Members", value: (days) => countMembers(days.flatMap((day) => day.attendances)), isPlain: true },
  ],
  columns,
  Body: ({ rows }) => <GroupTables rows={rows} columns={columns} headingOf={headingOf} opened={OPEN_DAYS} />,
  csv: {
    baseName: "day_wise_attendance_summary",
    filterTexts: periodTexts,
    columns: [text("Date", "group"), ...columns],
  },
});
