import type { ProductRow } from "./catalogue.ts";
import type { PartyAddressRow, PartyRow } from "./parties.ts";
import type {
  PaymentRow,
  VoucherAddressRow,
  VoucherChargeRow,
  VoucherItemRow,
  VoucherPaymentRow,
  VoucherRow,
} from "./vouchers.ts";

/** A voucher with everything that hangs on it, as the reads and writes answer it. */
export interface VoucherGraph extends VoucherRow {
  /** The sum of its allocations. A list leaves it empty when there are none. */
  totalPaidAmount: number | null;
  items: (VoucherItemRow & { product: ProductRow | null })[];
  charges: VoucherChargeRow[];
  party: (PartyRow & { party_addresses: PartyAddressRow[] }) | null;
  address: VoucherAddressRow[];
  payments: (VoucherPaymentRow & { payment: PaymentRow | null })[];
}

/** A voucher that a payment can settle. */
export interface OpenVoucher extends VoucherRow {
  items: VoucherItemRow[];
  charges: VoucherChargeRow[];
}

export interface PaymentGraph extends PaymentRow {
  party: PartyRow | null;
  voucher_payment: (VoucherPaymentRow & { voucher: VoucherRow | null })[];
}
