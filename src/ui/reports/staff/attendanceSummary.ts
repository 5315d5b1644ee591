/*
 * Lists each staff member's days present, absent and on leave for a period. The rows come from the
 * staffAttendanceSummary slice, and the columns carry separate CSV headers because the file uses
 * title case where the screen uses capitals.
 */
import type { AttendanceSummaryRow } from "#shared/records/staff.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { staffAttendanceSummary } from "./slices.ts";

const { text, quantity } = columnsOf<AttendanceSummaryRow>();
const write = written.orZero;
/**
 * Turns 92.5 into "92.5%" and a missing percentage into "0%". It serves as both cell and csvValue,
 * so screen and file agree.
 */
const percentOf = (row: AttendanceSummaryRow) => `${row.attendance_percent ?? 0}%`;

/**
 * In the hours column || replaces an empty string as well as null, so both read "00:00:00".
 */
export default reportScreen({
  title: "Staff Attendance Summary",
  ...rowsFrom(staffAttendanceSummary),
  columns: [
    text("STAFF ID", "staff_id", { csvHeader: "Staff ID" }),
    text("STAFF NAME", "staff_name", { csvHeader: "Staff Name" }),
    quantity("TOTAL DAYS", "total_days", { csvHeader: "Total Days", write }),
    quantity("PRESENT DAYS", "present_days", { csvHeader: "Present Days", write }),
    quantity("ABSENT DAYS", "absent_days", { csvHeader: "Absent Days", write }),
    quantity("LEAVE DAYS", "leave_days", { csvHeader: "Leave Days", write }),
    quantity("ATTENDANCE PERCENT", "attendance_percent", {
      csvHeader: "Attendance Percent",
      cell: percentOf,
      csvValue: percentOf,
    }),
    text("TOTAL HOURS", (row) => row.total_hours || "00:00:00", { csvHeader: "Total Hours", align: "right" }),
  ],
  csv: { baseName: "attendance_summary", filterTexts: periodTexts },
});
