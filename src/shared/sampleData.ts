import { V2_RESOURCE_ID_MARKER } from "./resourceIds.ts";

interface Deal {
  id: number;
  partyId: number | null;
  productIds: number[];
}

/** What is marked as sample data. A record that its user has edited no longer is. */
export interface SampleRecords {
  partyIds: Set<number>;
  productIds: Set<number>;
  memberships: Deal[];
  vouchers: (Deal & { membershipId: number | null })[];
  payments: { id: number; partyId: number | null; voucherIds: number[] }[];
}

/** Installed samples have ids far below those that terminals make. */
export const isEnteredSince = (id: number): boolean => id >= V2_RESOURCE_ID_MARKER;

/**
 * What is the business's own among the records marked as sample data, and so outlives their deletion: what was entered
 * since, unless it names a party or product that is sample data still. The members and categories that it names stay too.
 */
export function ownAmongSamples({ partyIds, productIds, memberships, vouchers, payments }: SampleRecords) {
  const isOwnDeal = (deal: Deal) =>
    isEnteredSince(deal.id) && !partyIds.has(deal.partyId ?? 0) && !deal.productIds.some((id) => productIds.has(id));
  const idsOf = (records: { id: number }[]) => records.map(({ id }) => id);

  const ownMemberships = memberships.filter(isOwnDeal);
  const going = new Set(idsOf(memberships));
  for (const { id } of ownMemberships) going.delete(id);
  const ownVouchers = vouchers.filter((bill) => isOwnDeal(bill) && !going.has(bill.membershipId ?? 0));
  const goingVouchers = new Set(idsOf(vouchers));
  for (const { id } of ownVouchers) goingVouchers.delete(id);
  const ownPayments = payments.filter(({ id, partyId, voucherIds }) =>
    voucherIds.length > 0
      ? voucherIds.some((voucherId) => !goingVouchers.has(voucherId))
      : isEnteredSince(id) && !partyIds.has(partyId ?? 0),
  );
  return {
    subscription: idsOf(ownMemberships),
    voucher: idsOf(ownVouchers),
    payment: idsOf(ownPayments),
  };
}
