/*
 * Defines the store queries behind the staff attendance and staff leave reports. Both come from
 * one factory and differ in store key, endpoint, row type and log text.
 */
import type { AttendanceSummaryRow, LeaveSummaryRow, StaffReportItems } from "#shared/records/staff.ts";
import { type PeriodBounds, periodParams } from "#shared/time/periods.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

/**
 * Row is a claim about the reply, not a check: nothing here tests the rows against it.
 */
function staffReport<Row>(storeKey: string, path: string, logAs: string) {
  return querySlice(
    storeKey,
    `${storeKey}/fetch`,
    async (bounds: PeriodBounds, { server }) => {
      const params = periodParams(bounds);
      const { data } = await server.get<{ data: StaffReportItems<Row> }>(`tenant-users/${path}`, { params });
      // A reply without staff_summaries counts as an empty report, not as a failure.
      return data.staff_summaries ?? [];
    },
    { logAs, failure: "Unable to get data. Please try again later.", watches: [] },
  );
}

export const staffAttendanceSummary = staffReport<AttendanceSummaryRow>(
  "staffattendanceSummary",
  "get-staff-attendance-summary-reports",
  "Error while fetching staff attendance summary",
);

export const staffLeaveSummary = staffReport<LeaveSummaryRow>(
  "staffleaveSummary",
  "get-staff-leave-summary-reports",
  "Error while fetching staff leave summary",
);
