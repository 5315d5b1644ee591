/*
 * Answers read requests about members from the database, without changing anything. The handlers
 * that return members start from one shared query, which leaves out rows marked for deletion and
 * puts the highest id first, and each then narrows the rows or the columns. The member number does
 * not come from that query but from the document numbers.
 */
import Joi from "joi";
import type { Knex } from "knex";
import type { PackedRows } from "#shared/bridge/packedRows.ts";
import type { LightMember, MemberRow } from "#shared/records/index.ts";
import { listedMemberColumns } from "#shared/records/members.ts";
import { lastDocNumber } from "../../db/documentNumbers.ts";
import { operation, Refusal } from "../frame/operation.ts";
import { selectPacked } from "../frame/queries/packed.ts";

export const liveMembers = (db: Knex): Knex.QueryBuilder =>
  db("member").where("queued_for_delete", 0).orderBy("id", "desc");

const listTexts = { success: "Successfully retrieved members", failure: "Error while retrieving members from db" };

/** Every member with all columns, or the one with the given id. */
export const getMember = operation({
  ...listTexts,
  schema: Joi.object({ id: Joi.number().integer() }).unknown().allow(null),
  // A null request passes the schema and, like a missing id, gives an empty condition, so the
  // whole list comes back. With an id the answer is still an array, of one row or none.
  run: (request: { id?: number } | undefined, { db }): Promise<MemberRow[]> =>
    liveMembers(db).where(request?.id === undefined ? {} : { id: request.id }),
});

/** Every member without photo and attributes, newest first. */
export const getMemberRows = operation({
  ...listTexts,
  run: (_: undefined, { db }): Promise<PackedRows<LightMember>> =>
    selectPacked(liveMembers(db).select(...listedMemberColumns)),
});

type AssignedMember = Omit<LightMember, "member_id"> & { member_no: string; trainer_name: null; queued_for_delete: 0 };

export const getAssignedMembers = operation({
  schema: Joi.object({ trainerId: Joi.number().integer().required() }).unknown().required(),
  invalid: () => new Refusal("trainerId is required"),
  success: "Successfully retrieved assigned members",
  failure: "Error while retrieving assigned members from db",
  // The two select calls add up, so each row has the listed columns, with member_id renamed to
  // member_no, plus the deletion mark and a trainer_name that is null for every row.
  run: ({ trainerId }: { trainerId: number }, { db }): Promise<AssignedMember[]> =>
    liveMembers(db)
      .where("trainer_id", trainerId)
      .select(listedMemberColumns.map((name) => (name === "member_id" ? "member_id as member_no" : name)))
      .select("queued_for_delete", db.raw("null as trainer_name")),
});

export const getMemberNumber = operation({
  success: "Successfully retrieved member number",
  failure: "Error while retrieving member number from db",
  run: (_: undefined, { db }) => lastDocNumber(db, "member"),
});
