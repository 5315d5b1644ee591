import { nowTimestamp } from "#shared/dates.ts";
import { toNumber } from "#shared/money.ts";
import { WALK_IN_PARTY_ID } from "#shared/records/parties.ts";
import type { Effect } from "../sync/resource.ts";

const noteKinds = [
  { type: "credit", field: "reward_points", text: "Earned on" },
  { type: "debit", field: "redeem_points", text: "Redeemed on" },
];

/** An invoice earns and redeems once, however often the points are sent. Its notes count while it is not deleted. */
export const applyRewardPoints: Effect = ({ db }, { id, state, data, payload }) => {
  const partyId = toNumber(data.party_id);
  // Walk-in sales belong to nobody, so their points would be anybody's to spend.
  for (const { type, field, text } of partyId === WALK_IN_PARTY_ID ? [] : noteKinds) {
    const points = toNumber(payload[field]);
    if (points <= 0) continue;
    db.run(
      `INSERT INTO reward_notes (voucher_id, type, points, notes, created_at) VALUES (?, ?, ?, ?, ?)
       ON CONFLICT DO NOTHING`,
      id,
      type,
      points,
      `${text} ${data.voucher_number}`,
      nowTimestamp(),
    );
  }
  const holder = state === "live" && partyId !== WALK_IN_PARTY_ID ? partyId : null;
  db.run("UPDATE reward_notes SET party_id = ? WHERE voucher_id = ?", holder, id);
};
