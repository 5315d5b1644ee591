/*
 * Prices the items of a membership and writes its bills. Both pricedItems, for what the membership
 * itself stores, and writeBill, for the voucher, send a deal through priceDeal and then
 * membershipTotals, so the same deal and terms lead to the same totals. The terms and the holder
 * of a renewal come from firstBillTerms, which reads them off the first bill, and dealOf turns a
 * holder and items into the deal.
 */
import {
  billColumns,
  billDateFor,
  type ClosingTerms,
  cartItemOf,
  closingTermsOf,
  membershipTotals,
  renewalPlace,
} from "#shared/memberships/bills.ts";
import type { PartyRow, SubscriptionItemInput } from "#shared/records/index.ts";
import { localDay } from "#shared/time/dates.ts";
import { type Amount, sumMoney } from "#shared/values/money.ts";
import { type Deal, priceDeal, readHomeState } from "../documents/pricing.ts";
import { type Entry, type StoredVoucher, writeVoucher } from "../documents/vouchers.ts";
import type { Books } from "../frame/books/books.ts";
import { readRecord } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { firstBillLink } from "./billLinks.ts";
import type { Membership } from "./membership.ts";

/**
 * The place of supply may be empty. dealOf then falls back on the home state.
 */
type Holder = Pick<Membership, "party_id"> & { place_of_supply: Amount };

/**
 * Makes one line for each item, in the same order, which pricedItems relies on when it matches
 * lines to items by position.
 */
export function dealOf(
  db: Database,
  { party_id, place_of_supply }: Holder,
  items: SubscriptionItemInput[],
  isDiscounted = true,
): Deal {
  return {
    type: "sales_invoice",
    partyId: Number(party_id),
    placeOfSupply: place_of_supply || readHomeState(db),
    lines: items.map((item) => cartItemOf(item, isDiscounted)),
  };
}

/** What the renewals of a membership take from its first bill: its rounding, the group's percentage and the state. */
export function firstBillTerms(db: Database, membership: Membership): { terms: ClosingTerms; holder: Holder } {
  const { id, party_id } = membership;
  const link = firstBillLink(db, id);
  const bill = link && readRecord<StoredVoucher>(db, "voucher", link.voucher_id);
  // Without a first bill nothing is rounded, the group's percentage is 0, and the place of supply
  // has to be found from the party alone.
  return {
    terms: bill ? closingTermsOf(bill, link.group_discount) : { isRounded: false, groupPercent: 0 },
    holder: { party_id, place_of_supply: renewalPlace(readRecord<PartyRow>(db, "party", party_id), bill) },
  };
}

/** The lines and totals that a membership stores for these items, all worked out here. */
export function pricedItems(db: Database, holder: Holder, items: SubscriptionItemInput[], terms: ClosingTerms) {
  const { lines } = priceDeal(db, dealOf(db, holder, items));
  // The subtotal and the taxable value are taken out here so that they do not reach the membership
  // through the spread below. The group's discount is taken out to be added to the other one.
  const { subtotal: _, taxable_value: __, group_membership_discount, ...totals } = membershipTotals(lines, terms);
  const subscription_items = lines.map((line, at) => {
    const { product_id, product_code, unit, quantity, is_tax_included, cgst, sgst, igst, cess } = line;
    const { tax_total, discount_type, item_discount, item_discount_amount } = line;
    return {
      type: items[at]?.type,
      product_id,
      product_code,
      unit,
      price: line.item_price,
      quantity,
      // Without GST the membership keeps its tax codes, for the renewals after GST is switched on again.
      tax_code: items[at]?.tax_code ?? line.tax_code,
      is_tax_included,
      cgst,
      sgst,
      igst,
      cess,
      cess_rate: items[at]?.cess_rate ?? line.cess_rate,
      tax_total,
      discount_type,
      item_discount,
      item_discount_amount,
    };
  }) as Membership["subscription_items"];
  // The membership keeps a single discount: 100 in the totals and 50 for the group are stored as
  // 150. It has to follow the spread in the result, or the 100 would stand.
  const discount_amount = sumMoney([totals.discount_amount, group_membership_discount]);
  return { ...totals, discount_amount, subscription_items };
}

/**
 * Only terms and columns are used up by writeBill. The due days go on to writeVoucher with the
 * rest of the entry.
 */
interface BillDraft extends Entry {
  dueDays: number;
  terms: ClosingTerms;
  columns?: Partial<StoredVoucher>;
}

export function writeBill(books: Books, deal: Deal, { terms, columns, ...entry }: BillDraft): StoredVoucher {
  const totals = membershipTotals(priceDeal(books.db, deal).lines, terms);
  // An entry without a moment of its own is dated from the present one.
  const voucher_date = billDateFor(localDay(entry.at ?? new Date()));
  // Later spreads win: the entry over the deal, and the caller's columns over the totals and even
  // the voucher date.
  return writeVoucher(books, {
    ...deal,
    ...entry,
    columns: { ...billColumns(totals), voucher_date, ...columns },
  });
}
