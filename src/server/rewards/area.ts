/*
 * Declares the rewards part of the server: the table of reward notes and one route that lists the
 * notes of a party. The unique pair of voucher and type lets a note that is sent twice meet its
 * earlier row instead of doubling it.
 */
import type { Area } from "../frame/area.ts";
import { businessRoute } from "../frame/route.ts";
import { rewardNotesOf } from "./rewards.ts";

export const rewardsArea: Area = {
  name: "rewards",
  migrations: [
    `CREATE TABLE reward_notes (
       id INTEGER PRIMARY KEY,
       party_id INTEGER,
       voucher_id INTEGER NOT NULL,
       type TEXT NOT NULL,
       points REAL NOT NULL,
       notes TEXT NOT NULL,
       created_at TEXT NOT NULL,
       UNIQUE (voucher_id, type)
     );
     CREATE INDEX reward_notes_party ON reward_notes (party_id)`,
  ],
  routes: [
    businessRoute(
      "GET party/:id/reward-notes",
      { needs: ["parties", "voucher", "subscription"] },
      ({ db, pathId }) => ({
        notes: rewardNotesOf(db, pathId()),
      }),
    ),
  ],
};
