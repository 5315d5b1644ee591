import { WALK_IN_PARTY_ID } from "#shared/records/parties.ts";
import { subtractMoney, sumMoney, toNumber } from "#shared/values/money.ts";
import type { Member } from "../frame/access.ts";
import type { Books, Effect } from "../frame/books/books.ts";
import { findLiveRecord } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { allocationsBy, allocationsOf, isNeeded, meantLinks, meantOf } from "./allocations.ts";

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

/**
 * A payment that paid one voucher and nothing else belongs to that voucher's party. One that also holds other money stays
 * with its own, and no longer settles a voucher that has moved to another. A terminal sees to this when it changes the
 * party, but only for the payments that it has heard of.
 */
function followVoucherParty(books: Books, paymentId: unknown): void {
  const payment = findLiveRecord(books.db, "payment", paymentId)?.data;
  if (!payment) return;
  const paid = toNumber(payment.amount);
  const links = allocationsBy(books.db, payment.id);
  const partyOf = (link?: Row) => toNumber(findLiveRecord(books.db, "voucher", link?.voucher_id)?.data.party_id);
  const first = links.find(isNeeded);
  const onFirst = links.filter(({ voucher_id }) => voucher_id === first?.voucher_id);
  const isWhole = subtractMoney(paid, sumMoney(onFirst.map(meantOf))) <= 0;
  const party_id = (isWhole && partyOf(first)) || toNumber(payment.party_id);
  // A set-off keeps its vouchers, which may move one after the other.
  const isOwn = (link: Row) => paid === 0 || [0, party_id].includes(partyOf(link));
  if (party_id === toNumber(payment.party_id) && links.every(isOwn)) return;
  const voucher_payment = meantLinks(books.db, payment.id).filter(isOwn);
  books.save("payment", { ...payment, party_id, voucher_payment });
}

export const joinVoucherParty: Effect = (books, { id }) => followVoucherParty(books, id);

export const takePaymentsAlong: Effect = (books, { id }) => {
  for (const link of allocationsOf(books.db, id)) followVoucherParty(books, link.payment_id);
};
