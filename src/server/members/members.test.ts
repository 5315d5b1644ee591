/*
 * Takes a membership for a group of two through the card routes of a started server. It reads the
 * cards twice at once, has one member's card made anew, and then compares the addresses and what
 * they serve. The look-ups by id and by mobile number are checked at the end on the same members.
 */
import { expect, test } from "vitest";
import { dataOf } from "#testing/backend.ts";
import { openClub, saleOf, sell } from "#testing/club.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";

test("each member of a group has one card, whose address ends when it is made anew", async () => {
  const server = await startBusiness();
  const terminal = await connectTerminal(server);
  const club = await openClub(terminal);
  const { ravi, uma } = club;
  const { id } = await sell(terminal, saleOf(club, { member_id: null, group_members: [ravi.id, uma.id] }));
  // A picture that cannot be read is left out.
  dataOf(await terminal.api.editMember({ id: uma.id, member: { photo: "data:image/png;base64,AAAA" } }));
  await terminal.reconcile();

  type Answer = { data: { membership_card_url: Record<number, string> } };
  const cards = async () =>
    (await server.owner.call<Answer>(`GET subscriptions/membership-card/${id}`)).data.membership_card_url;
  // Neither call waits for the other, so both may find no kept card and draw the same one. Equal
  // answers show that they settled on one file for each member.
  const [first, atOnce] = await Promise.all([cards(), cards()]);
  expect(atOnce).toEqual(first);
  expect(new Set(Object.values(first)).size).toBe(2);

  const regenerate = (member_id: number) =>
    server.owner.request("POST subscriptions/membership-card/regenerate", { subscription_id: id, member_id });
  // The party's id is not among the group's members, so it is refused although the membership
  // exists.
  expect([(await regenerate(uma.id)).status, (await regenerate(club.party.id)).status]).toEqual([200, 404]);
  const second = await cards();
  // Only Uma was named, so Ravi keeps his address.
  expect(second[ravi.id]).toBe(first[ravi.id]);
  // Her old address has to stop serving, not merely drop out of the answer.
  const answers = await Promise.all([first, second].map((urls) => fetch(String(urls[uma.id]))));
  expect(answers.map(({ status }) => status)).toEqual([404, 200]);

  const lookUp = (path: string) => server.owner.request(`GET subscriptions-members/${path}`);
  expect((await lookUp(`member/${ravi.id}`)).body).toMatchObject({ data: { member_name: "Ravi" } });
  expect((await lookUp("member-mobile/9000000002")).body).toMatchObject({ data: { id: uma.id } });
  expect((await lookUp("member-mobile/9000000009")).status).toBe(404);
});
