/*
 * Rebuilds the form's state from a stored membership, so that an edit starts from what was sold.
 * The header fields are put together first, since each line is built against that sale and the
 * bill rules; the finished lines then go in through `withLines`.
 */
import { cartItemOf, closingTermsOf, renewalPlace } from "#shared/memberships/bills.ts";
import { soldTermsOf } from "#shared/memberships/soldTerms.ts";
import type { SubscriptionWithBills } from "#shared/records/index.ts";
import { localDay } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import type { BillRules } from "#ui/vouchers/index.ts";
import { buildLine, withLines } from "./lines.ts";
import { newSale, type Sale } from "./sale.ts";

/** A sold membership as the form holds it. */
export function saleToEdit(membership: SubscriptionWithBills, rules: BillRules): Sale {
  const { id, created_by, subscription_number, party, member, member_objects, product_id } = membership;
  // Every renewal is rounded and given its group discount as the first bill was.
  const [firstBill] = membership.subscription_voucher;
  // With no bill, the membership itself supplies the closing terms and the group discount amount
  // is passed as undefined.
  const { isRounded, groupPercent } = closingTermsOf(firstBill ?? membership, firstBill?.group_discount_amount);
  const items = membership.subscription_items;
  const soldTerms = soldTermsOf(
    items,
    membership.metadata,
    (id) => items.find((item) => item.product_id === id)?.product,
  );
  const future_discount = isFlagOn(membership.future_discount);
  const renewsOn = membership.bill_queue?.cycle_end_date ?? null;
  // An empty `member_objects` becomes null, because `groupPercentOf` takes any array for a group.
  // `trainer_id` keeps its undefined default, which leaves the member's trainer alone.
  const sale: Sale = {
    ...newSale(),
    subscription_number,
    party,
    member,
    product_id,
    start_date: localDay(membership.start_date) || null,
    place_of_supply: renewalPlace(party, firstBill) || rules.homeState,
    isSameAsParty: false,
    group: member_objects.length > 0 ? member_objects : null,
    discounts: future_discount ? "on" : "off",
    isRoundedOff: isRounded,
    notes: membership.notes ?? "",
    stored: { id, created_by, groupPercent, renewsOn, future_discount, items, soldTerms },
  };
  const lines = items.map((item, index) => {
    // Keys count from 1, so three items get 1, 2 and 3. These fields are spread after
    // `cartItemOf`, so they win over fields of the same name.
    const row = { key: index + 1, sub_type: item.type, product_name: item.product?.name, followsPriceList: false };
    return buildLine({ ...cartItemOf(item), ...row, hasTypedQuantity: item.type === "addon" }, sale, rules);
  });
  return withLines(sale, lines);
}
