import { errorMessage } from "#shared/errors.ts";
import { billNote } from "#shared/memberships/bills.ts";
import { type Billing, billsLeft, cycleFrom, lastCyclePassed } from "#shared/memberships/cycles.ts";
import { isRecurring } from "#shared/memberships/soldTerms.ts";
import { statusColumns } from "#shared/memberships/status.ts";
import { addDays, localDay, today } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import type { Entry, StoredVoucher } from "../documents/vouchers.ts";
import { type Books, changeBooks } from "../frame/books/books.ts";
import { partyName } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import type { Notice } from "../frame/notices.ts";
import { type BusinessWork, inEachBusiness } from "../frame/route.ts";
import type { Services } from "../frame/services.ts";
import { isBillingDay } from "./billingClock.ts";
import { billOfCycle, passMoneyOn } from "./billLinks.ts";
import { dealOf, firstBillTerms, writeBill } from "./bills.ts";
import { linkRenewal } from "./lostRenewals.ts";
import {
  billedCycles,
  billingOf,
  changeMembership,
  enteringCycle,
  findMembership,
  type Membership,
  requireMembership,
  soldTerms,
} from "./membership.ts";
import { dueMemberships, endingDay, lastDayOfGrace, later, putOffUntilTomorrow, renewalDay } from "./schedule.ts";
import { followTaxes } from "./taxes.ts";

/** How far back missed cycles are billed. A terminal dates its sale itself, and none stays offline for longer. */
const LONGEST_CATCH_UP_DAYS = 366;

/** A plan of fixed length is caught up whole: skipping would move its bills to cycles after its end. */
function earliestCaughtUp({ plan, billsRaised }: Billing, day: string): string {
  return Number.isFinite(billsLeft(plan, billsRaised)) ? "" : addDays(day, -LONGEST_CATCH_UP_DAYS);
}

function writeRenewal(
  books: Books,
  membership: Membership,
  cycle_start: string,
  { plan, dueDays }: Billing,
  entry: Entry,
): StoredVoucher {
  const { db } = books;
  const { id, subscription_items, future_discount, is_sample_data } = membership;
  const terms = soldTerms(db, membership);
  const items = subscription_items.filter((item) => isRecurring(item, terms));
  const columns = {
    metadata: { ...billNote(plan), membership_id: id, cycle_start },
    ...(isFlagOn(is_sample_data) && { is_sample_data: 1 }),
  };
  const { terms: closing, holder } = firstBillTerms(db, membership);
  const deal = dealOf(db, holder, items, isFlagOn(future_discount));
  const bill = writeBill(books, deal, { ...entry, dueDays, terms: closing, columns });
  linkRenewal(books, { ...bill });
  const takenBack = "SELECT voucher_id FROM renewals_taken_back WHERE membership_id = ? AND cycle_start = ?";
  for (const { voucher_id } of db.all<{ voucher_id: number }>(takenBack, id, cycle_start))
    passMoneyOn(books, voucher_id);
  return bill;
}

/** Moves a membership on to its next cycle, and answers the bill that it raised for it, if any. */
export function renew(books: Books, id: number, entry: Entry = {}): StoredVoucher | undefined {
  const { db } = books;
  const membership = requireMembership(db, id);
  const { bill_queue: cycle, active_since = "" } = membership;
  if (!cycle) return undefined;
  const billing = billingOf(db, membership, billedCycles(db, membership));
  // Cycles that wholly passed before the membership turned active, or too long ago, are not billed.
  const billedFrom = later(active_since, earliestCaughtUp(billing, localDay(entry.at) || today()));
  const start = (lastCyclePassed(cycle.cycle_end_date, billing, billedFrom) ?? cycle).cycle_end_date;
  const isBilled = billOfCycle(db, id, start) !== undefined;
  if (!isBilled && billsLeft(billing.plan, billing.billsRaised) === 0) {
    // The plan has been shortened.
    changeMembership(books, id, { bill_queue: { ...cycle, next_bill_date: null } });
    return undefined;
  }
  const bill = isBilled ? undefined : writeRenewal(books, membership, start, billing, entry);
  const billsRaised = billedCycles(db, membership, start);
  changeMembership(books, id, enteringCycle(membership, cycleFrom(start, { ...billing, billsRaised })));
  return bill;
}

const hasCome = (day: string | null, by = today()) => day !== null && day <= by;

/** Does what has fallen due since the last run, in the order in which it fell due. */
function bringUpToDate(books: Books, id: number): void {
  const current = () => requireMembership(books.db, id);
  followTaxes(books, current());
  const graceEnd = lastDayOfGrace(books.db, current());
  const hasLapsed = graceEnd !== null && graceEnd < today();
  while (hasCome(renewalDay(current()), hasLapsed ? graceEnd : today())) renew(books, id);
  // Saved even without a change: that replaces the day on which `putOffUntilTomorrow` may have put it.
  changeMembership(books, id, hasLapsed || hasCome(endingDay(current())) ? statusColumns("inactive") : {});
}

function notBilledNotice(db: Database, id: number, error: unknown): Notice {
  const membership = findMembership(db, id);
  const name = [membership?.subscription_number, partyName(db, membership?.party_id)].filter(Boolean).join(" • ");
  const message = `${name}: not billed today. ${errorMessage(error)}`;
  return { type: "membership.unbilled", id, title: "Membership not billed", message };
}

/** Renews, ends and suspends the memberships of one business. One that fails is tried again the next day. */
export function runBilling(call: BusinessWork): void {
  const due = dueMemberships(call.db);
  if (due.length === 0) return;
  changeBooks(call, (books) => {
    for (const id of due) {
      const noticeCount = books.notices.length;
      try {
        call.db.transaction(() => bringUpToDate(books, id));
      } catch (error) {
        console.error(`Membership ${id} of business ${call.member.tenantId} could not be billed`, error);
        books.notices.length = noticeCount;
        books.notices.push(notBilledNotice(call.db, id, error));
        putOffUntilTomorrow(call.db, id);
      }
    }
  });
}

export function billAllBusinesses(services: Services): void {
  if (isBillingDay(services.storage.accounts)) inEachBusiness(services, "bill the memberships", runBilling);
}
