/*
 * Checks what a form sends about a member, then creates, edits or deletes the member within a
 * single write call. Creating and editing turn the form into columns in the same way, refuse a
 * number that another member has, replace the assigned plans as a whole and answer with the row as
 * it was stored. Deleting first looks for memberships that still name the member.
 */
import Joi from "joi";
import type { Knex } from "knex";
import type { MemberFields, MemberPayload, MemberRow } from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { changedRows } from "../../db/changedFields.ts";
import { addRecord, deleteRecord, editOnForm } from "../../db/records.ts";
import type { Transaction } from "../../db/transaction.ts";
import {
  asScanned,
  blankableMeasure,
  blankableText,
  customAttributes,
  dateField,
  editableFields,
  textField,
} from "../frame/fieldRules.ts";
import { operation, Refusal } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";
import { liveMembers } from "./reads.ts";

/**
 * The satisfies clause makes the compiler ask for exactly one rule per field of MemberFields,
 * while each rule keeps its own type. A field added to that type does not compile until it has a
 * rule here.
 */
const memberRules = {
  member_name: textField("Member name").trim(),
  mobile: textField("Mobile number").trim(),
  member_id: textField("Member number").custom(asScanned).trim(),
  age: blankableMeasure("Age").integer(),
  weight: blankableMeasure("Weight"),
  height: blankableMeasure("Height"),
  dob: dateField("Date of birth").allow("", null),
  gender: blankableText("Gender"),
  photo: blankableText("Photo"),
  trainer_id: Joi.any(),
  custom_attributes: Joi.any(),
  training_plan_ids: Joi.array()
    .items(Joi.number().integer())
    .messages({ "array.base": "Training plan IDs must be an array" }),
  created_by: Joi.any(),
  updated_by: Joi.any(),
} satisfies Record<keyof MemberFields, Joi.Schema>;

/**
 * No field is required here, because an edit may send only some of them; createMember makes three
 * of them required through fork. Fields without a rule pass the check, but columnsOf does not copy
 * them.
 */
const memberSchema = Joi.object(memberRules).unknown().required();

/**
 * No rule names updated_at, so it is appended. Without it columnsOf would drop the timestamp, and
 * createMember would have nothing to copy into created_at.
 */
const editable = [...editableFields(memberRules, ["created_by", "training_plan_ids"]), "updated_at"];

/**
 * Keeps "not sent" apart from "no trainer": undefined stays undefined, "7" becomes 7, and "",
 * null, 0 or text that is no number becomes null.
 */
const trainerOf = (sent: unknown) => (sent === undefined ? undefined : Number(sent) || null);

/** The columns that a form may set. What it left blank is stored as nothing. */
function columnsOf(member: Partial<MemberFields>): Record<string, unknown> {
  // The form's fields are spread first so that the computed values below replace what was sent
  // under the same names.
  const sent: Record<string, unknown> = {
    ...member,
    trainer_id: trainerOf(member.trainer_id),
    custom_attributes: customAttributes(member.custom_attributes),
    updated_at: nowTimestamp(),
  };
  // The list decides which keys come out, so anything else in the form falls away here. A listed
  // field that was not sent is present with the value undefined, whereas a blank one is null.
  return Object.fromEntries(editable.map((name) => [name, sent[name] === "" ? null : sent[name]]));
}

// No unique index does this: two terminals may type one number offline, and both members must still arrive.
async function refuseTakenNumber(db: Knex, member_id: string): Promise<void> {
  // The search has no condition on the deletion mark, so a member who is marked for deletion still
  // holds the number.
  if (await db("member").where({ member_id }).first("id")) throw new Error("Member number already exists");
}

/** A new member's plans are named too: a membership may bring the member to the server first, without them. */
async function assignPlans(tx: Transaction, member_id: number, planIds: number[]): Promise<void> {
  // A function, because a knex builder is changed by the calls made on it; the select and the
  // delete below each need a fresh one.
  const assigned = () => tx.db("member_assigned_plans").where({ member_id });
  const created_at = nowTimestamp();
  // The set drops repeated ids, so [3, 5, 3] gives two rows.
  const rows = [...new Set(planIds)].map((training_plan_id) => ({ member_id, training_plan_id, created_at }));
  const planIdsNow = () => assigned().select("training_plan_id as id");
  const changed = await changedRows("training_plans", planIdsNow, async () => {
    await assigned().delete();
    // With an empty list the delete has done all the work, and the member is left without plans.
    if (rows.length > 0) await tx.db("member_assigned_plans").insert(rows);
  });
  if (changed.length > 0) await tx.queue("member", member_id, "add", changed);
}

const storedMember = (db: Knex, id: number): Promise<MemberRow> => liveMembers(db).where({ id }).first();

export const createMember = operation({
  schema: Joi.object({ member: memberSchema.fork(["member_name", "mobile", "member_id"], (rule) => rule.required()) })
    .unknown()
    .required(),
  success: "Member and plans saved successfully",
  failure: "Error while saving member",
  run: ({ member, trainer_id }: MemberPayload, { write }) =>
    write(async (tx) => {
      // This has to run before the member is added, or the search would find the new row itself.
      await refuseTakenNumber(tx.db, member.member_id);
      // The trainer is taken from beside the member in the payload and replaces one inside it. A
      // missing or blank gender is stored as "male".
      const columns = columnsOf({ ...member, trainer_id, gender: member.gender || "male" });
      // Copying updated_at gives a new member two equal timestamps instead of two readings of the
      // clock.
      const created = { created_by: member.created_by, created_at: columns.updated_at };
      const id = await addRecord(tx, "member", { ...columns, ...created });
      await assignPlans(tx, id, member.training_plan_ids ?? []);
      return storedMember(tx.db, id);
    }),
});

export const editMember = operation({
  schema: Joi.object({ id: idSchema, member: memberSchema }).unknown().required(),
  success: "Member updated",
  failure: (reason) => reason,
  logAs: "Error while updating member",
  run: ({ id, member }: { id: number; member: Partial<MemberFields> }, { write }) =>
    write(async (tx) => {
      // Reads through liveMembers, so a member marked for deletion counts as not found, just like
      // an unknown id.
      const before = await storedMember(tx.db, id);
      if (!before) throw new Error("Member not found");
      // Only a changed number is looked up. The member's own row would match an unchanged one, and
      // every ordinary edit would be refused.
      if (member.member_id && member.member_id !== before.member_id) await refuseTakenNumber(tx.db, member.member_id);
      await editOnForm(tx, "member", id, columnsOf(member), editable);
      // A missing list leaves the plans as they are, while an empty one is truthy and removes them
      // all.
      if (member.training_plan_ids) await assignPlans(tx, id, member.training_plan_ids);
      return storedMember(tx.db, id);
    }),
});

export const deleteMember = operation({
  schema: idSchema,
  success: "Member successfully deleted",
  failure: "An error occurred while deleting the member",
  run: (id: number, { write }) =>
    write(async (tx) => {
      // Any row counts, whatever the state of its membership, so one that has ended also keeps its
      // member from being deleted.
      const isListedIn = (table: string) => tx.db(table).where("member_id", id).first("id");
      if ((await isListedIn("membership_member")) || (await isListedIn("subscription"))) {
        throw new Refusal("Linked membership member cannot be deleted");
      }
      if (!(await deleteRecord(tx, "member", id))) throw new Refusal("Member not found");
      return 1;
    }),
});
