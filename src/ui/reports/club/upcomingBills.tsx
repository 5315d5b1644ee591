/*
 * Shows the bills that fall due, in tables by package, and writes them to one CSV file. The slice
 * has already put a group on each bill and brought equal groups together. Table and file share the
 * same column objects but arrange them differently.
 */
import type { ApiData } from "#ui/core/bridge.ts";
import { usualPeriods } from "#ui/core/kit/period/usePeriod.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { dayOf, nameFilters, nameTexts, StateBadge } from "./byPackage.tsx";
import { GroupTables } from "./GroupTables.tsx";
import { upcomingBillReport } from "./slices.ts";

type Bill = ApiData<"getUpcomingBillsReport">[number] & { group: string };

const { text, date, money, quantity } = columnsOf<Bill>();

/**
 * Keyed by the bill's status as it arrives; a new status needs its entry here to get a badge.
 */
const statusLooks = {
  Upcoming: { label: "Upcoming", color: "green" },
  "Due Today": { label: "Due Today", color: "orange" },
  Overdue: { label: "Overdue", color: "red" },
};

const member = [text("Member Name", "member_name"), text("Phone", "phone")];
const plan = text("Plan Name", "plan_name");
/**
 * Days left is written with orZero because a bill due today has 0, which the usual writer would
 * turn into "-".
 */
const dues = [
  date("Next Billing Date", "next_billing_date", dayOf<Bill>("next_billing_date")),
  date("Last Payment Date", "last_payment_date", dayOf<Bill>("last_payment_date")),
  money("Amount Due", "amount_due"),
  quantity("Days Left", "days_left", { write: written.orZero }),
];
/**
 * Stands in the table alone; the file's column list leaves it out.
 */
const overdue = quantity("Overdue Days", "overdue_days", { cell: (bill) => bill.overdue_days || "-" });
const status = text("Status", "status", { cell: (bill) => <StateBadge {...statusLooks[bill.status]} /> });
const columns = [...member, plan, ...dues, overdue, status];

export default reportScreen({
  title: "Upcoming Bills Report",
  ...rowsFrom(upcomingBillReport),
  periods: { ...usualPeriods, initial: "current-month", allowsFuture: true },
  filters: nameFilters,
  figures: [{ label: "Total Records", value: (bills) => bills.length, isPlain: true }],
  columns,
  empty: "No upcoming bills found",
  // These columns do not name the package, whereas the file, being one flat list, opens each line
  // with it.
  Body: ({ rows }) => <GroupTables rows={rows} columns={columns} />,
  csv: {
    baseName: "upcoming_bills_report",
    quotesAll: true,
    filterTexts: nameTexts,
    columns: [text("Package Name", "group"), plan, ...member, ...dues, status],
  },
});
