/*
 * Defines the report of how long each member attended in a period. One answer feeds both parts:
 * the table lists its member_summaries, while the figures above read its total_summary as given
 * and are not added up from the rows.
 */
import type { AttendanceSummary } from "#shared/records/index.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { readerOf } from "../frame/report.ts";
import { attendanceSummary } from "./slices.ts";

const { text, quantity } = columnsOf<AttendanceSummary["member_summaries"][number]>();

/**
 * Zero shows as a dash and other hours with one decimal: 0 gives "-" and 8 gives "8.0".
 */
const hoursText = (hours: number) => (hours ? hours.toFixed(1) : "-");

export default reportScreen({
  title: "Attendance Summary",
  useData: readerOf<AttendanceSummary, unknown>(attendanceSummary),
  // Only the rows are narrowed down; the figures still receive the whole summary.
  rowsOf: (summary) => summary.member_summaries,
  figures: [
    {
      label: "Total Members Present",
      value: ({ total_summary }) => total_summary.total_members_present,
      isPlain: true,
    },
    { label: "Total Hours", value: ({ total_summary }) => hoursText(total_summary.total_hours_logged) },
    { label: "Total Duration", value: ({ total_summary }) => total_summary.total_duration_logged },
  ],
  columns: [
    text("MEMBER ID", ({ member }) => member.member_id, { csvHeader: "Member ID" }),
    text("MEMBER NAME", ({ member }) => member.member_name, { csvHeader: "Member Name" }),
    quantity("TOTAL HOURS", "total_hours", {
      csvHeader: "Total Hours",
      write: written.orZero,
      // The dash for zero is for the screen. The write option keeps a form of its own, where a
      // missing value becomes zero.
      cell: (row) => hoursText(row.total_hours),
    }),
    text("TOTAL DURATION", "total_duration", {
      csvHeader: "Total Duration",
      align: "right",
      // An empty duration is written out as zero time, so the column keeps one format.
      write: (duration) => duration || "00:00:00",
    }),
  ],
  csv: { baseName: "attendance_summary", filterTexts: periodTexts },
});
