/*
 * Declares the four attendance queries and reshapes their answers for the screens. Two share
 * `visitsAt` and list visits by the id of a membership or a member; the other two take a month or
 * a day as text. An answer without `data` becomes an empty list in each of them, so a screen
 * handles it like a period without visits.
 */
import type { AttendanceDays, MemberAttendance } from "#shared/records/index.ts";
import { toNumber } from "#shared/values/money.ts";
import type { ActionTools } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

const watches = ["member", "subscription"] as const;

/**
 * Takes the path first and returns the function that the query runs: "attendance" with id 7 reads
 * `subscriptions/attendance/7`.
 */
const visitsAt =
  (path: string) =>
  async (id: number, { server }: ActionTools) =>
    (await server.get<{ data?: MemberAttendance[] }>(`subscriptions/${path}/${id}`)).data ?? [];

export const membershipVisits = querySlice(
  "subscriptionAttendance",
  "subscriptionAttendance/fetch",
  visitsAt("attendance"),
  {
    logAs: "Error while fetching subscription attendance",
    failure: "Error fetching subscription attendance",
    watches,
  },
);

export const memberVisits = querySlice(
  "memberAttendance",
  "subscriptionAttendance/fetchAttendance",
  visitsAt("member-attendance"),
  {
    logAs: "Error while fetching subscription attendance by member",
    failure: "Error fetching subscription attendance by member",
    watches,
  },
);

/** The month is "YYYY-MM". */
export const monthAttendance = querySlice(
  "attendance",
  "attendance/fetchMonthWiseAttendanceSummary",
  async (month: string, { server }) => {
    const path = "subscriptions/get-attendance-reports-by-month";
    const params = { month, light: 1 };
    const { data = [], active_members = 0 } = await server.get<Partial<AttendanceDays>>(path, { params });
    // One `active_members` figure serves the whole month: with 50 active and 12 present, 38 are
    // absent. The floor of 0 is for a day with more people present than that figure, as 52 of 50
    // would give -2.
    return data.map(({ date, member_present_count }) => {
      const checked_in = toNumber(member_present_count);
      return { date, checked_in, absent: Math.max(0, active_members - checked_in) };
    });
  },
  { failure: "Failed to fetch month attendance", watches },
);

export const dayAttendance = querySlice(
  "dayAttendance",
  "attendance/fetchDateWiseAttendanceSummary",
  async (day: string, { server }) => {
    // The report takes a range, so the same day is given as its start and its end.
    const params = { start_date: day, end_date: day };
    const answer = await server.get<Partial<AttendanceDays>>("subscriptions/get-attendance-reports-by-date", {
      params,
    });
    // The visits come nested in entries and are flattened into one list; an entry without
    // `attendances` adds nothing.
    return answer.data?.flatMap(({ attendances }) => attendances ?? []) ?? [];
  },
  { failure: "Failed to fetch date wise attendance summary", watches },
);
