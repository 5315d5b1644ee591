/** The reads of the club's reports. Whatever this file exports is mounted in the store. */

import type { AttendanceDay, AttendanceSummary } from "#shared/records/index.ts";
import { type PeriodBounds, periodParams } from "#shared/time/periods.ts";
import { selectActiveTaxList } from "#ui/catalogue/index.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { withLists } from "#ui/core/server/answers.ts";
import type { ActionTools } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

const failure = "Unable to get data. Please try again later.";

/**
 * The bounds are not sent, so the request is the same for any period. The parameter is there for
 * its type: a report screen passes its period to the slice it reads.
 */
export const packageSummary = querySlice(
  "packageSummary",
  "packageSummary/fetch",
  (_: PeriodBounds) => dataOf(api.getPackageSummary({ light: true })),
  { logAs: "Error while fetching package summary", failure },
);

export const planSummary = querySlice(
  "planSummary",
  "planSummary/fetch",
  (_: PeriodBounds) => dataOf(api.getPlanSummary({ light: true })),
  { logAs: "Error while fetching plan summary", failure },
);

/**
 * Makes the fetcher for one endpoint under subscriptions. The answer holds its rows in a field
 * named data, which is unwrapped here. Data is the caller's word for their shape; nothing checks
 * it at run time.
 */
const serverReport =
  <Data>(name: string) =>
  async (bounds: PeriodBounds, { server }: ActionTools) =>
    (await server.get<{ data: Data }>(`subscriptions/${name}`, { params: periodParams(bounds) })).data;

export const attendanceSummary = querySlice(
  "memberAttendanceSummary",
  "attendanceSummary/fetch",
  serverReport<AttendanceSummary>("get-attendance-summary-reports"),
  { logAs: "Error while fetching attendance summary", failure, watches: ["member"] },
);

export const daywiseAttendance = querySlice(
  "daywiseAttendance",
  "daywiseAttendance/fetch",
  async (bounds: PeriodBounds, tools) => {
    // The first call names the endpoint and gives a fetcher, the second runs it with this slice's
    // own bounds and tools, so that the days can be reworked before they are stored.
    const days = await serverReport<AttendanceDay[]>("get-attendance-reports-by-date")(bounds, tools);
    return days.map((day) => withLists(day, "attendances"));
  },
  { logAs: "Error while fetching daywise attendance summary", failure, watches: ["member"] },
);

export interface NameFilters {
  packageName: string;
  planName: string;
}

/**
 * Both reports below narrow by these names, so they send them under the same keys beside the
 * period.
 */
const filterOf = (choice: PeriodBounds & NameFilters) => ({
  ...periodParams(choice),
  plan_name: choice.planName,
  package_name: choice.packageName,
});

export const activeMembersSummary = querySlice(
  "activeMembersSummary",
  "activeMembersSummary/fetch",
  async (choice: PeriodBounds & NameFilters & { activeStatus: string }) => {
    const summary = await dataOf(
      api.getActiveMembersSummary({ ...filterOf(choice), active_status: choice.activeStatus }),
    );
    // Each row takes the key of its list as its group: { Gold: [a, b], Silver: [c] } becomes a and
    // b with "Gold", then c with "Silver". A group with an empty list leaves no row.
    return Object.entries(summary.grouped_members).flatMap(([group, rows]) => rows.map((row) => ({ ...row, group })));
  },
  { logAs: "Error while fetching active members summary", failure },
);

/** The bills package by package, and within each in the order of their days. */
export const upcomingBillReport = querySlice(
  "upcomingBillReport",
  "upcomingBillsReport/fetch",
  async (choice: PeriodBounds & NameFilters, { getState }) => {
    // Read as the fetch starts; a tax changed while the request runs does not reach it.
    const taxes = selectActiveTaxList(getState());
    const bills = await dataOf(api.getUpcomingBillsReport({ ...filterOf(choice), taxes }));
    const rows = bills.map((bill) => ({ ...bill, group: bill.package_name || "Unknown Package" }));
    // Groups stand in the order in which they first appear and rows keep theirs, so A1, B1, A2
    // becomes A1, A2, B1. The order of days within a package is thus the one in which the bills
    // arrived.
    return [...Map.groupBy(rows, ({ group }) => group).values()].flat();
  },
  { logAs: "Error while fetching upcoming bills report", failure },
);
