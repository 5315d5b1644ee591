/*
 * Defines the report of members by package, filtered by package name, plan name and status. The
 * rows come from activeMembersSummary and are drawn as one section for each group. Active and
 * cancelled members need different date columns, so both sets are built once from the same shared
 * columns, and the rows decide which set the tables and the CSV file use.
 */
import { Select, Text } from "@mantine/core";
import { lastDayOf } from "#shared/memberships/cycles.ts";
import { formatDate } from "#shared/time/dates.ts";
import type { ApiData } from "#ui/core/bridge.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { translate } from "#ui/i18n/index.ts";
import { columnsOf } from "../frame/columns.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { type ReportFilter, rowsFrom } from "../frame/report.ts";
import { dayOf, nameFilters, nameTexts, StateBadge } from "./byPackage.tsx";
import { GroupTables } from "./GroupTables.tsx";
import { activeMembersSummary } from "./slices.ts";

/**
 * The answer holds lists of members under group names; a row is one member with that name added as
 * group, which GroupTables needs.
 */
type Row = ApiData<"getActiveMembersSummary">["grouped_members"][string][number] & { group: string };

const { text, date } = columnsOf<Row>();

const statuses = [
  { value: "active", label: "Active" },
  { value: "cancelled", label: "Deactive" },
];

/**
 * Mantine's Select can report null when its chosen option is picked again. That is ignored, so the
 * filter keeps its status.
 */
const activeStatus: ReportFilter<string> = {
  initial: "active",
  draw: ({ value, onChange }) => (
    <Select
      w={110}
      aria-label={translate("Status")}
      data={translateOptions(statuses)}
      value={value}
      onChange={(status) => status && onChange(status)}
    />
  ),
};

/**
 * The keys must match the values of last_paid_status, since the badge takes its label and colour
 * straight from here.
 */
const paidLooks = {
  paid: { label: "Paid", color: "green" },
  "pre due": { label: "Pre Due", color: "orange" },
  "post due": { label: "Post Due", color: "red" },
};

const statusCell = ({ status }: Row) => (
  <Text span inherit fw={600} c={status === "active" ? "green.8" : "red.8"}>
    {status === "active" ? translate("Active") : translate("Cancelled")}
  </Text>
);

/**
 * Puts the given date columns between the member's details and the last paid status, so both sets
 * share the rest.
 */
const around = (dates: ReturnType<typeof date>[]) => [
  text("Member Name", "member_name"),
  text("Phone Number", "phone_number"),
  text("Plan Name", "plan_name"),
  text("Status", "status", { cell: statusCell }),
  ...dates,
  text("Last Paid Status", "last_paid_status", { cell: (row) => <StateBadge {...paidLooks[row.last_paid_status]} /> }),
];

/**
 * What is shown is the day lastDayOf derives from expiry_date, not the stored date itself.
 */
const expiryDay = ({ expiry_date }: Row) => lastDayOf(expiry_date);

const cycleColumns = around([
  date("Cycle Start Date", "cycle_start_date", dayOf<Row>("cycle_start_date")),
  date("Cycle Expiry Date", expiryDay, {
    ...dayOf<Row>("expiry_date"),
    // Must come after the spread, to replace the cell from dayOf, which would format the stored
    // expiry_date. The write option from dayOf stays in force.
    cell: (row) => formatDate(expiryDay(row), "DD-MM-YYYY") || "-",
  }),
  date("Last Bill Date", "last_bill_date", dayOf<Row>("last_bill_date")),
  date("Next Bill Date", "next_bill_date", dayOf<Row>("next_bill_date")),
]);

const cancelledColumns = around([
  date("Start Date", "start_date", dayOf<Row>("start_date")),
  date("Cancelled At", "deactivated_at", dayOf<Row>("deactivated_at")),
]);

/**
 * One row with a deactivated_at is enough to switch the whole report to the cancelled columns. An
 * empty list gets the cycle columns.
 */
const columnsFor = (rows: readonly Row[]) => (rows.some((row) => row.deactivated_at) ? cancelledColumns : cycleColumns);

export default reportScreen({
  title: "Active Members Summary",
  ...rowsFrom(activeMembersSummary),
  filters: { ...nameFilters, activeStatus },
  figures: [{ label: "Total Members", value: (rows) => rows.length, isPlain: true }],
  columns: cycleColumns,
  empty: "No active members found",
  // Chosen from all the rows and not group by group, so the sections share the same columns.
  Body: ({ rows }) => <GroupTables rows={rows} columns={columnsFor(rows)} />,
  csv: {
    baseName: "active_members_summary",
    quotesAll: true,
    filterTexts: (choice) => [...nameTexts(choice), `Status: ${choice.filters.activeStatus}`],
    columns: (rows) => [text("Package Name", "group"), ...columnsFor(rows)],
  },
});
