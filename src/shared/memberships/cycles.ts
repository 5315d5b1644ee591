import dayjs from "dayjs";
import type { PlanRow } from "../records/index.ts";
import { addDays, today } from "../time/dates.ts";
import { type Amount, toNumber } from "../values/money.ts";

/** A plan's `expires_after` counts bills. A membership's counts days. */
export type PlanTerms = Pick<PlanRow, "interval" | "interval_unit"> & Partial<Pick<PlanRow, "expires_after">>;

/** All are local days. A cycle ends on the day that the next one starts. */
export interface Cycle {
  start_date: string;
  cycle_start_date: string;
  cycle_end_date: string;
  /** Empty once a plan of fixed length has had all its bills. */
  next_bill_date: string | null;
  last_bill_date: string | null;
}

/** The most that a plan's interval and its number of bills may be. */
export const LARGEST_PLAN_COUNT = 1000;

/** How far back a membership may start that is sold today, since whoever renews late has trained meanwhile. */
export const earliestStart = () => addDays(today(), -31);

const units = ["day", "week", "month", "year"];

export function checkInterval(plan: PlanTerms | null | undefined): asserts plan is PlanTerms {
  const interval = Number(plan?.interval);
  if (!plan || !Number.isInteger(interval) || interval < 1 || !units.includes(plan.interval_unit)) {
    throw new Error("Error in next bill date");
  }
}

/** Whether a cycle is as short as that of a day pass or a trial week. */
export const isShortCycle = (interval: Amount, unit: string | null) =>
  toNumber(interval) * ({ day: 1, week: 7 }[unit ?? ""] ?? Number.POSITIVE_INFINITY) <= 7;

/** A month after 31 January is the last day of February. */
export function calculateCycleEndDate(start: string, plan: PlanTerms, cycles = 1): string {
  checkInterval(plan);
  const end = dayjs(start)
    .add(plan.interval * cycles, plan.interval_unit)
    .format("YYYY-MM-DD");
  if (!/^\d{4}-/.test(end)) throw new Error("Error in next bill date");
  return end;
}

/** What screens call a cycle's end or expiry: its last day. */
export const lastDayOf = (cycleEnd: string | null | undefined) => (cycleEnd ? addDays(cycleEnd, -1) : null);

export function billsLeft(plan: PlanTerms, billsRaised: number): number {
  const limit = toNumber(plan.expires_after);
  return limit > 0 ? Math.max(limit - billsRaised, 0) : Number.POSITIVE_INFINITY;
}

export interface Billing {
  plan: PlanTerms;
  /** The plan that the cycle in question was billed under, where an edit has chosen another since. */
  billedPlan?: PlanTerms;
  /** The next bill is raised this many days before the cycle ends. */
  dueDays: number;
  /** The membership's bills so far, with that of the cycle in question. */
  billsRaised: number;
}

export function nextBillDate(cycleEnd: string, { plan, dueDays, billsRaised }: Billing): string | null {
  return billsLeft(plan, billsRaised) > 0 ? addDays(cycleEnd, -dueDays) : null;
}

/** The cycle that starts on a day. One that an activation by hand opens is not billed, and has no `last_bill_date`. */
export function cycleFrom(start: string, billing: Billing, isBilled = true): Cycle {
  const { plan, billedPlan = plan, billsRaised } = billing;
  const end = calculateCycleEndDate(start, billedPlan);
  const left = billsLeft(plan, billsRaised);
  const namesLastBill = isBilled && toNumber(plan.expires_after) > 1;
  const lastBillDate = () => (left > 0 ? calculateCycleEndDate(end, plan, left - 1) : start);
  return {
    start_date: start,
    cycle_start_date: start,
    cycle_end_date: end,
    next_bill_date: nextBillDate(end, billing),
    last_bill_date: namesLastBill ? lastBillDate() : null,
  };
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

export function planLineOf<Line extends { type: string }>(lines: readonly Line[]): Line {
  const line = lines.find(({ type }) => type === "plan");
  if (!line) throw new Error("No plan item found for subscription");
  return line;
}
