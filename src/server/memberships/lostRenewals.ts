// A server that was put back from a backup may bill a cycle again before a terminal returns the renewal that it lost.

import { terminalOfResourceId } from "#shared/sync/resourceIds.ts";
import { SERVER_TERMINAL } from "#shared/sync/terminals.ts";
import { addDays, localDay } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { parseRecord } from "#shared/values/json.ts";
import { subtractMoney, toNumber } from "#shared/values/money.ts";
import { moveAllocations } from "../documents/allocations.ts";
import type { Books, Effect } from "../frame/books/books.ts";
import { lostUntil } from "../frame/books/lostHistory.ts";
import type { RecordData } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { addLink, billOfCycle, firstBillLink, settleBill, settleCreditedBills } from "./billLinks.ts";

/** How many days before its cycle a renewal may have been raised. */
const LONGEST_LEAD_DAYS = 31;

/** Only the server makes renewals. Any other bill that a terminal sends with a cycle is made up. */
const isFromServer = (id: number) => terminalOfResourceId(id) === SERVER_TERMINAL;

/** Whether a bill that a terminal sends names a cycle that the server can have billed and lost. No other may name one. */
function isLostRenewal(db: Database, { id, metadata }: RecordData): boolean {
  const until = lostUntil(db);
  const latestStart = addDays(localDay(until), LONGEST_LEAD_DAYS);
  return Boolean(until) && isFromServer(id) && String(parseRecord(metadata)?.cycle_start) <= latestStart;
}

/**
 * A renewal names its membership and cycle itself. Of two for one cycle the earlier stays, and takes over the other's
 * payments. What is no renewal must not push a true one out of the books, but for the first bill: paid late, it may have
 * moved to the cycle of a renewal that was lost.
 */
export function linkRenewal(books: Books, bill: RecordData): void {
  const { db } = books;
  const { membership_id, cycle_start } = parseRecord(bill.metadata) ?? {};
  if (typeof membership_id !== "number" || typeof cycle_start !== "string") return;
  const twinId = billOfCycle(db, membership_id, cycle_start) ?? bill.id;
  const [keptId, droppedId] = [Math.min(twinId, bill.id), Math.max(twinId, bill.id)];
  if (keptId !== droppedId) {
    const isFirst = twinId === firstBillLink(db, membership_id)?.voucher_id;
    if (isFirst && isFromServer(bill.id)) {
      moveAllocations(books, bill.id, twinId);
      books.purge("voucher", bill.id);
      settleBill(books, twinId);
      return;
    }
    if (isFirst || [keptId, droppedId].some((id) => !isFromServer(id))) return;
    db.run("DELETE FROM membership_bills WHERE voucher_id = ?", droppedId);
    moveAllocations(books, droppedId, keptId);
    books.purge("voucher", droppedId);
  }
  const group_discount = subtractMoney(toNumber(bill.subtotal), toNumber(bill.grand_total));
  addLink(db, { voucher_id: keptId, membership_id, cycle_start, is_first: 0, group_discount });
  settleBill(books, keptId);
}

export const followBill: Effect = (books, { id, state, data, before }) => {
  if (!isFlagOn(data.is_subscription ?? before?.data.is_subscription))
    return settleCreditedBills(books, before?.data, data);
  // No screen deletes a membership's bill.
  if (state === "deleted") return books.restoreIfDeleted("voucher", id);
  if (state === "live" && before?.state !== "live" && isLostRenewal(books.db, data)) linkRenewal(books, data);
  settleBill(books, id);
};
