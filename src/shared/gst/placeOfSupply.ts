import type { SupplyType } from "../records/index.ts";
import { toNumber } from "../values/money.ts";
import { type Registration, stateOf } from "./states.ts";

/** CGST and SGST apply within the business's own state, and to a bill that names no place; IGST otherwise. */
export function isSameState(placeOfSupply: number | string | null | undefined, homeState: number | null): boolean {
  return !Number(placeOfSupply) || Number(placeOfSupply) === homeState;
}

/**
 * The state where goods and repairs for a party are supplied: its own, else that of its address on the bill. Without a home
 * state, no address counts as another's.
 */
export function deliveryState(
  party: Registration | null | undefined,
  address: { state?: number | string | null } | null | undefined,
  homeState: number | null,
): number | null {
  return stateOf(party) || (homeState && toNumber(address?.state)) || null;
}

/** Where a bill is supplied and how it is filed: the place chosen for it, else the party's state, else our own. */
export function supplyTo(
  party: Registration | null | undefined,
  homeState: number | null,
  chosen?: number | string | null,
) {
  const place_of_supply = Number(chosen) || stateOf(party) || homeState;
  const isIntraState = isSameState(place_of_supply, homeState);
  const supply_type: SupplyType = `${isIntraState ? "INTRA" : "INTR"}${party?.gstin ? "B2B" : "B2C"}`;
  return { place_of_supply, isSameState: isIntraState, supply_type };
}
