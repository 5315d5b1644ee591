import { V2_RESOURCE_ID_MARKER } from "./sync/resourceIds.ts";

interface Deal {
  id: number;
  partyId: number | null;
  productIds: number[];
}

/** What is marked as sample data. A record that its user has edited no longer is. */
export interface SampleRecords {
  partyIds: Set<number>;
  /** Each with its package, where it is an item of one. */
  products: { id: number; packageId: number | null }[];
  memberships: Deal[];
  vouchers: (Deal & { membershipId: number | null })[];
  payments: { id: number; partyId: number | null; voucherIds: number[] }[];
  /** What the business's own memberships, vouchers and payments name. */
  inUse: Record<"partyIds" | "productIds" | "voucherIds", Set<number>>;
}

/** Installed samples have ids far below those that terminals make. */
export const isEnteredSince = (id: number): boolean => id >= V2_RESOURCE_ID_MARKER;

const idsOf = (records: { id: number }[]) => records.map(({ id }) => id);

/** The parties and products that the business's own records need, a package with all its items. */
function neededByOwn({ partyIds, products, vouchers, inUse }: SampleRecords) {
  const bills = vouchers.filter(({ id }) => inUse.voucherIds.has(id));
  const parties = new Set([...inUse.partyIds, ...bills.map(({ partyId }) => partyId)]);
  const named = new Set([...inUse.productIds, ...bills.flatMap(({ productIds }) => productIds)]);
  const familyOf = ({ id, packageId }: SampleRecords["products"][number]) => packageId ?? id;
  const families = new Set(products.filter(({ id }) => named.has(id)).map(familyOf));
  return {
    party: [...partyIds].filter((id) => parties.has(id)),
    catalog_product: idsOf(products.filter((product) => families.has(familyOf(product)))),
  };
}

/**
 * What is the business's own among the records marked as sample data, and so outlives their deletion: what its own
 * records need, and what was entered since, unless it names a party or product that is sample data still. The members
 * and categories that all these name stay too.
 */
export function ownAmongSamples(samples: SampleRecords) {
  const { memberships, vouchers, payments, inUse } = samples;
  const needed = neededByOwn(samples);
  const partyIds = new Set(samples.partyIds);
  for (const id of needed.party) partyIds.delete(id);
  const productIds = new Set(idsOf(samples.products));
  for (const id of needed.catalog_product) productIds.delete(id);
  const isOwnDeal = (deal: Deal) =>
    isEnteredSince(deal.id) && !partyIds.has(deal.partyId ?? 0) && !deal.productIds.some((id) => productIds.has(id));

  const ownMemberships = memberships.filter(isOwnDeal);
  const going = new Set(idsOf(memberships));
  for (const { id } of ownMemberships) going.delete(id);
  const ownVouchers = vouchers.filter(
    (bill) => inUse.voucherIds.has(bill.id) || (isOwnDeal(bill) && !going.has(bill.membershipId ?? 0)),
  );
  const goingVouchers = new Set(idsOf(vouchers));
  for (const { id } of ownVouchers) goingVouchers.delete(id);
  const ownPayments = payments.filter(({ id, partyId, voucherIds }) =>
    voucherIds.length > 0
      ? voucherIds.some((voucherId) => !goingVouchers.has(voucherId))
      : isEnteredSince(id) && !partyIds.has(partyId ?? 0),
  );
  return {
    ...needed,
    subscription: idsOf(ownMemberships),
    voucher: idsOf(ownVouchers),
    payment: idsOf(ownPayments),
  };
}
