import type { PaymentType, VoucherType } from "../documents/voucherTypes.ts";
import type { CategoryRow } from "./catalogue.ts";
import type { FormNumber, FormStamps } from "./columns.ts";
import type { PartyAddressRow, PartyRow, PartyType } from "./parties.ts";

export interface PartyAddressRecord extends FormStamps {
  /** An edited address keeps its own. Whatever a new one says here is passed over. */
  id?: number | string;
  name: string | null;
  phone_number: string | null;
  label?: string | null;
  /** Marks the address that becomes the default. */
  status?: boolean;
  address?: string | null;
  city?: string | null;
  state?: FormNumber;
  pincode?: FormNumber;
}

/** A party as the form sends it. */
export interface PartyRecord extends FormStamps {
  id?: number;
  default_address_id?: FormNumber;
  name: string | null;
  phone_number: string | null;
  email?: string | null;
  type?: PartyType;
  category_id?: FormNumber;
  gstin?: string | null;
  pan?: string | null;
  /** Negative for an amount to pay. */
  opening_balance?: FormNumber;
  credit_limit?: FormNumber;
  credit_period?: FormNumber;
  ledger_type?: string | null;
  place_of_supply?: FormNumber;
  external_id?: FormNumber;
  source?: string | null;
  is_sample_data?: number;
  deleted_at?: string | null;
  is_same_as_billing?: boolean;
  metadata?: Record<string, unknown> | null;
  custom_attributes?: unknown;
  /** On an edit, a list replaces all stored addresses. */
  party_address?: PartyAddressRecord[];
}

export interface PartyGraph extends PartyRow {
  party_addresses: PartyAddressRow[];
  category: CategoryRow | null;
}

/** What a picker needs of a party. */
export type OfferedParty = Pick<PartyRow, "id" | "name" | "phone_number" | "type">;

export const listedPartyColumns = [
  "id",
  "name",
  "phone_number",
  "type",
  "gstin",
  "category_id",
  "created_at",
  "sync_status",
  "syncstamp",
  "sync_message",
] as const;

/** What the list shows of a party; `pincode` is that of its default address, else of its first. */
export type LightParty = { pincode: string | null } & Pick<PartyRow, (typeof listedPartyColumns)[number]>;

export interface PartyBalanceSummary {
  totalParties: number;
  totalToCollect: number;
  totalToPay: number;
  toCollectCount: number;
  toPayCount: number;
}

export interface PartyDirectory {
  data: PartyGraph[];
  summary: PartyBalanceSummary;
}

export interface PartyLedgerRow {
  voucherType: VoucherType | PaymentType;
  voucher_number: string | null;
  voucher_date: string | null;
  debit: number;
  credit: number;
}

/** A voucher or an unallocated payment; the fields of the other kind are null. */
export interface PartyTransactionRow {
  voucherId: number | null;
  invoiceNumber: string | null;
  createdAt: string | null;
  invoiceDate: string | null;
  total: number;
  mode: string | null;
  paymentId: number | null;
  isPaid: number | null;
  partyName: string | null;
  voucherType: VoucherType | PaymentType;
  paid_amount: number;
  is_closed: number | null;
  paymentType: PaymentType | null;
  is_subscription: number | null;
  status: string | null;
}
