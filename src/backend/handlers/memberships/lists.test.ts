/*
 * Sells one single and one group membership in a test club and checks the packed lists of
 * memberships and of bills against them. The same two sales serve the whole test, so the deletion
 * at the end has to come after the other checks.
 */
import { expect, test } from "vitest";
import { unpackRows } from "#shared/bridge/packedRows.ts";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import { openClub, saleOf, sell } from "#testing/club.ts";

test("the light lists name the plan and the members, and leave a deleted bill out", async () => {
  const terminal = await createTestBackend();
  const { api, db } = terminal;
  const club = await openClub(terminal);
  const { ravi, uma } = club;
  const single = await sell(terminal, saleOf(club, { products: [club.fee, club.plan], paid_amount: 400 }));
  // Uma is put first in the group, so the list should show her by name and count Ravi under the
  // further names.
  const group = await sell(terminal, saleOf(club, { member_id: null, group_members: [uma.id, ravi.id] }));

  const rowsOf = async (holder: { memberId?: number; partyId?: number }) =>
    unpackRows(dataOf(await api.getMembershipRows(holder)));
  const memberships = (memberId?: number) => rowsOf({ memberId });
  // Ravi holds one membership himself and belongs to the group of the other, so his list must
  // equal the full one.
  expect(await memberships(ravi.id)).toEqual(await memberships());
  expect(await memberships()).toMatchObject([
    {
      id: group.id,
      first_member: "Uma",
      first_mobile: "9000000002",
      more_names: "Ravi",
      more_count: 1,
      bill_total: 1180,
      bill_paid: 0,
    },
    {
      first_member: "Ravi",
      first_mobile: "9000000001",
      more_count: 0,
      package_name: "Gym",
      plan_name: "Monthly",
      bill_total: 1770,
      bill_paid: 400,
      balance: 1370,
    },
  ]);
  expect(await memberships(uma.id)).toMatchObject([{ id: group.id }]);
  expect([await rowsOf({ partyId: club.party.id }), await rowsOf({ partyId: 404 })]).toEqual([await memberships(), []]);

  // Pages of one bill show the order as well: the later sale comes at offset 0, the earlier at
  // offset 1.
  const bills = async (offset: number) =>
    unpackRows(dataOf(await api.getMembershipBillRows({ page: { offset, limit: 1 } })));
  expect([await bills(0), await bills(1)]).toMatchObject([
    [{ id: group.billId, more_count: 1 }],
    [{ id: single.billId }],
  ]);
  // The bill is only marked, not removed. The other bill should move up to the first page and
  // leave the second one empty.
  await db("voucher").where("id", group.billId).update({ queued_for_delete: 1 });
  expect([await bills(0), await bills(1)]).toMatchObject([[{ id: single.billId }], []]);
});
