import type { VoucherGraph } from "#shared/records/index.ts";
import { usualAddress } from "#shared/records/parties.ts";
import type { VoucherViewRecord } from "#ui/invoices/index.ts";

/** What a link to the view may put in the location's state. */
export interface ViewState {
  /** Where Back leads; the voucher's own list by default. */
  returnTo?: string;
  /** The voucher may exist on the server alone. */
  isServiceInvoice?: boolean;
}

/** A voucher without addresses of its own is printed with its party's default one. */
export function withPrintedAddresses(voucher: VoucherGraph): VoucherViewRecord {
  if (voucher.address.length > 0) return voucher;
  const { party } = voucher;
  const address = { ...usualAddress(party?.party_addresses, party?.default_address_id), type: null };
  return { ...voucher, address: [address, address] };
}
