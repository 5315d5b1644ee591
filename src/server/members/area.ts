/*
 * Answers two look-ups of a single member, by id and by mobile number, and gives out the addresses
 * of members' card pictures. The member_cards table ties a member to the name of one kept file.
 * Reading a membership's cards fills that table through cardOf, and a kept card is served as it is
 * until regeneration removes its row and its file. The next read then finds nothing kept and draws
 * again.
 */
import { z } from "zod";
import { fileAddress, keepFile } from "../files/files.ts";
import type { Area } from "../frame/area.ts";
import { findLiveRecord, type StoredRecord, selectRecords, withSyncColumns } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { idField } from "../frame/fields.ts";
import { notFound } from "../frame/refusal.ts";
import { businessRoute } from "../frame/route.ts";
import { requireMembership } from "../memberships/membership.ts";
import { readSettings } from "../settings/settings.ts";
import { memberIdsOf } from "./holders.ts";

const needs = "subscription";

/**
 * Both look-ups end here, so an id or a number without a live member is refused instead of
 * answered with empty data.
 */
function memberAnswer(member: StoredRecord | undefined) {
  if (!member) throw notFound("Member");
  return { data: withSyncColumns(member) };
}

const keptCard = (db: Database, memberId: number) =>
  db.get<{ file: string }>("SELECT file FROM member_cards WHERE member_id = ?", memberId)?.file;

/** The file of a member's card, which is drawn when it is first asked for. */
async function cardOf(db: Database, member: StoredRecord): Promise<string> {
  const kept = keptCard(db, member.id);
  if (kept) return kept;
  // Loaded only when a card has to be drawn, so a request that finds a kept card does without the
  // drawing module.
  const { drawCard } = await import("./cardPng.ts");
  const png = await drawCard(member.data, readSettings(db));
  // Nothing is awaited from here on, so the second look, the file and the row belong to one
  // transaction. Of two requests that drew at once, the later finds the first one's file and drops
  // its own picture.
  return db.transaction(() => {
    // Another request may have drawn it meanwhile.
    const file = keptCard(db, member.id) ?? keepFile(db, png, "memberCard");
    db.run("REPLACE INTO member_cards (member_id, file) VALUES (?, ?)", member.id, file);
    return file;
  });
}

/**
 * Without a member_id, or with null, the cards of all the membership's members are made anew.
 */
const regeneration = z.object({ subscription_id: idField, member_id: idField.nullish() });

/** The members' cards, and two look-ups. The members themselves are synchronised records. */
export const membersArea: Area = {
  name: "members",
  migrations: ["CREATE TABLE member_cards (member_id INTEGER PRIMARY KEY, file TEXT NOT NULL)"],
  routes: [
    businessRoute("GET subscriptions-members/member/:id", { needs }, ({ db, pathId }) =>
      memberAnswer(findLiveRecord(db, "member", pathId())),
    ),

    businessRoute("GET subscriptions-members/member-mobile/:phone", { needs }, ({ db, request }) => {
      // Members may share a mobile number. The one with the lowest id answers.
      const condition = "type = 'member' AND state = 'live' AND data ->> 'mobile' = ? ORDER BY id LIMIT 1";
      return memberAnswer(selectRecords(db, condition, request.param("phone"))[0]);
    }),

    businessRoute("GET subscriptions/membership-card/:id", { needs }, async (call) => {
      const membership = requireMembership(call.db, call.pathId());
      const membership_card_url: Record<number, string> = {};
      for (const id of memberIdsOf(membership)) {
        const member = findLiveRecord(call.db, "member", id);
        // A member who is no longer live is left out of the map, and the rest of the group still
        // get their cards.
        if (member) membership_card_url[id] = fileAddress(call, await cardOf(call.db, member));
      }
      return { data: { subscription_id: membership.id, membership_card_url } };
    }),

    // The old address ends here, and the next read draws the card under a new one.
    businessRoute("POST subscriptions/membership-card/regenerate", { needs, body: regeneration }, ({ db, body }) => {
      const ids = memberIdsOf(requireMembership(db, body.subscription_id));
      // Refused before the loop, so a wrong member_id deletes nothing.
      if (body.member_id && !ids.includes(body.member_id)) throw notFound("Member");
      for (const id of body.member_id ? [body.member_id] : ids) {
        // The file goes first: its name is found through the member_cards row, which the next
        // statement removes.
        db.run("DELETE FROM files WHERE name IN (SELECT file FROM member_cards WHERE member_id = ?)", id);
        db.run("DELETE FROM member_cards WHERE member_id = ?", id);
      }
      return { message: "Membership card regenerated successfully" };
    }),
  ],
};
