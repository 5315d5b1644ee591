import { voucherRules } from "#shared/documents/voucherTypes.ts";
import { confirmPaidOnce } from "#ui/parties/index.ts";
import type { EnteredVoucher } from "../sale/bill.ts";
import { billTotals } from "../sale/totals.ts";

/**
 * A purchase is often entered after its money has gone out, and an old bill after it has come in. Nothing is asked of a new
 * sale: regulars always have money on account. False when the user turns back.
 */
export async function confirmPayment({ bill, opened }: EnteredVoucher): Promise<boolean> {
  const { side, settledBy } = voucherRules[bill.type];
  const isNewSale = !opened && side === "sales" && settledBy === "payment_in";
  const { receivedNow, balance } = billTotals(bill);
  return (
    isNewSale || receivedNow === 0 || confirmPaidOnce(bill.party?.id, settledBy, { leftOpen: balance, stored: opened })
  );
}
