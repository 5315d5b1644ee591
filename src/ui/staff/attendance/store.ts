/*
 * Talks to the server about staff attendance: the presence summary of a date, the sessions of a
 * date, and the saving of notes. The two reads are query slices, which are registered with the
 * staff feature, while saving is a plain action that leaves the slices as they are.
 */
import type { AttendanceDayAnswer, EntryType, StaffAttendance, StaffPresenceSummary } from "#shared/records/staff.ts";
import { withLists } from "#ui/core/server/answers.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

export const presenceSummary = querySlice(
  "attendanceSummary",
  "inviteUser/fetchStaffAttendanceSummary",
  async (date: string, { server }) => {
    // The summary may come bare or wrapped in a data field, and both forms end up as the same
    // value.
    type Answer = StaffPresenceSummary & { data?: StaffPresenceSummary };
    const answer = await server.get<Answer>("tenant-users/staff-attendance-summary", { params: { date } });
    return answer.data ?? answer;
  },
  {
    logAs: "Error while fetching staff attendance summary",
    failure: "Unable to fetch staff attendance summary.",
    watches: [],
  },
);

/** The sessions of a day: those of one user, or everybody's. */
export const daySessions = querySlice(
  "userAttendance",
  "userAttendance/fetchByDate",
  async ({ date, staffId }: { date: string; staffId?: number }, { server }): Promise<StaffAttendance[]> => {
    const path = staffId === undefined ? "get-all-staff-attendance-details" : "get-staff-attendance-details";
    // A day without sessions may be answered as a successful 404.
    let isMissing = false;
    const answer = await server.get<AttendanceDayAnswer & { error?: string }>(`tenant-users/${path}`, {
      params: { staff_id: staffId, date },
      // Lets a 404 through beside the statuses under 300, so that its body can be read below.
      // Others, such as 400 or 500, are still refused.
      validateStatus(status) {
        isMissing = status === 404;
        return isMissing || status < 300;
      },
    });
    if (answer.success) {
      // Keeps only sessions whose date begins with the asked day, so a time after the date does no
      // harm. An answer without a list gives an empty one.
      const sessions = answer.attendance?.filter((session) => session.attendance_date.startsWith(date)) ?? [];
      return sessions.map((session) => withLists(session, "entries"));
    }
    if (!isMissing) return [];
    throw new Error(answer.message || answer.error || "Unable to fetch attendance. Please try again later.");
  },
  { logAs: "Error while fetching attendance by date", watches: [] },
);

/**
 * Does not fetch the sessions again. The caller has to do so after a save, as useEditedNotes does
 * through onSaved.
 */
export const updateNotes = asyncAction(
  "userAttendance/updateNotes",
  (update: { attendance_id: number; type: EntryType; notes: string }, { server }) =>
    server.put("tenant-users/staff-update-attendance", update),
);
