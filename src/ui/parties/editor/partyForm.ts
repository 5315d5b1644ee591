import type { PartyAddressRecord, PartyAddressRow, PartyGraph, PartyRecord, PartyType } from "#shared/records/index.ts";
import { changedItems, withItems } from "#shared/sync/listItems.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { PHONE_PATTERN } from "#shared/values/identifiers.ts";
import { toFixed2, toNumber } from "#shared/values/money.ts";
import { changedFields } from "#ui/core/kit/fields/edits.ts";

export interface AddressForm {
  /** Of a new address, only for this form. */
  id: number | string;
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
  /** Without its sign, which `ledgerTypeOf` gives. A minus that is typed says "toPay" as well. */
  opening_balance: number | string;
  /** The side that was chosen for the balance. */
  ledger_type: "toCollect" | "toPay" | null;
  place_of_supply: number | null;
  custom_attributes: string;
  party_address: AddressForm[];
}

export function addressFormOf(stored?: PartyAddressRow, defaultId?: number | null): AddressForm {
  return {
    id: stored?.id ?? crypto.randomUUID(),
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

/** On which side the opening balance stands. Until one is chosen, a supplier is taken to be owed money. */
export const ledgerTypeOf = ({ ledger_type, type }: Pick<PartyForm, "ledger_type" | "type">) =>
  ledger_type ?? (type === "supplier" ? "toPay" : "toCollect");

/** The form of a stored party, or of a new one that starts from the text typed into a search. */
export function partyFormOf(party?: PartyGraph, newType: PartyType = "customer", autoFill = ""): PartyForm {
  const typed = party ? "" : autoFill.trim();
  const isPhone = PHONE_PATTERN.test(typed);
  const opening = toNumber(party?.opening_balance);
  return {
    name: party?.name ?? (isPhone ? "" : typed),
    phone_number: party?.phone_number ?? (isPhone ? typed : ""),
    email: party?.email ?? "",
    type: party?.type ?? newType,
    category_id: party?.category_id || null,
    gstin: party?.gstin ?? "",
    pan: party?.pan ?? "",
    opening_balance: Math.abs(opening) || "",
    ledger_type: opening ? (opening < 0 ? "toPay" : "toCollect") : null,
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

/** The opening balance as it is stored: above 0 the party owes it. */
export function openingOf(form: PartyForm): number {
  const opening = toFixed2(form.opening_balance);
  return ledgerTypeOf(form) === "toPay" && opening > 0 ? -opening : opening;
}

/** The party's columns as the form has them. Those that it does not show are left out, and so stay as stored. */
function columnsOf(form: PartyForm) {
  const { ledger_type: _side, party_address: _, ...fields } = form;
  return { ...fields, name: fields.name.trim(), opening_balance: openingOf(form) };
}

const stampsOf = (userId: number) => ({ updated_by: userId, updated_at: nowTimestamp() });

function addressRecords(addresses: AddressForm[], userId: number): PartyAddressRecord[] {
  const stamps = stampsOf(userId);
  return addresses.map((address) => ({
    ...address,
    ...stamps,
    created_by: address.created_by ?? userId,
    created_at: address.created_at ?? stamps.updated_at,
  }));
}

export function partyRecordOf(form: PartyForm, userId: number): Omit<PartyRecord, "created_by"> {
  return { ...columnsOf(form), ...stampsOf(userId), party_address: addressRecords(form.party_address, userId) };
}

/** The addresses as they are stored now, with what the user added, changed and removed since the form `opened`. */
export function mergeAddresses(opened: AddressForm[], edited: AddressForm[], stored: AddressForm[]): AddressForm[] {
  const defaultOf = (list: AddressForm[]) => list.find(({ status }) => status)?.id;
  const chosen = defaultOf(defaultOf(edited) === defaultOf(opened) ? stored : edited);
  const asOthers = (list: AddressForm[]) => list.map((address) => ({ ...address, status: false }));
  const merged = withItems(stored, edited, changedItems(asOthers(opened), asOthers(edited)));
  return merged.map((address) => ({ ...address, status: address.id === chosen }));
}

/** What was changed in the form since it `opened`, for the party as it is stored now. */
export function partyEditOf(opened: PartyForm, form: PartyForm, stored: PartyGraph, userId: number) {
  const [before, after] = [opened.party_address, form.party_address];
  const isSame = JSON.stringify(before) === JSON.stringify(after);
  const addresses = mergeAddresses(before, after, partyFormOf(stored).party_address);
  return {
    ...changedFields(columnsOf(opened), columnsOf(form)),
    ...stampsOf(userId),
    ...(!isSame && { party_address: addressRecords(addresses, userId) }),
  };
}
