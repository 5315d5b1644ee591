/*
 * Reads, adds, edits and deletes the progress entries of members through the bridge. The query
 * asks for one member and a span of days, and the three actions write single entries.
 */
import type { ProgressFields } from "#shared/records/index.ts";
import type { DayRange } from "#shared/time/periods.ts";
import { api, dataOf, savedData } from "#ui/core/bridge.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

/**
 * The query watches the same name that the actions declare as changed. Sharing one constant keeps
 * the two sides in step.
 */
const changes = ["member_progress"] as const;

/** The entries of some days, the latest measured first. */
export const memberProgress = querySlice(
  "memberProgress",
  "memberProgress/getProgressDate",
  ({ memberId, firstDay, lastDay }: DayRange & { memberId: number }) =>
    dataOf(api.getMemberProgress({ member_id: memberId, dateRange: { start_date: firstDay, end_date: lastDay } })),
  { failure: "Failed to fetch member progress", watches: changes },
);

/**
 * Unlike an edit, a new entry has to bring the complete fields, including the member's id.
 */
export const addProgress = asyncAction(
  "memberProgress/addProgress",
  (entry: ProgressFields) => savedData(api.createMemberProgress(entry), "Unable to add progress"),
  { changes },
);

/** A field that is left out keeps its value. */
export const updateProgress = asyncAction(
  "memberProgress/updateProgress",
  (entry: Partial<ProgressFields> & { id: number }) =>
    savedData(api.editMemberProgress(entry), "Unable to update progress"),
  { changes },
);

/**
 * Takes the bare id, not an object as the update does.
 */
export const deleteProgress = asyncAction(
  "memberProgress/deleteProgress",
  (id: number) => savedData(api.deleteMemberProgress(id), "Unable to delete member progress"),
  { logAs: "Error while deleting progress", changes },
);
