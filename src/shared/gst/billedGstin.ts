import { isVoucherType, voucherRules } from "../documents/voucherTypes.ts";

interface Billed {
  type?: string | null;
  gstin?: string | null;
  supply_type?: string | null;
  party?: { gstin?: string | null } | null;
}

/** The party's GSTIN as a stored voucher was billed. Today's stands in only where the voucher stored nothing. */
export function billedGstin({ type, gstin, supply_type, party }: Billed): string | null {
  const isSaleToConsumer = isVoucherType(type) && voucherRules[type].side === "sales" && supply_type?.endsWith("B2C");
  return gstin?.trim() || (isSaleToConsumer ? null : party?.gstin?.trim() || null);
}
