import { toNumber } from "#shared/money.ts";
import { WALK_IN_PARTY_ID } from "#shared/records/parties.ts";
import type { Member } from "../frame/access.ts";
import type { Effect } from "../frame/books/books.ts";
import type { Database, Row } from "../frame/database.ts";

// A terminal deletes only a party without vouchers and payments, but another may be billing it at that moment.
// Without its party, that money would be in nobody's balance.

const NAMING_PARTY = "SELECT 1 FROM records WHERE data ->> 'party_id' = ?";

export function hasRestorableVouchers(db: Database, partyId: number): boolean {
  return Boolean(db.get(`${NAMING_PARTY} AND type = 'voucher' AND state = 'deleted'`, partyId));
}

/** Every terminal has the walk-in customer built in, and no screen changes it: all sales at the counter hang on it. */
export const isNoWalkIn = (_: Member, { id }: Row) => toNumber(id) !== WALK_IN_PARTY_ID;

export const keepPartyInUse: Effect = (books, { id, state }) => {
  if (state !== "deleted") return;
  const isInUse = books.db.get(`${NAMING_PARTY} AND type IN ('voucher', 'payment') AND state = 'live'`, id);
  if (isInUse) books.restoreIfDeleted("party", id);
};

export const restoreNamedParty: Effect = (books, { state, data }) => {
  if (state === "live") books.restoreIfDeleted("party", data.party_id);
};
