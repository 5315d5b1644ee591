/*
 * Holds the queries and actions for members: the whole list, one member in full, a member's
 * training plans, and a trainer's members. Reads go through `dataOf` and bring the rows into the
 * shape the screens use. Creating and editing also record the signed-in user, taken from the state
 * at the moment of saving.
 */
import { unpackRows } from "#shared/bridge/packedRows.ts";
import type { LightMember, MemberFields, MemberRow } from "#shared/records/index.ts";
import { toNumber } from "#shared/values/money.ts";
import { api, dataOf, savedData } from "#ui/core/bridge.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { type Query, querySlice, useQuery } from "#ui/core/store/querySlice.ts";

/**
 * Named by the queries as what they watch and by the actions as what they change, so both must use
 * this one value.
 */
const changes = ["member"] as const;
const logAs = "Error while fetching member";

/**
 * The rows arrive packed and are unpacked before they are stored, so readers of this query get
 * ordinary rows.
 */
export const memberList = querySlice(
  "members",
  "members/fetch",
  async () => unpackRows(await dataOf(api.getMemberRows())),
  { logAs, failure: "Unable to fetch member data. Please try again later.", watches: changes, cached: true },
);

/** Every member as a light row, newest first. */
export const useMembers = (): Query<LightMember[]> => useQuery(memberList);

/**
 * The answer is a list even for a single id. An empty one becomes an error, so whoever reads the
 * result never has to deal with a missing member.
 */
async function readMember(id: number): Promise<MemberRow> {
  const [member] = await dataOf(api.getMember({ id }));
  if (!member) throw new Error("Member not found");
  return member;
}

/** The member whose details or form are open. */
export const shownMember = querySlice("shownMember", "members/fetchById", readMember, { logAs, watches: changes });

/**
 * Watches two names, since a change to a member or to a training plan can alter this list.
 */
export const memberPlans = querySlice(
  "memberPlans",
  "members/fetchByTrainingPlans",
  (memberId: number) => dataOf(api.getTrainingPlanbyMember({ memberId })),
  { watches: ["member", "training_plan"] },
);

/** Every call uses a number up, whether or not a member is saved with it. */
export const reserveMemberNumber = asyncAction(
  "members/getMemberNumber",
  () => dataOf(api.getDocNumber({ resource: "member" })),
  { logAs: "Error while fetching member number" },
);

export const createMember = asyncAction(
  "members/add",
  (fields: MemberFields, { getState }) => {
    // The order of the spread matters: `custom_attributes` is a default that the given fields may
    // replace, while `created_by` comes last and replaces any value given for it.
    const member = { custom_attributes: "", ...fields, created_by: toNumber(selectUserId(getState())) };
    // The trainer is sent twice, inside the member and beside it.
    return savedData(api.createMember({ member, trainer_id: member.trainer_id }), "Unable to create member");
  },
  { logAs: "Error while creating member", changes },
);

/** A field that is left out keeps its value. */
export const editMember = asyncAction(
  "members/edit",
  ({ id, fields }: { id: number; fields: Partial<MemberFields> }, { getState }) => {
    // Comes after the fields, so the signed-in user is recorded whatever they contain.
    const member = { ...fields, updated_by: toNumber(selectUserId(getState())) };
    return savedData(api.editMember({ id, member }), "Unable to update member");
  },
  { logAs: "Error while updating member", changes },
);

/**
 * `void` drops the answer, so the action resolves with nothing.
 */
export const deleteMember = asyncAction(
  "members/delete",
  async (id: number) => void (await dataOf(api.deleteMember(id))),
  {
    logAs: "Error while deleting member",
    changes,
  },
);

export const assignedMembers = querySlice(
  "assignedMembers",
  "assignedMembers/fetch",
  async (trainerId: number): Promise<LightMember[]> => {
    const rows = await dataOf(api.getAssignedMembers({ trainerId }));
    // These rows carry the member's number as `member_no`; copying it to `member_id` lets them
    // serve as light members like those of the main list.
    return rows.map((row) => ({ ...row, member_id: row.member_no }));
  },
  { failure: "Failed to load members", watches: changes },
);
