import type { SupplyType } from "../records/index.ts";
import { type Registration, stateOf } from "./states.ts";

/** CGST and SGST apply within the business's own state, and to a bill that names no place; IGST otherwise. */
export function isSameState(placeOfSupply: number | string | null | undefined, homeState: number | null): boolean {
  return !Number(placeOfSupply) || Number(placeOfSupply) === homeState;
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
