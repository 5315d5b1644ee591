import { isVoucherType, voucherRules } from "../documents/voucherTypes.ts";
import { isGstinSound } from "../values/identifiers.ts";

interface Billed {
  type?: string | null;
  gstin?: string | null;
  supply_type?: string | null;
  party?: { gstin?: string | null } | null;
}

/** Whether a bill has a mistyped GSTIN, and its party a sound one by now. */
export function isGstinCorrected(billed: string | null | undefined, present: string | null | undefined): boolean {
  const [wrong = "", right = ""] = [billed, present].map((gstin) => gstin?.trim().toUpperCase());
  return wrong !== "" && !isGstinSound(wrong) && isGstinSound(right);
}

/**
 * The party's GSTIN as a stored voucher was billed. Today's stands in only where the voucher stored nothing, or a mistyped
 * one.
 */
export function billedGstin({ type, gstin, supply_type, party }: Billed): string | null {
  const present = party?.gstin?.trim() || null;
  if (isGstinCorrected(gstin, present)) return present;
  const isSaleToConsumer = isVoucherType(type) && voucherRules[type].side === "sales" && supply_type?.endsWith("B2C");
  return gstin?.trim() || (isSaleToConsumer ? null : present);
}
