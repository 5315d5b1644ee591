import type { Knex } from "knex";
import { isFlagOn, isFlagOnByDefault } from "#shared/flags.ts";
import { supplyTo } from "#shared/gst/placeOfSupply.ts";
import { buildVoucherLine } from "#shared/gst/voucherLine.ts";
import { parseRecord } from "#shared/json.ts";
import { cartItemOf, closingTermsOf, membershipTotals } from "#shared/memberships/bills.ts";
import { isRecurring } from "#shared/memberships/soldTerms.ts";
import { shareOut } from "#shared/money.ts";
import type {
  PartyRow,
  SubscriptionItemRow,
  SubscriptionRow,
  SubscriptionVoucherRow,
  TaxRow,
  VoucherRow,
} from "#shared/records/index.ts";
import { homeStateOf } from "#shared/states.ts";
import { groupedBy, lookUp, rowsOf } from "../frame/queries/related.ts";
import { termsOf } from "./soldTerms.ts";

/**
 * Works out the next bill of each membership as its renewal will, and answers how much of it falls to one of its lines
 * and to each of its members: together they make up the bill.
 */
export async function priceNextBills(db: Knex, membershipIds: number[], taxes: readonly TaxRow[] | undefined) {
  const taxList = taxes ?? (await db<TaxRow>("tax"));
  const settings = parseRecord((await db("app_config").orderBy("id").first("settings"))?.settings) ?? {};
  const homeState = homeStateOf(settings);
  const untaxed = isFlagOnByDefault(settings.gst_enable) ? {} : { tax_code: "GST_NONE", cess_rate: 0 };

  const memberships = await rowsOf<SubscriptionRow>(db, "subscription", "id", membershipIds);
  const itemsOf = groupedBy(
    await rowsOf<SubscriptionItemRow>(db, "subscription_item", "subscription_id", membershipIds),
    "subscription_id",
  );
  const links = await rowsOf<SubscriptionVoucherRow>(db, "subscription_voucher", "subscription_id", membershipIds);
  const linksOf = groupedBy(links, "subscription_id");
  const billOf = await lookUp<VoucherRow>(
    db,
    "voucher",
    memberships.map(({ id }) => linksOf(id)[0]?.voucher_id ?? null),
  );
  const partyOf = await lookUp<PartyRow>(
    db,
    "party",
    memberships.map((membership) => membership.party_id),
  );
  const membersOf = groupedBy(
    await rowsOf<{ membership_id: number }>(db, "membership_member", "membership_id", membershipIds),
    "membership_id",
  );

  const shares = new Map<number, number[]>();
  for (const membership of memberships) {
    const { id, party_id, place_of_supply, future_discount, metadata } = membership;
    const terms = await termsOf(db, itemsOf(id), metadata);
    const items = itemsOf(id).filter((item) => isRecurring(item, terms));
    const { isSameState } = supplyTo(partyOf(party_id), homeState, place_of_supply || homeState);
    const lines = items.map((item) =>
      buildVoucherLine({ ...cartItemOf(item, isFlagOn(future_discount)), ...untaxed }, { isSameState, taxList }),
    );
    const [link] = linksOf(id);
    const firstBill = billOf(link?.voucher_id ?? null);
    const closing = firstBill
      ? closingTermsOf(firstBill, link?.group_discount_amount ?? 0)
      : { isRounded: false, groupPercent: 0 };
    const people = Math.max(membersOf(id).length, 1);
    const weights = lines.flatMap((line) => Array.from({ length: people }, () => line.net_total));
    const amounts = shareOut(membershipTotals(lines, closing).grand_total, weights);
    for (const [at, item] of items.entries()) shares.set(item.id, amounts.slice(at * people, (at + 1) * people));
  }
  /** To be asked once for each member of a line. */
  return (itemId: number): number => shares.get(itemId)?.shift() ?? 0;
}
