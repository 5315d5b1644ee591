/*
 * Stores the memberships of a list, row by row, under the package and plan chosen for the whole
 * file. storeMembership settles the plan, the party and the member in that order, then looks for a
 * membership with the same number. An equal one is kept, one without a reason to stay is written
 * anew, and otherwise the row is refused. What has just been written is moved past the cycles that
 * ended by the import day, and a payment is booked last, if the row asks for one.
 */
import { z } from "zod";
import { type Cells, filledIn } from "#shared/imports/rows.ts";
import { billDateFor } from "#shared/memberships/bills.ts";
import { cycleFrom } from "#shared/memberships/cycles.ts";
import { areRelatives, isLikeName } from "#shared/memberships/names.ts";
import type { MemberRow, PartyRow, ProductRow, SubscriptionItemInput } from "#shared/records/index.ts";
import { timeOfResourceId } from "#shared/sync/resourceIds.ts";
import { localDay, today } from "#shared/time/dates.ts";
import { isFlagOnByDefault } from "#shared/values/flags.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { toNumber } from "#shared/values/money.ts";
import { paidAmount } from "../../documents/allocations.ts";
import { serverSeries } from "../../documents/series.ts";
import { requireVoucher, type StoredVoucher } from "../../documents/vouchers.ts";
import type { Books } from "../../frame/books/books.ts";
import { matching } from "../../frame/books/matching.ts";
import { readRecord } from "../../frame/books/records.ts";
import type { Database } from "../../frame/database.ts";
import { firstBillLink } from "../../memberships/billLinks.ts";
import { dealOf } from "../../memberships/bills.ts";
import {
  billCount,
  billingOf,
  changeMembership,
  enteringCycle,
  type Membership,
  requireMembership,
} from "../../memberships/membership.ts";
import { writeMembership } from "../../memberships/sale.ts";
import { readSetting } from "../../settings/settings.ts";
import { dayOf, figureOf, type Importer, RowFault, refuseOtherZeros } from "../importer.ts";
import { addRecord } from "../records.ts";
import { partyIdFor } from "./parties.ts";
import { taxCodeFor } from "./products.ts";
import { findStored, hasSameLines, lacksPayment, momentOn, payInCash } from "./vouchers.ts";

/**
 * Trimming comes before the length check, so a code of blanks alone is refused.
 */
const coded = z.object({ code: z.string().trim().min(1) });
const offer = z.object({ package: coded, plan: coded });

type Offer = z.infer<typeof offer>;

function findPlan(db: Database, chosen: Offer): ProductRow {
  // Several products may share a code, so each one with the package's code may be the parent. A
  // plan with the right code under some other package is passed over.
  const packageIds = matching<ProductRow>(db, "productCode", chosen.package.code).map(({ id }) => id);
  const plan = matching<ProductRow>(db, "productCode", chosen.plan.code).find(
    ({ sub_type, parent_product }) => sub_type === "plan" && packageIds.includes(toNumber(parent_product)),
  );
  if (!plan) throw new RowFault("plan", `The package ${chosen.package.code} has no plan ${chosen.plan.code}.`);
  return plan;
}

/**
 * A family may share a phone, so a member is known by name and number together, whatever member number a list gives. Blank
 * cells mean the party. The one in the books may be a relative of the one in the list.
 */
function memberIdFor(books: Books, cells: Cells<"membership">, party: PartyRow | undefined): number {
  const { db } = books;
  const listed = cells.party_name.trim();
  // A name that is merely like the party's may be a relative's. Only when it is not does a new
  // member take the party's spelling; otherwise the name from the list is used.
  const isParty = party?.name && isLikeName(party.name, listed) && !areRelatives(party.name, listed);
  const given = filledIn(cells.member_name);
  const member_name = given || (isParty ? party.name : listed);
  const mobile = cells.member_phone.trim() || cells.party_phone;
  const known = matching<MemberRow>(db, "memberMobile", mobile);
  const findNamed = (name: string) => known.find((member) => matchKey(member.member_name) === matchKey(name));
  // The name in the row is tried before the party's own spelling, so a member stored exactly as
  // listed wins. The second search can differ only when the member cell is blank and the row means
  // the party.
  const stored = findNamed(given || listed) ?? findNamed(member_name);
  if (stored) return stored.id;

  const number = filledIn(cells.member_id);
  // Deleted members count too, so neither a listed id nor one from the series is given out a
  // second time.
  const isHeld = (id: string) =>
    matching(db, "memberNumber", id).length + matching(db, "memberNumber", id, "deleted").length > 0;
  if (number && isHeld(number))
    throw new RowFault("member_id", `Another member, perhaps a deleted one, has the id ${number}.`);
  let member_id = number;
  // A listed number has been found free above and skips the loop. Without one, numbers are drawn
  // from the series until one is free.
  while (!member_id || isHeld(member_id)) member_id = serverSeries(db).nextNumber("member");
  return addRecord(books, "member", { member_name, mobile, member_id });
}

/**
 * The first reason that holds ends up in the refusal. Undefined means that the membership may be
 * written anew.
 */
function reasonToKeep(db: Database, stored: Membership, bill: StoredVoucher, partyId: number): string | undefined {
  if (toNumber(stored.party_id) !== partyId) return "is another party's";
  if (paidAmount(db, bill.id) > 0) return "has a payment";
  if (billCount(db, stored.id) > 1) return "has a second bill";
  if (stored.membership_member.length > 0) return "is a group's";
  return stored.status === "cancelled" ? "is cancelled" : undefined;
}

/** Until the old list comes in, the desk sells with the program. Whoever it has sold to would be billed twice each cycle. */
function refuseSecondMembership(db: Database, partyId: number, people: readonly number[]): void {
  const memberships = people.flatMap((id) => matching<Membership>(db, "membershipMember", id));
  // Imported memberships do not count here, because resume gives them `cycles_billed_elsewhere`,
  // be it only 0. What is left is active or pending, has a next bill date and involves one of
  // `people`, as its main member or in its group.
  const sold = [...memberships, ...matching<Membership>(db, "membershipParty", partyId)].find(
    ({ member_id, membership_member, status, bill_queue, cycles_billed_elsewhere }) =>
      [member_id, ...membership_member.map((member) => member.member_id)].some((id) => people.includes(toNumber(id))) &&
      (status === "active" || status === "pending") &&
      bill_queue?.next_bill_date &&
      cycles_billed_elsewhere === undefined,
  );
  if (!sold) return;
  const message = `This member has membership ${sold.subscription_number} already, which gets its bills by itself.`;
  throw new RowFault(
    "member_name",
    people.length > 1 ? `${message} For somebody else, enter a member name other than the party name.` : message,
  );
}

/** The cycles up to the day of the first import were billed in the old books. A plan of fixed length may be over. */
function resume(books: Books, id: number): void {
  // The day comes from the id and not from the clock, so it does not move when the list comes in
  // again for the same id. The minimum keeps an id with a time ahead of now from counting cycles
  // that still run.
  const importedOn = localDay(new Date(Math.min(timeOfResourceId(id), Date.now())));
  const membership = requireMembership(books.db, id);
  const billing = billingOf(books.db, membership, 1);
  let cycle = membership.bill_queue;
  let elsewhere = toNumber(membership.cycles_billed_elsewhere);
  // If the queued cycle ends on 1 February, the later ones on 1 March and 1 April, and the import
  // day is 10 March, two cycles are counted and the one ending on 1 April is kept. The last call
  // gets `billsRaised` 3: the two and one more. The loop also stops when there is no further cycle
  // or no next bill date.
  while (cycle?.next_bill_date && cycle.cycle_end_date <= importedOn) {
    elsewhere++;
    cycle = cycleFrom(cycle.cycle_end_date, { ...billing, billsRaised: 1 + elsewhere }, false);
  }
  // The cycle is passed on only if the loop has replaced it, but the count is written even when it
  // is 0, since refuseSecondMembership tells imported memberships by it.
  changeMembership(books, id, {
    ...(cycle && cycle !== membership.bill_queue && enteringCycle(membership, cycle)),
    cycles_billed_elsewhere: elsewhere,
  });
}

function storeMembership(books: Books, cells: Cells<"membership">, chosen: Offer): number {
  const { db } = books;
  const { subscription_number: number, is_paid } = cells;
  const start_date = dayOf(cells, "start_date");
  const plan = findPlan(db, chosen);
  const isGstEnabled = isFlagOnByDefault(readSetting(db, "gst_enable"));
  const items: SubscriptionItemInput[] = [
    {
      type: "plan",
      product_id: plan.id,
      quantity: 1,
      price: figureOf(cells, "sales_price"),
      tax_code: cells.tax_percentage.trim() ? taxCodeFor(db, cells, "tax_percentage", plan.tax_code) : plan.tax_code,
      // As at the desk: what members pay stays the same once GST is switched on.
      is_tax_included: isGstEnabled ? 0 : plan.is_tax_included,
      discount_type: "rate",
      item_discount: figureOf(cells, "discount_percentage"),
    },
  ];
  // This may add the party, so it comes before reading the party back and before the search for
  // the member, which needs its name.
  const partyId = partyIdFor(books, cells, "customer");
  const party = readRecord<PartyRow>(db, "party", partyId);
  const memberId = memberIdFor(books, cells, party);
  const at = momentOn(start_date);

  // Only the first membership with the number is considered, so findStored gets a list of one or
  // none.
  const [oldest] = matching<Membership>(db, "membershipNumber", number);
  const namesakes = (oldest ? [oldest] : []).map((membership) => {
    const { id, party_id, member_id } = membership;
    const bill = requireVoucher(books, Number(firstBillLink(db, id)?.voucher_id));
    // Party, member, start day and priced lines must all agree before the row counts as stored
    // already.
    const isSame =
      toNumber(party_id) === partyId &&
      toNumber(member_id) === memberId &&
      localDay(membership.start_date) === start_date &&
      hasSameLines(db, bill, dealOf(db, membership, items));
    return { id, bill, isSame, reason: reasonToKeep(db, membership, bill, partyId) };
  });
  const stored = findStored(db, namesakes, { field: "subscription_number", name: `Membership ${number}`, is_paid });
  if (!stored) {
    const isSame = (membership: Membership) => toNumber(membership.party_id) === partyId;
    refuseOtherZeros(db, "membershipNumber", { field: "subscription_number", number }, isSame);
    // A row without a member's name, or with one name in both places, means the party, however it is written there.
    const meansParty = [matchKey(cells.party_name), ""].includes(matchKey(filledIn(cells.member_name)));
    // The party may be a member under its own phone with another spelling of its name. Such ids
    // join `memberId`, and may repeat it. Either way there is more than one id, which makes
    // refuseSecondMembership add its advice about the member name.
    const itself = matching<MemberRow>(db, "memberMobile", party?.phone_number ?? "")
      .filter(({ member_name }) => meansParty && isLikeName(member_name, party?.name))
      .map(({ id }) => id);
    refuseSecondMembership(db, partyId, [memberId, ...itself]);
  }

  const sale = { partyId, packageId: toNumber(plan.parent_product), memberIds: [memberId], items, at, number };
  const { id, bill } = stored?.isSame ? stored : writeMembership(books, { ...sale, replaces: stored });
  // A membership that was left as it is keeps its own queue and count.
  if (!stored?.isSame) resume(books, id);
  // Rows without a yes, and bills paid already, end here, so importing the list again books no
  // second payment.
  if (!lacksPayment(db, bill, is_paid)) return id;
  // What is paid for a cycle to come has been paid by now.
  payInCash(books, bill, momentOn(billDateFor(start_date)));
  // Nobody owes for the months between two files, in which the membership was not active.
  if (stored) changeMembership(books, id, { active_since: today() });
  return id;
}

export const memberships: Importer<"membership", Offer> = {
  metadata: offer,
  recordsOf: (rows, chosen) =>
    rows.map((row) => ({
      rows: [row],
      key: { field: "subscription_number", value: row.cells.subscription_number },
      store: (books) => storeMembership(books, row.cells, chosen),
    })),
};
