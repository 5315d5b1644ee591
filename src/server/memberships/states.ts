import { nowTimestamp, today } from "#shared/dates.ts";
import { cycleFrom } from "#shared/memberships/cycles.ts";
import { isMembershipActive, statusColumns } from "#shared/memberships/status.ts";
import type { Books } from "../sync/books.ts";
import {
  billCount,
  billingOf,
  changeMembership,
  enteringCycle,
  lastCyclePassed,
  type Membership,
} from "./membership.ts";

// Both may be asked for twice, when an answer was lost. Even then they save, so that the asker pulls the outcome.

export function cancel(books: Books, { id, status }: Membership): Membership {
  return changeMembership(books, id, status === "cancelled" ? {} : { ...statusColumns("cancelled"), bill_queue: null });
}

/** Opens the cycle after the last one, without a bill; or today's, if that one has passed too. */
export function activate(books: Books, membership: Membership): Membership {
  const { id, subscription_items, bill_queue } = membership;
  if (isMembershipActive(membership)) return changeMembership(books, id, {});
  const billing = billingOf(books.db, subscription_items, billCount(books.db, id));
  const next = bill_queue?.cycle_end_date ?? today();
  const start = lastCyclePassed(next, billing, today())?.cycle_end_date ?? next;
  return changeMembership(books, id, {
    ...statusColumns("active"),
    ...enteringCycle(membership, cycleFrom(start, billing, false)),
    activated_at: nowTimestamp(),
    active_since: today(),
  });
}
