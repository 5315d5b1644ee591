import { nowTimestamp } from "#shared/dates.ts";
import { PHONE_PATTERN } from "#shared/identifiers.ts";
import { roundPositiveMoney, toNumber } from "#shared/money.ts";
import type { PartyAddressRow, PartyGraph, PartyRecord, PartyType } from "#shared/records/index.ts";

export interface AddressForm {
  name: string;
  phone_number: string;
  label: string;
  address: string;
  pincode: string;
  city: string;
  state: number | null;
  /** Marks the default address. */
  status: boolean;
  /** Of an address that is stored already. */
  created_by?: number | null;
  created_at?: string | null;
}

export interface PartyForm {
  name: string;
  phone_number: string;
  email: string;
  type: PartyType;
  category_id: number | null;
  gstin: string;
  pan: string;
  /** Without its sign, which `ledger_type` gives. */
  opening_balance: number | string;
  ledger_type: "toCollect" | "toPay";
  place_of_supply: number | null;
  custom_attributes: string;
  party_address: AddressForm[];
}

export function addressFormOf(stored?: PartyAddressRow, defaultId?: number | null): AddressForm {
  return {
    name: stored?.name ?? "",
    phone_number: stored?.phone_number ?? "",
    label: stored?.label ?? "",
    address: stored?.address ?? "",
    pincode: String(stored?.pincode ?? ""),
    city: stored?.city ?? "",
    state: toNumber(stored?.state) || null,
    status: stored !== undefined && stored.id === defaultId,
    created_by: stored?.created_by,
    created_at: stored?.created_at,
  };
}

/** The form of a stored party, or of a new one that starts from the text typed into a search. */
export function partyFormOf(party?: PartyGraph, type: PartyType = "customer", autoFill = ""): PartyForm {
  const typed = party ? "" : autoFill.trim();
  const isPhone = PHONE_PATTERN.test(typed);
  const opening = toNumber(party?.opening_balance);
  return {
    name: party?.name ?? (isPhone ? "" : typed),
    phone_number: party?.phone_number ?? (isPhone ? typed : ""),
    email: party?.email ?? "",
    type: party?.type ?? type,
    category_id: party?.category_id || null,
    gstin: party?.gstin ?? "",
    pan: party?.pan ?? "",
    opening_balance: Math.abs(opening) || "",
    ledger_type: opening < 0 ? "toPay" : "toCollect",
    place_of_supply: toNumber(party?.place_of_supply) || null,
    custom_attributes: party?.custom_attributes || "{}",
    party_address: party?.party_addresses.map((address) => addressFormOf(address, party.default_address_id)) ?? [],
  };
}

/** The list with one address put at `index`, which may be its end. Only one address is the default. */
export function withAddress(addresses: AddressForm[], index: number, address: AddressForm): AddressForm[] {
  const others = address.status ? addresses.map((other) => ({ ...other, status: false })) : addresses;
  return [...others.slice(0, index), address, ...others.slice(index + 1)];
}

/** What a new and an edited party both send. Columns that the form does not show are left out, and so stay as stored. */
export function partyRecordOf(form: PartyForm, userId: number): Omit<PartyRecord, "created_by"> {
  const { ledger_type, opening_balance, party_address, ...fields } = form;
  const stamps = { updated_by: userId, updated_at: nowTimestamp() };
  const opening = roundPositiveMoney(opening_balance);
  return {
    ...fields,
    ...stamps,
    name: form.name.trim(),
    opening_balance: ledger_type === "toPay" && opening > 0 ? -opening : opening,
    party_address: party_address.map((address) => ({
      ...address,
      ...stamps,
      created_by: address.created_by ?? userId,
      created_at: address.created_at ?? stamps.updated_at,
    })),
  };
}
