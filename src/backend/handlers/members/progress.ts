/*
 * Records and reads a member's body measurements over time. Create and edit share one set of field
 * rules and differ in the keys added to it and in whether the date is required. Writes map the
 * entry to columns and go through the shared record helpers; the read takes a range of days and
 * answers newest first, without entries queued for deletion.
 */
import Joi from "joi";
import type { MemberProgressRow, ProgressFields } from "#shared/records/index.ts";
import { localDay } from "#shared/time/dates.ts";
import { boundedDays } from "#shared/time/periods.ts";
import { formColumns } from "../../db/columns.ts";
import { onLocalDays } from "../../db/localDays.ts";
import { addRecord, deleteRecord, editRecord } from "../../db/records.ts";
import { blankableMeasure, blankableText, dateField } from "../frame/fieldRules.ts";
import { operation, Refusal } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";
import { liveMembers } from "./reads.ts";

/**
 * The keys also serve as the list of columns an edit may change, so a field added here becomes
 * editable. `measured_at` is cut to a local day from the value as it was sent, not as the date
 * rule converted it.
 */
const measurements = {
  height_cm: blankableMeasure("Height"),
  weight_kg: blankableMeasure("Weight"),
  workout_duration_minutes: blankableMeasure("Workout duration").integer(),
  calories_burned: blankableMeasure("Calories burned").integer(),
  measured_at: dateField("Measure date").custom((_, { original }) => localDay(original)),
  notes: blankableText("Notes"),
};

/**
 * Keys without a rule are dropped in silence. An edit that carries a `member_id` thus cannot move
 * the entry to another member.
 */
const entrySchema = (keys: Joi.PartialSchemaMap) =>
  Joi.object({ ...measurements, ...keys })
    .prefs({ stripUnknown: true })
    .required();

/**
 * `fork` makes the date mandatory for a new entry only; an edit may leave it out.
 */
export const createMemberProgress = operation({
  schema: entrySchema({ member_id: idSchema, trainer_id: Joi.number().integer().allow(null) }).fork(
    "measured_at",
    (rule) => rule.required(),
  ),
  success: "Successfully saved member_progress",
  failure: "Error while saving member_progress to DB",
  run: (entry: ProgressFields, { write }) =>
    write(async (tx): Promise<MemberProgressRow> => {
      // Checked within the same `write` as the insert, so an entry is not stored for a member that
      // is missing.
      if (!(await liveMembers(tx.db).where("id", entry.member_id).first("id"))) throw new Error("Member not found");
      const id = await addRecord(tx, "member_progress", await formColumns(tx.db, "member_progress", entry));
      return tx.db("member_progress").where({ id }).first();
    }),
});

/** A field that is left out keeps its value. */
export const editMemberProgress = operation({
  schema: entrySchema({ id: idSchema }),
  success: "Successfully updated member_progress",
  failure: "Error while updating member_progress in DB",
  run: ({ id, ...entry }: Partial<ProgressFields> & { id: number }, { write }) =>
    write(async (tx) => {
      const columns = await formColumns(tx.db, "member_progress", entry);
      // The id has been split off from `entry`, and only columns named in `measurements` may
      // change. A falsy result means there was no entry to edit.
      if (!(await editRecord(tx, "member_progress", id, columns, Object.keys(measurements)))) {
        throw new Error("Progress not found");
      }
      return 1;
    }),
});

export const deleteMemberProgress = operation({
  schema: idSchema,
  success: "Member progress deleted successfully",
  failure: "An error occurred while deleting the progress",
  async run(id: number, { write }) {
    if (!(await write((tx) => deleteRecord(tx, "member_progress", id)))) throw new Error("Progress not found");
    return 1;
  },
});

interface ProgressRequest {
  member_id: number;
  dateRange: { start_date: string; end_date: string };
}

/**
 * Any non-empty text passes here; turning it into days is left to `boundedDays`.
 */
const bound = Joi.string().required();

/**
 * `strict` refuses the text "1" instead of converting it, and 0 is refused as well.
 */
export const getMemberProgress = operation({
  schema: Joi.object({
    member_id: Joi.number().strict().invalid(0).required(),
    dateRange: Joi.object({ start_date: bound, end_date: bound }).required(),
  })
    .unknown()
    .required(),
  // Joi stops at the first error, and its path tells which text fits: a missing end date has the
  // path dateRange, end_date. A missing argument has an empty path and is answered with "Invalid
  // member_id".
  invalid: ({ details }) =>
    new Refusal(details[0]?.path[0] === "dateRange" ? "Start and End date required" : "Invalid member_id", null),
  success: "Successfully fetched member progress",
  failure: "Error while fetching member_progress from DB",
  // Entries are stored by day, so several may share a `measured_at`; the id then puts the one
  // added last first.
  run: ({ member_id, dateRange }: ProgressRequest, { db }): Promise<MemberProgressRow[]> =>
    db("member_progress")
      .where({ member_id, queued_for_delete: 0 })
      .modify(onLocalDays("measured_at", boundedDays({ startDate: dateRange.start_date, endDate: dateRange.end_date })))
      .orderByRaw("measured_at desc, id desc"),
});
