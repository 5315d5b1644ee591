/*
 * Works out what the next bill of each given membership will charge, split by line and member. The
 * rows are first read in bulk for the given ids and joined in memory, then each membership's
 * recurring lines are taxed, totalled and closed on the terms of its first bill. The resulting
 * total is shared out and kept in a map, and the caller gets a function that looks amounts up in
 * it. Nothing is written.
 */
import type { Knex } from "knex";
import { supplyTo } from "#shared/gst/placeOfSupply.ts";
import { homeStateOf } from "#shared/gst/states.ts";
import { buildVoucherLine } from "#shared/gst/voucherLine.ts";
import { cartItemOf, closingTermsOf, membershipTotals, renewalPlace } from "#shared/memberships/bills.ts";
import { isRecurring } from "#shared/memberships/soldTerms.ts";
import type {
  PartyRow,
  SubscriptionItemRow,
  SubscriptionRow,
  SubscriptionVoucherRow,
  TaxRow,
  VoucherRow,
} from "#shared/records/index.ts";
import { isFlagOn, isFlagOnByDefault } from "#shared/values/flags.ts";
import { shareOut } from "#shared/values/money.ts";
import { readSettings } from "../../db/appConfig.ts";
import { groupedBy, lookUp, rowsOf } from "../frame/queries/related.ts";
import { readTerms } from "./soldTerms.ts";

/** Each membership with its recurring lines, its members, and how its first bill was closed. */
async function readMemberships(db: Knex, ids: number[]) {
  // Reads a child table once for the whole list of ids and groups the rows by membership, so the
  // number of queries doesn't grow with the number of memberships.
  const belonging = async <Row>(table: string, column: keyof Row & string) =>
    groupedBy(await rowsOf<Row>(db, table, column, ids), column);
  const itemsOf = await belonging<SubscriptionItemRow>("subscription_item", "subscription_id");
  const linksOf = await belonging<SubscriptionVoucherRow>("subscription_voucher", "subscription_id");
  const groupOf = await belonging<{ membership_id: number; member_id: number }>("membership_member", "membership_id");

  const memberships = await rowsOf<SubscriptionRow>(db, "subscription", "id", ids);
  // Kept in step with `memberships`, with null for one that has no bill, because the bill is
  // picked by the same position further down.
  const firstBillIds = memberships.map(({ id }) => linksOf(id)[0]?.voucher_id ?? null);
  const billOf = await lookUp<VoucherRow>(db, "voucher", firstBillIds);
  const partyIds = memberships.map(({ party_id }) => party_id);
  const partyOf = await lookUp<PartyRow>(db, "party", partyIds);
  const termsOf = await readTerms(
    db,
    memberships.flatMap(({ id }) => itemsOf(id)),
  );
  return memberships.map((membership, at) => {
    const { id, party_id, member_id, metadata } = membership;
    const terms = termsOf(itemsOf(id), metadata);
    const firstBill = billOf(firstBillIds[at] ?? null);
    // Without group rows the membership's own member is the single one charged.
    const group = groupOf(id).map((row) => row.member_id);
    const party = partyOf(party_id);
    return {
      ...membership,
      party,
      place_of_supply: renewalPlace(party, firstBill),
      items: itemsOf(id).filter((item) => isRecurring(item, terms)),
      memberIds: group.length > 0 ? group : [member_id],
      closing: firstBill
        ? closingTermsOf(firstBill, linksOf(id)[0]?.group_discount_amount ?? 0)
        : { isRounded: false, groupPercent: 0 },
    };
  });
}

/**
 * Works out the next bill of each membership as its renewal will. The function that it answers tells how much of the bill
 * falls to one line and one member: together they make it up. A line that is charged only once has no share.
 */
export async function priceNextBills(db: Knex, membershipIds: number[], taxes: readonly TaxRow[] | undefined) {
  // A caller that already holds the tax list can pass it in and save this read.
  const taxList = taxes ?? (await db<TaxRow>("tax"));
  const settings = await readSettings(db);
  const homeState = homeStateOf(settings);
  // With GST switched off these values are spread over each line last, so they replace the tax
  // code and cess rate that the line was sold with.
  const untaxed = isFlagOnByDefault(settings.gst_enable) ? {} : { tax_code: "GST_NONE", cess_rate: 0 };

  const shares = new Map<string, number>();
  for (const membership of await readMemberships(db, membershipIds)) {
    const { party, place_of_supply, future_discount, items, memberIds, closing } = membership;
    const { isSameState } = supplyTo(party, homeState, place_of_supply || homeState);
    const lines = items.map((item) =>
      buildVoucherLine({ ...cartItemOf(item, isFlagOn(future_discount)), ...untaxed }, { isSameState, taxList }),
    );
    // Holds one weight per line and member, in the same order as `keys`, since shares and keys are
    // matched by position. Lines of 1180 and 236 for two members give the weights 1180, 1180, 236,
    // 236, and a total of 1416 is split into 590, 590, 118, 118.
    const weights = lines.flatMap((line) => memberIds.map(() => line.net_total));
    // The closed total is shared rather than each line's own amount, so that the group discount
    // and the rounding are spread over the shares too.
    const amounts = shareOut(membershipTotals(lines, closing).grand_total, weights);
    const keys = items.flatMap((item) => memberIds.map((memberId) => `${item.id}:${memberId}`));
    for (const [at, key] of keys.entries()) shares.set(key, amounts[at] ?? 0);
  }
  return (itemId: number, memberId: number) => shares.get(`${itemId}:${memberId}`);
}
