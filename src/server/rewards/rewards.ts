import { WALK_IN_PARTY_ID } from "#shared/records/parties.ts";
import { pointsEarned } from "#shared/rewards.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { toNumber } from "#shared/values/money.ts";
import { openOn } from "../documents/allocations.ts";
import type { Effect } from "../frame/books/books.ts";
import { findRecord, type RecordData } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { readSettings } from "../settings/settings.ts";

interface Invoice {
  id: number;
  party_id?: unknown;
  voucher_number?: unknown;
}

/**
 * An invoice has one note of each type, however often the points are sent. When it is corrected and paid again, it earns
 * anew.
 */
function addNote(db: Database, invoice: Invoice, type: "credit" | "debit", text: string, points: number): void {
  const partyId = toNumber(invoice.party_id);
  // Walk-in sales belong to nobody, so their points would be anybody's to spend.
  if (points <= 0 || partyId === WALK_IN_PARTY_ID) return;
  db.run(
    `INSERT INTO reward_notes (party_id, voucher_id, type, points, notes, created_at) VALUES (?, ?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET points = excluded.points WHERE type = 'credit'`,
    partyId,
    invoice.id,
    type,
    points,
    `${text} ${invoice.voucher_number}`,
    nowTimestamp(),
  );
}

export function creditPoints(db: Database, invoice: Invoice, points: number): void {
  addNote(db, invoice, "credit", "Earned on", points);
}

/** For an invoice that is cancelled but stays in the books, and that redeemed nothing. */
export function takeBackPoints(db: Database, invoice: Invoice): void {
  const earned = db.get("SELECT points FROM reward_notes WHERE voucher_id = ? AND type = 'credit'", invoice.id);
  addNote(db, invoice, "debit", "Taken back on cancelling", toNumber(earned?.points));
}

/** No more than an invoice of its total earns, whatever is sent. */
function earnedPoints(db: Database, { type, grand_total }: RecordData, sent: number): number {
  if (sent <= 0 || type !== "sales_invoice") return 0;
  return Math.min(sent, pointsEarned(type, toNumber(grand_total), readSettings(db)));
}

const totalOf = (invoice: RecordData | undefined) => Math.max(toNumber(invoice?.grand_total), 0);

/** An invoice that is lowered keeps its share of the points. Otherwise, raising it for a moment would be worth money. */
function lowerPoints(db: Database, id: number, was: number, total: number): void {
  if (total >= was) return;
  const lowered = "UPDATE reward_notes SET points = round(points * ? / ?) WHERE voucher_id = ? AND type = 'credit'";
  db.run(lowered, total, was, id);
}

const REDEEMED = "Redeemed on";

/**
 * A party's notes that count now. What an invoice has earned, or given back of that, waits while the invoice is not paid
 * in full, as when its payment was deleted.
 */
export function rewardNotesOf(db: Database, partyId: number) {
  const sql = `SELECT id, party_id, voucher_id, voucher_id AS sale_id, type, points, notes, created_at
               FROM reward_notes WHERE party_id = ? ORDER BY id DESC`;
  return db.all<{ sale_id: number; notes: string }>(sql, partyId).filter(({ sale_id, notes }) => {
    const invoice = findRecord(db, "voucher", sale_id)?.data;
    return notes.startsWith(REDEEMED) || (invoice && openOn(db, invoice) <= 0);
  });
}

/** The points that a push carries. An invoice's notes count while it is not deleted. */
export const applyRewardPoints: Effect = ({ db }, { id, before, state, data, payload }) => {
  lowerPoints(db, id, totalOf(before?.data), totalOf(data));
  creditPoints(db, data, earnedPoints(db, data, toNumber(payload.reward_points)));
  addNote(db, data, "debit", REDEEMED, toNumber(payload.redeem_points));
  const partyId = toNumber(data.party_id);
  const holder = state === "live" && partyId !== WALK_IN_PARTY_ID ? partyId : null;
  db.run("UPDATE reward_notes SET party_id = ? WHERE voucher_id = ?", holder, id);
};
