/*
 * Shows how much leave each person was allowed, has taken and has left, with requests still
 * pending or declined. The leaveBalances query supplies the rows, and the same column list feeds
 * the table and the CSV.
 */
import type { LeaveBalanceSummary } from "#shared/records/staff.ts";
import { leaveBalances } from "#ui/staff/index.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";

const { text, quantity } = columnsOf<LeaveBalanceSummary>();
const write = written.orZero;

/**
 * Screen headers double as CSV headers here, except for loss of pay, where the file drops the
 * "(LOP)" suffix.
 */
export default reportScreen({
  title: "Leave Summary Report",
  ...rowsFrom<LeaveBalanceSummary, unknown>(leaveBalances),
  columns: [
    text("Name", "name"),
    quantity("Allowed Leave", "allowed_leave", { write }),
    quantity("Leave Balance", "leave_balance", { write }),
    quantity("Taken Leave", "taken_leave", { write }),
    quantity("Declined Leave", "declined_leave", { write }),
    quantity("Pending Leave", "pending_leave", { write }),
    quantity("Total Requested", "total_requested", { write }),
    quantity("Loss of Pay (LOP)", "lop", { csvHeader: "Loss of Pay", write }),
    quantity("Total Working Days", "total_working_days", { write }),
  ],
  empty: "No Leave Summary found.",
  csv: { baseName: "Leave_Summary_Report", filterTexts: periodTexts },
});
