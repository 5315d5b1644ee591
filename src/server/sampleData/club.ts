/*
 * Builds the records of a gym: a package with plans, members, memberships, visits, progress, a
 * training plan and leads. The order follows from the ids that are passed on. The package and the
 * members must stand before memberships can be sold, the training plan before two members are
 * given it, and the package before a lead can ask for it. Items leave addPackage in the form in
 * which a membership is billed.
 */
import type { Dayjs } from "dayjs";
import type { SubscriptionItemInput } from "#shared/records/index.ts";
import { localDay } from "#shared/time/dates.ts";
import { findRecord } from "../frame/books/records.ts";
import type { Party } from "./masters.ts";
import { addMemberships, type Customer, type Offer } from "./memberships.ts";
import type { SampleSet } from "./sampleSet.ts";
import { addProgress, addTrainingPlan, addVisits } from "./training.ts";

/**
 * A membership story picks its plan by position, so 0 must stay the monthly one and 2 the annual
 * one. The months serve as the interval and as the end of the code, as in DEMOGYM3. Longer plans
 * cost less: 13,500 a year against 12 × 1500 = 18,000.
 */
const plans = [
  { name: "Monthly", months: 1, price: 1500 },
  { name: "Quarterly", months: 3, price: 4000 },
  { name: "Annual", months: 12, price: 13_500 },
];

const leads = [
  { name: "Rohit Verma", lead_status: "new", notes: "Asked about morning batches" },
  { name: "Sneha Kulkarni", lead_status: "interested", notes: "Wants a trial session" },
  { name: "Imran Pasha", lead_status: "open", notes: "Comparing the annual plan" },
];

/**
 * Compared with the start of a customer's name. A name that matches none of these is stored as
 * male.
 */
const women = ["Anita", "Priya", "Harpreet"];

/** A gym with its plans, an add-on and a setup fee. */
export function addPackage(set: SampleSet, at: Dayjs, tax_code: string): Offer {
  const service = { type: "service", unit: "UNT", tax_code, is_tax_included: 1, is_subscribable: 1 };
  // The package itself has no parent_product. The plans, the locker and the fee name it as theirs,
  // which makes them one family.
  const gym = set.add("catalog_product", at, () => ({ ...service, name: "Gym Membership", code: "DEMOGYM" }));

  const addItem = (type: SubscriptionItemInput["type"], name: string, code: string, price: number, details: object) => {
    // The callback is given the new product's id, because the nested row has to name the product
    // it belongs to. That row sits under a key called like the type, so a plan has its interval
    // under "plan". The details are spread last and may set a type of their own, as the locker
    // does with "recurring".
    const { id } = set.add("catalog_product", at, (product_id) => ({
      ...service,
      name,
      code,
      sale_price: price,
      parent_product: gym.id,
      sub_type: type,
      [type]: { ...set.row(at), product_id, ...details },
    }));
    // One piece here. For a group, addMembership raises the quantity of the plan and the locker to
    // the number of members and leaves the joining fee at one.
    return { type, product_id: id, price, quantity: 1, tax_code, is_tax_included: 1 };
  };
  return {
    packageId: gym.id,
    plans: plans.map(({ name, months, price }) =>
      addItem("plan", name, `DEMOGYM${months}`, price, { interval: months, interval_unit: "month" }),
    ),
    locker: addItem("addon", "Locker", "DEMOLOCK", 200, { type: "recurring", interval_unit: "month" }),
    joiningFee: addItem("setup_fee", "Joining Fee", "DEMOJOIN", 500, { is_refundable: 0 }),
  };
}

/**
 * Makes a member from a party, with the same name and phone number. The pair of ids that it
 * returns lets a membership be billed to the party and list the member.
 */
export function addMember(set: SampleSet, at: Dayjs, { id, name, phone_number }: Party, photo?: string): Customer {
  const member = set.add("member", at, () => ({
    member_name: name,
    mobile: phone_number,
    member_id: set.nextNumber("member"),
    gender: women.some((firstName) => name.startsWith(firstName)) ? "female" : "male",
    age: set.between(22, 48),
    photo,
  }));
  return { partyId: id, memberId: member.id };
}

/** A package, the retail customers as its members with their visits, progress and training, and leads to follow up. */
export function addClubRecords(set: SampleSet, at: Dayjs, parties: Party[]): void {
  const offer = addPackage(set, at, "GST_5");
  const customers = parties.filter(({ gstin }) => !gstin).map((party) => addMember(set, at, party));
  addMemberships(set, offer, customers);
  addVisits(set);
  for (const { memberId } of customers) addProgress(set, memberId);
  const training_plan_ids = [addTrainingPlan(set, at)];
  for (const { memberId } of customers.slice(0, 2)) {
    // The member is read back and saved whole, so that its other fields stay beside the trainer
    // and the training plan.
    const member = findRecord(set.books.db, "member", memberId)?.data;
    set.books.save("member", { ...member, trainer_id: set.books.user.id, training_plan_ids });
  }

  // The position in the list sets both dates: the first lead came in today and is due today, the
  // third came two days ago and is due in two days.
  leads.forEach((lead, days) => {
    set.add("enquiry", set.now.subtract(days, "day"), () => ({
      ...lead,
      mobile: set.phone(),
      product_id: offer.packageId,
      status: 1,
      followup_date: localDay(set.now.add(days, "day").toDate()),
    }));
  });
}
