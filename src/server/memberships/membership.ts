import { isDeepStrictEqual } from "node:util";
import { FITNESS_SAC } from "#shared/gst/hsn.ts";
import { type Billing, type Cycle, cycleFrom } from "#shared/memberships/cycles.ts";
import type { BilledCycle } from "#shared/memberships/reactivation.ts";
import { noteTerms, type SoldTerms, soldPlan, soldTermsOf, soundPlan } from "#shared/memberships/soldTerms.ts";
import type { SubscriptionItemInput, SubscriptionItemRow, SubscriptionRow } from "#shared/records/index.ts";
import { daysBetween, localDay } from "#shared/time/dates.ts";
import { toNumber } from "#shared/values/money.ts";
import type { StoredVoucher } from "../documents/vouchers.ts";
import type { Books, Effect } from "../frame/books/books.ts";
import { readRecord } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { notFound, Refusal } from "../frame/refusal.ts";
import { readSetting } from "../settings/settings.ts";
import type { PaidOff } from "./paidOff.ts";

/** A membership as the server keeps it. Its bills are listed in `membership_bills`. */
export interface Membership extends Omit<SubscriptionRow, "membership_member" | "metadata"> {
  metadata: Row | null;
  subscription_items: SubscriptionItemRow[];
  membership_member: { member_id: number }[];
  /** The cycle that was billed or opened last. A cancelled membership has none. */
  bill_queue: Cycle | null;
  /** The day on which it last turned active, by a payment or by hand. */
  active_since?: string;
  /** Only for one that was imported: the cycles after the first that its old books have billed. */
  cycles_billed_elsewhere?: number;
}

export const membershipTables = `
  CREATE TABLE membership_bills (
    voucher_id INTEGER PRIMARY KEY,
    membership_id INTEGER NOT NULL,
    cycle_start TEXT NOT NULL,
    is_first INTEGER NOT NULL,
    group_discount REAL NOT NULL,
    owed_since TEXT,
    is_paid INTEGER NOT NULL DEFAULT 0,
    paid REAL NOT NULL DEFAULT 0,
    paid_at TEXT,
    UNIQUE (membership_id, cycle_start)
  );
  CREATE TABLE membership_schedule (id INTEGER PRIMARY KEY, acts_on TEXT, owes_since TEXT);`;

/** The renewals that a cancellation took back, with the cycles that they were for. */
export const takenBackTable = `
  CREATE TABLE renewals_taken_back (
    voucher_id INTEGER PRIMARY KEY,
    membership_id INTEGER NOT NULL,
    cycle_start TEXT NOT NULL
  );`;

export function findMembership(db: Database, id: unknown): Membership | undefined {
  return readRecord<Membership>(db, "subscription", id, "live");
}

export function requireMembership(db: Database, id: number): Membership {
  const membership = findMembership(db, id);
  if (!membership) throw notFound("Subscription");
  return membership;
}

/** One that was imported has run in its old books, and may owe for it. */
export function wasEverActive({ status, active_since, cycles_billed_elsewhere }: Membership): boolean {
  return status === "active" || Boolean(active_since) || cycles_billed_elsewhere !== undefined;
}

export function changeMembership(books: Books, id: number, changes: Partial<Membership>): Membership {
  books.save("subscription", { ...changes, id });
  return requireMembership(books.db, id);
}

/** Makes each membership due, so that the next billing run saves it. Those of older versions then note their terms. */
export const saveAllMemberships = `
  UPDATE membership_schedule SET acts_on = ''
  WHERE id IN (SELECT id FROM records WHERE type = 'subscription' AND state = 'live');`;

/** Terminals give theirs the code themselves. */
export const codeAllPackages = `
  UPDATE records SET data = json_set(data, '$.hsn', ${FITNESS_SAC})
  WHERE type = 'catalog_product' AND data ->> 'is_subscribable' + 0 AND data ->> 'type' IS NOT 'goods'
    AND NOT coalesce(data ->> 'hsn' + 0, 0);`;

/** The lines of a membership, with its note of what they were sold on. */
interface SoldLines {
  subscription_items: Pick<SubscriptionItemInput, "type" | "product_id">[];
  metadata?: Row | null;
}

export function soldTerms(db: Database, { subscription_items, metadata }: SoldLines): SoldTerms {
  return soldTermsOf(subscription_items, metadata, (id) => readRecord(db, "catalog_product", id));
}

/**
 * A line keeps its terms for as long as it stays. A new one, and one that came without a sound note, gets the
 * catalogue's of this moment.
 */
export const keepSoldTerms: Effect = (books, { id, state }) => {
  const membership = state === "live" ? findMembership(books.db, id) : undefined;
  // A push can leave its lines out.
  if (!membership?.subscription_items) return;
  const metadata = noteTerms(membership.metadata, soldTerms(books.db, membership));
  if (!isDeepStrictEqual(metadata, membership.metadata)) changeMembership(books, id, { metadata });
};

/** How many bills a membership has had; with a day, for the cycles that start by then. */
export function billCount(db: Database, id: number, upTo = "9999-12-31"): number {
  const sql =
    "SELECT count(*) AS bills FROM membership_bills WHERE membership_id = ? AND (is_first OR cycle_start <= ?)";
  return db.one<{ bills: number }>(sql, id, upTo).bills;
}

/** The same, with the bills of its old books. This is what uses up a plan of fixed length. */
export function billedCycles(db: Database, { id, cycles_billed_elsewhere }: Membership, upTo?: string): number {
  return billCount(db, id, upTo) + toNumber(cycles_billed_elsewhere);
}

/** What the cycles of a membership follow from. */
export function billingOf(db: Database, membership: SoldLines, billsRaised: number): Billing {
  try {
    const plan = soldPlan(membership.subscription_items, soldTerms(db, membership));
    return { plan, dueDays: Math.max(Math.trunc(toNumber(readSetting(db, "due_days"))), 0), billsRaised };
  } catch {
    throw new Refusal(422, "membership.plan", "No plan item found for subscription");
  }
}

/** Where the cycle that was billed last starts, the plan that it was billed for, and the products on its bill. */
export function lastBilled(db: Database, membership: Membership): (BilledCycle & { productIds: number[] }) | undefined {
  const sql = "SELECT voucher_id, cycle_start FROM membership_bills WHERE membership_id = ? ORDER BY cycle_start DESC";
  const link = db.get<{ voucher_id: number; cycle_start: string }>(sql, membership.id);
  if (!link) return undefined;
  const bill = readRecord<StoredVoucher>(db, "voucher", link.voucher_id);
  // An older bill names no plan, but its lines do.
  const productIds = (bill?.voucher_items ?? []).map(({ product_id }) => Number(product_id));
  const lines = productIds.map((product_id) => ({ type: "plan" as const, product_id }));
  const [itsPlan] = Object.values(soldTerms(db, { subscription_items: lines, metadata: membership.metadata }));
  const plan = soundPlan(bill?.metadata?.billed_plan) ?? itsPlan?.plan ?? undefined;
  return { start: link.cycle_start, plan, productIds };
}

/** The columns of a membership that has moved on to a cycle. Member pricing lasts to the cycle's end. */
export function enteringCycle({ start_date }: Pick<Membership, "start_date">, cycle: Cycle) {
  return { bill_queue: cycle, expires_after: daysBetween(localDay(start_date), cycle.cycle_end_date) };
}

/** Lets the first cycle begin on another day. It keeps the length that was billed, and its bill does not change. */
export function startingOn(
  db: Database,
  membership: Membership,
  start_date: string,
  billing: Billing,
): Partial<Membership> {
  const { id, bill_queue: cycle } = membership;
  const billedPlan = lastBilled(db, membership)?.plan ?? billing.plan;
  db.run("UPDATE membership_bills SET cycle_start = ? WHERE membership_id = ?", start_date, id);
  const moved = enteringCycle({ start_date }, cycleFrom(start_date, { ...billing, billedPlan }));
  return { start_date, ...moved, ...(!cycle && { bill_queue: null }) };
}

/**
 * Nobody pays for days on which they were shut out, so whoever comes back after a cycle gets a whole one from the payment
 * on. A first cycle that ran out without any money is moved there, unless it was over when it was entered, and so meant to
 * be. Whoever has paid a part of it was let in. Of a membership that was active before, the cycle is drawn out to that day,
 * on which the next bill falls due.
 */
export function comingBack(db: Database, membership: Membership, payment: PaidOff): Partial<Membership> {
  const { paidOn, cameOn, beganOn } = payment;
  const { id, status, active_since, created_at, bill_queue: cycle } = membership;
  if (status === "active" || status === "cancelled" || !cycle) return {};
  if (active_since) {
    const isOver = cycle.next_bill_date && cycle.cycle_end_date < paidOn;
    return isOver ? { bill_queue: { ...cycle, cycle_end_date: paidOn, next_bill_date: paidOn } } : {};
  }
  // A renewal shows that the first was paid: after a restore, a terminal can return that bill before the payment.
  if (wasEverActive(membership) || billCount(db, id) > 1) return {};
  const hasPassed = localDay(created_at) < cycle.cycle_end_date && cycle.cycle_end_date <= beganOn;
  return hasPassed ? startingOn(db, membership, cameOn, billingOf(db, membership, 1)) : {};
}
