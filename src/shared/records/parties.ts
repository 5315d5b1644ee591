/*
 * Describes the stored rows of parties, their addresses and their notes, with two helpers that
 * work on them. Addresses and notes point to their party by `party_id`, and the party names one
 * address back through `default_address_id`.
 */
import type { Authors, Flag, JsonText, SoftDelete, SyncColumns, SyncedRecord, Timestamps } from "./columns.ts";

export type PartyType = "customer" | "supplier";

/** The built-in customer of counter sales. */
export const WALK_IN_PARTY_ID = 1;

/**
 * Converts first, so an id of "1" from a form matches too; a null party or a missing id gives
 * false.
 */
export const isWalkIn = (party: { id?: number | string | null } | null) => Number(party?.id) === WALK_IN_PARTY_ID;

export interface PartyRow extends SyncedRecord {
  default_address_id: number | null;
  name: string;
  phone_number: string | null;
  email: string | null;
  type: PartyType;
  category_id: number | null;
  gstin: string | null;
  pan: string | null;
  credit_period: number | null;
  credit_limit: number | null;
  opening_balance: number | null;
  /** GST state code. */
  place_of_supply: number | null;
  is_same_as_billing: Flag;
  custom_attributes: JsonText | null;
  is_donation: Flag | null;
  reward_points: number | null;
  deleted_at: string | null;
}

export interface AddressColumns {
  name: string | null;
  phone_number: string | null;
  label: string | null;
  address: string | null;
  city: string | null;
  /** GST state code. */
  state: number | null;
  pincode: string | null;
}

export interface PartyAddressRow extends AddressColumns, Timestamps, Authors {
  id: number;
  party_id: number;
}

/**
 * Unlike an address, a note carries sync and deletion columns of its own.
 */
export interface PartyNoteRow extends Timestamps, Authors, SyncColumns, SoftDelete {
  id: number;
  party_id: number;
  notes: string;
}

/** The default one among a party's addresses, else the first. */
export function usualAddress<Address extends { id?: unknown }>(
  addresses: readonly Address[] = [],
  defaultId?: unknown,
): Address | undefined {
  // The comparison is strict: with ids 4 and 7, a default of 7 picks the second, but "7" falls
  // back to the first. An empty list gives undefined.
  return addresses.find(({ id }) => id === defaultId) ?? addresses[0];
}
