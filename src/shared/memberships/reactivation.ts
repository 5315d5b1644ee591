import { localDay, today } from "../dates.ts";
import { parseRecord } from "../json.ts";
import { type Amount, toNumber } from "../money.ts";
import type { SubscriptionWithBills } from "../records/index.ts";
import { type Billing, type Cycle, cycleFrom, lastCyclePassed, type PlanTerms } from "./cycles.ts";
import { soldPlan, soldTermsOf, soundPlan } from "./soldTerms.ts";

/** The cycle that was billed last. */
export interface BilledCycle {
  start: string;
  plan?: PlanTerms;
}

/**
 * The cycle that a membership enters when it is activated by hand: an unbilled one after its latest, or the one that
 * holds today if that has passed too. Where a cycle that was billed ahead reaches further, the membership goes on with
 * that instead, so that its days are not billed a second time.
 */
export function reopenedCycle(
  latestEnd: string | null | undefined,
  billing: Billing,
  last: BilledCycle | undefined,
): Cycle {
  const next = latestEnd || today();
  const start = lastCyclePassed(next, billing, today())?.cycle_end_date ?? next;
  const opened = cycleFrom(start, billing, false);
  const billed = last && cycleFrom(last.start, { ...billing, billedPlan: last.plan });
  return billed && billed.cycle_end_date > opened.cycle_end_date ? billed : opened;
}

/** The same, as far as a terminal knows the membership. */
export function reactivatedCycle(membership: SubscriptionWithBills, dueDays: Amount): Cycle {
  const { subscription_items: lines, metadata, bill_queue, subscription_voucher: bills, start_date } = membership;
  const terms = soldTermsOf(lines, metadata, (id) => lines.find(({ product_id }) => product_id === id)?.product);
  const [last] = bills
    .map((bill) => parseRecord(bill.metadata))
    .map((note) => ({ start: String(note?.cycle_start ?? localDay(start_date)), plan: soundPlan(note?.billed_plan) }))
    .sort((a, b) => b.start.localeCompare(a.start));
  const plan = soldPlan(lines, terms);
  return reopenedCycle(
    bill_queue?.cycle_end_date,
    { plan, dueDays: toNumber(dueDays), billsRaised: bills.length },
    last,
  );
}
