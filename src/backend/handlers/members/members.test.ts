/*
 * Tests members and their progress entries through the backend's `api`. Rows that the operations
 * would refuse, or that have to exist beforehand, are inserted straight into the database. The
 * tests cover defaults and cleared fields, unique member numbers, the conditions for deleting, and
 * reading progress by days.
 */
import { expect, test } from "vitest";
import { unpackRows } from "#shared/bridge/packedRows.ts";
import { createTestBackend, dataOf } from "#testing/backend.ts";

const asha = { member_name: "Asha", mobile: "9876543210", member_id: "MBR/1" };

test("a member is stored with trainer and plans, and an edit keeps what it does not name", async () => {
  const { api, db } = await createTestBackend();
  // The second plan is already queued for deletion, so it must not appear among the member's plans
  // although it is assigned below.
  await db("training_plans").insert([
    { id: 1, title: "Strength", queued_for_delete: 0 },
    { id: 2, title: "Old", queued_for_delete: 1 },
  ]);
  // Holds the awkward inputs at once: a blank age, an empty photo, a repeated plan id, and a
  // trainer that contradicts the one beside `member`. The outer "12" wins and is stored as a
  // number.
  const member = { ...asha, age: "", dob: "1990-03-15", photo: "data:,", training_plan_ids: [1, 2, 1], trainer_id: 3 };
  const { id, ...saved } = dataOf(await api.createMember({ member, trainer_id: "12" }));
  expect(saved).toMatchObject({ age: null, gender: "male", trainer_id: 12, training_plan_ids: null });
  expect(await db("sync_queue")).toMatchObject([{ resource_type: "member", resource_id: id, operation: "add" }]);

  const plans = async () => dataOf(await api.getTrainingPlanbyMember({ memberId: id })).map(({ title }) => title);
  // Only the weight is named; the other fields must come back as they were.
  expect(dataOf(await api.editMember({ id, member: { weight: 61.5 } }))).toMatchObject({
    ...asha,
    weight: 61.5,
    dob: "1990-03-15",
    trainer_id: 12,
  });
  // Assigning [1, 2, 1] leaves one title: the repeat counts once and the plan queued for deletion
  // is left out.
  expect(await plans()).toEqual(["Strength"]);
  expect(dataOf(await api.getAssignedMembers({ trainerId: 12 }))).toMatchObject([{ member_no: "MBR/1" }]);
  // The list rows leave the photo out.
  expect(unpackRows(dataOf(await api.getMemberRows()))[0]).not.toHaveProperty("photo");

  // An empty string or an empty list clears a value, whereas leaving the field out keeps it.
  const cleared = dataOf(await api.editMember({ id, member: { trainer_id: "", dob: "", training_plan_ids: [] } }));
  expect(cleared).toMatchObject({ trainer_id: null, dob: null });
  expect(await plans()).toEqual([]);
});

test("a number is given once here, yet its twin from another terminal is stored and stays editable", async () => {
  const { api, db } = await createTestBackend();
  const { id } = dataOf(await api.createMember({ member: asha }));
  // The last character is the Devanagari digit one, which has to count as the same number as
  // "MBR/1".
  const again = await api.createMember({ member: { ...asha, member_id: "MBR/१" } });
  expect(again).toMatchObject({ data: "Member number already exists" });
  expect((await api.createMember({ member: { ...asha, member_id: " " } })).success).toBe(false);

  // Written past the operations, as rows from another terminal would arrive. Member 5 now shares
  // "MBR/1" with the member created above.
  await db("member").insert([
    { ...asha, id: 5 },
    { ...asha, id: 6, member_id: "MBR/2" },
  ]);
  // The member's own number is sent again unchanged, so its twin must not block the edit. Taking
  // over member 6's number is a real change and is refused.
  expect((await api.editMember({ id, member: { ...asha, age: 30 } })).success).toBe(true);
  expect(await api.editMember({ id, member: { member_id: "MBR/2" } })).toMatchObject({ success: false });
});

test("only a member without a membership can be deleted", async () => {
  const { api, db } = await createTestBackend();
  await db("member").insert([1, 2, 3].map((id) => ({ ...asha, id })));
  await db("subscription").insert({ id: 9, member_id: 1 });
  await db("membership_member").insert({ membership_id: 9, member_id: 2 });
  // Member 1 holds a subscription, member 2 belongs to a membership, member 3 has neither and
  // member 4 does not exist, so only the third deletion succeeds.
  const answers = await Promise.all([1, 2, 3, 4].map((id) => api.deleteMember(id)));
  expect(answers.map(({ success }) => success)).toEqual([false, false, true, false]);
  expect(dataOf(await api.getMember()).map(({ id }) => id)).toEqual([2, 1]);
});

test("progress is read by member and days, both bounds included", async () => {
  const { api, db } = await createTestBackend();
  await db("member").insert({ ...asha, id: 1 });
  // The blanks are intended: an empty string for a number, a null and an empty note must all be
  // accepted.
  const entry = {
    member_id: 1,
    height_cm: 170,
    weight_kg: "70.5",
    workout_duration_minutes: "",
    calories_burned: null,
    notes: "",
  };
  const add = async (measured_at: string) => dataOf(await api.createMemberProgress({ ...entry, measured_at })).id;
  const [first, last] = [await add("2026-03-01"), await add("2026-03-31"), await add("2026-04-01")];
  // The end carries a time of day, yet March 31 has to be included and April 1 left out.
  const dateRange = { start_date: "2026-03-01", end_date: "2026-03-31 23:59:59" };
  const read = async () => dataOf(await api.getMemberProgress({ member_id: 1, dateRange }));
  expect(await read()).toMatchObject([{ id: last, weight_kg: 70.5, workout_duration_minutes: null }, { id: first }]);

  // `entry` brings a `member_id` along, which the edit ignores.
  dataOf(await api.editMemberProgress({ ...entry, id: first, weight_kg: 69, measured_at: "2026-03-02" }));
  dataOf(await api.deleteMemberProgress(last));
  expect(await read()).toMatchObject([{ id: first, weight_kg: 69, measured_at: "2026-03-02" }]);
  // Member 2 was never created, and a negative weight is refused.
  expect((await api.createMemberProgress({ ...entry, member_id: 2, measured_at: "2026-03-01" })).success).toBe(false);
  expect((await api.createMemberProgress({ ...entry, weight_kg: -1, measured_at: "2026-03-01" })).success).toBe(false);
});
