import type { Effect } from "../frame/books/books.ts";
import type { Database } from "../frame/database.ts";

// A terminal deletes only a party without vouchers and payments, but another may be billing it at that moment.
// Without its party, that money would be in nobody's balance.

const NAMING_PARTY = "SELECT 1 FROM records WHERE data ->> 'party_id' = ?";

export function hasRestorableVouchers(db: Database, partyId: number): boolean {
  return Boolean(db.get(`${NAMING_PARTY} AND type = 'voucher' AND state = 'deleted'`, partyId));
}

export const keepPartyInUse: Effect = (books, { id, state }) => {
  if (state !== "deleted") return;
  const isInUse = books.db.get(`${NAMING_PARTY} AND type IN ('voucher', 'payment') AND state = 'live'`, id);
  if (isInUse) books.restoreIfDeleted("party", id);
};

export const restoreNamedParty: Effect = (books, { state, data }) => {
  if (state === "live") books.restoreIfDeleted("party", data.party_id);
};
