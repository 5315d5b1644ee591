import { billNote, type ClosingTerms } from "#shared/memberships/bills.ts";
import { cycleFrom } from "#shared/memberships/cycles.ts";
import { statusColumns } from "#shared/memberships/status.ts";
import type { SubscriptionItemInput } from "#shared/records/index.ts";
import { localDay, nowTimestamp } from "#shared/time/dates.ts";
import { subtractMoney } from "#shared/values/money.ts";
import { priceDeal } from "../documents/pricing.ts";
import { serverSeries } from "../documents/series.ts";
import type { Entry, StoredVoucher } from "../documents/vouchers.ts";
import type { Books } from "../frame/books/books.ts";
import { dealOf, pricedItems, writeBill } from "./bills.ts";
import { billingOf, enteringCycle } from "./membership.ts";

/** The membership starts on the day of `at`. */
export interface MembershipSale extends Entry, Partial<ClosingTerms> {
  partyId: number;
  packageId: number;
  /** More than one make a group. */
  memberIds: number[];
  items: SubscriptionItemInput[];
  /** The next of the series by default. */
  number?: string;
  /** A sale to write anew under its ids. It must have no payment and no renewal. */
  replaces?: { id: number; bill: StoredVoucher };
}

/** What stays of a bill that is written anew: a return may have been filed with it. */
const keptOf = ({ id, voucher_number, gstin, supply_type }: StoredVoucher) => ({
  id,
  voucher_number,
  gstin,
  supply_type,
});

/** Sells a membership as a terminal does: pending, with its first bill and cycle. A payment then activates it. */
export function writeMembership(books: Books, sale: MembershipSale): { id: number; bill: StoredVoucher } {
  const { db } = books;
  const { partyId, memberIds, items, replaces, at = nowTimestamp(), series = serverSeries(db) } = sale;
  const terms = { isRounded: sale.isRounded ?? false, groupPercent: sale.groupPercent ?? 0 };
  const placeOfSupply = replaces?.bill.place_of_supply;
  const { supply } = priceDeal(db, { type: "sales_invoice", partyId, lines: [], placeOfSupply });
  const holder = { party_id: partyId, place_of_supply: supply.place_of_supply ? String(supply.place_of_supply) : null };
  const billing = billingOf(db, { subscription_items: items }, 1);
  if (replaces) db.run("DELETE FROM membership_bills WHERE membership_id = ?", replaces.id);
  const columns = {
    ...(replaces && keptOf(replaces.bill)),
    metadata: billNote(billing.plan, terms),
  };
  const bill = writeBill(books, dealOf(db, holder, items), { at, series, terms, columns, dueDays: billing.dueDays });

  const id = replaces?.id ?? series.nextId();
  const start_date = localDay(at);
  const isGroup = memberIds.length > 1;
  books.save("subscription", {
    id,
    ...holder,
    product_id: sale.packageId,
    is_sample_data: bill.is_sample_data,
    future_discount: 0,
    ...pricedItems(db, holder, items, terms),
    ...statusColumns("pending"),
    created_by: books.user.id,
    created_at: at,
    updated_at: at,
    subscription_number: sale.number ?? series.nextNumber("subscription"),
    member_id: isGroup ? null : memberIds[0],
    members: isGroup ? memberIds.map((member_id) => ({ member_id })) : [],
    start_date,
    ...enteringCycle({ start_date }, cycleFrom(start_date, billing)),
    ...(replaces && { cycles_billed_elsewhere: 0, metadata: null }),
    subscription_voucher: {
      voucher_id: bill.id,
      group_discount_amount: subtractMoney(bill.subtotal, bill.grand_total),
    },
  });
  return { id, bill };
}
