import { daysBetween, localDay } from "#shared/dates.ts";
import {
  type Billing,
  type Cycle,
  checkInterval,
  cycleFrom,
  type PlanTerms,
  planLineOf,
} from "#shared/memberships/cycles.ts";
import { toNumber } from "#shared/money.ts";
import type { SubscriptionItemRow, SubscriptionProductRecord, SubscriptionRow } from "#shared/records/index.ts";
import type { StoredVoucher } from "../documents/vouchers.ts";
import type { Books } from "../frame/books/books.ts";
import { readRecord } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { notFound, Refusal } from "../frame/refusal.ts";
import { readSetting } from "../settings/settings.ts";

/** A membership as the server keeps it. Its bills are listed in `membership_bills`. */
export interface Membership extends Omit<SubscriptionRow, "membership_member"> {
  subscription_items: SubscriptionItemRow[];
  membership_member: { member_id: number }[];
  /** The cycle that was billed or opened last. A cancelled membership has none. */
  bill_queue: Cycle | null;
  /** The day on which it last turned active, by a payment or by hand. */
  active_since?: string;
  /** For one that was imported: the cycles after the first that its old books have billed. */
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

export function findMembership(db: Database, id: unknown): Membership | undefined {
  return readRecord<Membership>(db, "subscription", id, "live");
}

export function requireMembership(db: Database, id: number): Membership {
  const membership = findMembership(db, id);
  if (!membership) throw notFound("Subscription");
  return membership;
}

export function changeMembership(books: Books, id: number, changes: Partial<Membership>): Membership {
  books.save("subscription", { ...changes, id });
  return requireMembership(books.db, id);
}

export function membershipProduct(db: Database, id: unknown): Partial<SubscriptionProductRecord> | undefined {
  return readRecord(db, "catalog_product", id);
}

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

/** What the cycles of a membership with these lines follow from. */
export function billingOf(
  db: Database,
  lines: Pick<SubscriptionItemRow, "type" | "product_id">[],
  billsRaised: number,
): Billing {
  try {
    const plan = membershipProduct(db, planLineOf(lines).product_id)?.plan;
    checkInterval(plan);
    return { plan, dueDays: Math.max(Math.trunc(toNumber(readSetting(db, "due_days"))), 0), billsRaised };
  } catch {
    throw new Refusal(422, "membership.plan", "No plan item found for subscription");
  }
}

/** Where the cycle that was billed last starts, and the plan on its bill. */
export function lastBilled(db: Database, id: number): { start: string; plan: PlanTerms | undefined } | undefined {
  const sql = "SELECT voucher_id, cycle_start FROM membership_bills WHERE membership_id = ? ORDER BY cycle_start DESC";
  const link = db.get<{ voucher_id: number; cycle_start: string }>(sql, id);
  if (!link) return undefined;
  const lines = readRecord<StoredVoucher>(db, "voucher", link.voucher_id)?.voucher_items ?? [];
  const plans = lines.flatMap(({ product_id }) => membershipProduct(db, product_id)?.plan ?? []);
  return { start: link.cycle_start, plan: plans[0] };
}

/** The last of the unbilled cycles from `start` on that ends by `day`; none when the first is still running then. */
export function lastCyclePassed(start: string, billing: Billing, day: string): Cycle | undefined {
  let passed: Cycle | undefined;
  for (
    let next = cycleFrom(start, billing, false);
    next.cycle_end_date <= day;
    next = cycleFrom(next.cycle_end_date, billing, false)
  ) {
    passed = next;
  }
  return passed;
}

/** The columns of a membership that has moved on to a cycle. Member pricing lasts to the cycle's end. */
export function enteringCycle({ start_date }: Membership, cycle: Cycle): Partial<Membership> {
  return { bill_queue: cycle, expires_after: daysBetween(localDay(start_date), cycle.cycle_end_date) };
}
