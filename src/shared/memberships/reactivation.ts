import type { BillQueueRow, SubscriptionRow, SubscriptionWithBills } from "../records/index.ts";
import { addDays, daysBetween, localDay, today } from "../time/dates.ts";
import { parseRecord } from "../values/json.ts";
import { type Amount, toNumber } from "../values/money.ts";
import { type Billing, type Cycle, cycleFrom, lastCyclePassed, nextBillDate, type PlanTerms } from "./cycles.ts";
import { soldPlan, soldTermsOf, soundPlan } from "./soldTerms.ts";

/** The cycle that was billed last. */
export interface BilledCycle {
  start: string;
  plan?: PlanTerms;
}

interface Closed extends Pick<SubscriptionRow, "status" | "cancelled_at" | "start_date" | "expires_after"> {
  bill_queue: Pick<BillQueueRow, "cycle_end_date"> | null;
}

/**
 * The cycle that a membership enters when it is activated by hand: an unbilled one after its latest, or the one that
 * holds today if that has passed too. Where a cycle that was billed ahead reaches further, the membership goes on with
 * that instead, so that its days are not billed a second time. A cancellation that is undone on its day was a slip, which
 * must not bring a year free of charge. So the membership goes on with what was billed, or else ends its cycle when it
 * would have ended.
 */
export function reopenedCycle(
  { status, cancelled_at, start_date, expires_after, bill_queue }: Closed,
  billing: Billing,
  last: BilledCycle | undefined,
): Cycle {
  const next = bill_queue?.cycle_end_date || today();
  const start = lastCyclePassed(next, billing, today())?.cycle_end_date ?? next;
  const opened = cycleFrom(start, billing, false);
  const billed = last && cycleFrom(last.start, { ...billing, billedPlan: last.plan });
  const isSlip = status === "cancelled" && localDay(cancelled_at) === today();
  if (billed && billed.cycle_end_date >= (isSlip ? today() : opened.cycle_end_date)) return billed;
  const daysLeft = toNumber(expires_after) - daysBetween(start_date, today());
  if (!isSlip || !(daysLeft >= 0)) return opened;
  const cycle_end_date = addDays(today(), daysLeft);
  return { ...opened, cycle_end_date, next_bill_date: nextBillDate(cycle_end_date, billing) };
}

/** The same, as far as a terminal knows the membership. */
export function reactivatedCycle(membership: SubscriptionWithBills, dueDays: Amount): Cycle {
  const { subscription_items: lines, metadata, subscription_voucher: bills, start_date } = membership;
  const terms = soldTermsOf(lines, metadata, (id) => lines.find(({ product_id }) => product_id === id)?.product);
  const [last] = bills
    .map((bill) => parseRecord(bill.metadata))
    .map((note) => ({ start: String(note?.cycle_start ?? localDay(start_date)), plan: soundPlan(note?.billed_plan) }))
    .sort((a, b) => b.start.localeCompare(a.start));
  const plan = soldPlan(lines, terms);
  return reopenedCycle(membership, { plan, dueDays: toNumber(dueDays), billsRaised: bills.length }, last);
}
