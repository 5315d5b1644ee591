import { nowTimestamp, today } from "#shared/dates.ts";
import { cycleFrom } from "#shared/memberships/cycles.ts";
import { isMembershipActive, statusColumns } from "#shared/memberships/status.ts";
import type { Books } from "../frame/books/books.ts";
import {
  billedCycles,
  billingOf,
  changeMembership,
  enteringCycle,
  lastBilled,
  lastCyclePassed,
  type Membership,
} from "./membership.ts";

// Both may be asked for twice, when an answer was lost. Even then they save, so that the asker pulls the outcome.

export function cancel(books: Books, { id, status }: Membership): Membership {
  return changeMembership(books, id, status === "cancelled" ? {} : { ...statusColumns("cancelled"), bill_queue: null });
}

/**
 * Opens the cycle after the last one, without a bill; or today's, if that one has passed too. A cycle that
 * was billed ahead and reaches further is taken up again instead, so that its days are not billed a second time.
 */
export function activate(books: Books, membership: Membership): Membership {
  const { id, bill_queue } = membership;
  if (isMembershipActive(membership)) return changeMembership(books, id, {});
  const billing = billingOf(books.db, membership, billedCycles(books.db, membership));
  const next = bill_queue?.cycle_end_date ?? today();
  const start = lastCyclePassed(next, billing, today())?.cycle_end_date ?? next;
  const opened = cycleFrom(start, billing, false);
  const last = lastBilled(books.db, membership);
  const billed = last && cycleFrom(last.start, { ...billing, billedPlan: last.plan });
  return changeMembership(books, id, {
    ...statusColumns("active"),
    ...enteringCycle(membership, billed && billed.cycle_end_date > opened.cycle_end_date ? billed : opened),
    activated_at: nowTimestamp(),
    active_since: today(),
  });
}
