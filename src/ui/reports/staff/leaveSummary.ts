/*
 * Lists who was on leave in a period, for how many days and on which dates. Rows come from the
 * staffLeaveSummary slice.
 */
import type { LeaveSummaryRow } from "#shared/records/staff.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { staffLeaveSummary } from "./slices.ts";

const { text, quantity } = columnsOf<LeaveSummaryRow>();

/**
 * The dates column takes half the table's width, as one cell may hold many dates.
 */
export default reportScreen({
  title: "Staff Leave Summary",
  ...rowsFrom(staffLeaveSummary),
  columns: [
    text("STAFF ID", "staff_id", { csvHeader: "Staff ID" }),
    text("STAFF NAME", "staff_name", { csvHeader: "Staff Name" }),
    quantity("LEAVE DAYS", "leave_days", { csvHeader: "Leave Days", write: written.orZero }),
    text("LEAVE DATES", "leave_dates", { csvHeader: "Leave Dates", width: "50%" }),
  ],
  csv: { baseName: "staff_leave_summary", filterTexts: periodTexts },
});
