import dayjs from "dayjs";
import type { SubscriptionItemInput } from "#shared/records/index.ts";
import { today } from "#shared/time/dates.ts";
import type { StoredVoucher } from "../documents/vouchers.ts";
import { requireMembership } from "../memberships/membership.ts";
import { renew } from "../memberships/renewals.ts";
import { writeMembership } from "../memberships/sale.ts";
import { renewalDay } from "../memberships/schedule.ts";
import { cancel } from "../memberships/states.ts";
import { addPayment } from "./documents.ts";
import type { SampleSet } from "./sampleSet.ts";

export interface Offer {
  packageId: number;
  /** The monthly one first, then the longer ones. */
  plans: SubscriptionItemInput[];
  locker: SubscriptionItemInput;
  joiningFee: SubscriptionItemInput;
}

export interface Customer {
  partyId: number;
  memberId: number;
}

export interface Story {
  /** Days since the sale. */
  age: number;
  plan: number;
  hasLocker?: boolean;
  /** How much of the latest bill is paid. The earlier ones are paid in full. */
  paidShare?: number;
  isGroup?: boolean;
  isCancelled?: boolean;
}

const stories: Story[] = [
  { age: 112, plan: 0, hasLocker: true },
  { age: 6, plan: 2, paidShare: 0.4 },
  { age: 88, plan: 0, paidShare: 0 },
  { age: 40, plan: 1, isGroup: true },
  { age: 50, plan: 0, isCancelled: true },
];

/** Sells a membership in the past and lives it up to today, each bill on its own day. */
export function addMembership(set: SampleSet, offer: Offer, group: Customer[], story: Story): void {
  const { books } = set;
  const perMember = [offer.plans[story.plan] ?? [], story.hasLocker ? offer.locker : []].flat();
  const sold = writeMembership(books, {
    partyId: Number(group[0]?.partyId),
    packageId: offer.packageId,
    memberIds: group.map(({ memberId }) => memberId),
    items: [...perMember.map((item) => ({ ...item, quantity: group.length })), offer.joiningFee],
    groupPercent: group.length > 1 ? 10 : 0,
    at: set.now.subtract(story.age, "day").toISOString(),
    series: set,
  });
  const membership = () => requireMembership(books.db, sold.id);

  for (let bill: StoredVoucher | undefined = sold.bill; bill; ) {
    const day = renewalDay({ ...membership(), status: "active" });
    const next: string | undefined = day && day <= today() ? dayjs(day).toISOString() : undefined;
    const amount = bill.grand_total * (next ? 1 : (story.paidShare ?? 1));
    if (amount > 0) addPayment(set, dayjs(bill.created_at), bill, amount, set.pick(["cash", "upi"] as const));
    bill = next ? renew(books, sold.id, { at: next, series: set }) : undefined;
  }
  if (story.isCancelled) cancel(books, membership());
}

/** A renewed, a part paid, an overdue, a group's and a cancelled membership, whose holder has joined again today. */
export function addMemberships(set: SampleSet, offer: Offer, customers: Customer[]): void {
  const waiting = [...customers, ...customers];
  for (const story of stories) addMembership(set, offer, waiting.splice(0, story.isGroup ? 2 : 1), story);
  addMembership(set, offer, customers.slice(-1), { age: 0, plan: 1 });
}
